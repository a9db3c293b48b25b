import type { Pedido, PropsDaAba } from './tipos'

/** The element that is changed: the chosen one, or one inside it. */
export type DoNo = Omit<PropsDaAba, 'estilo'>

export const mudarNo = ({ aplicar, alvo: { secao }, no: { caminho } }: DoNo, pedido: Pedido) =>
  aplicar({ secao, caminho }, pedido)

/** An empty value takes the attribute away. Those in `junto` change with it, or none does. */
export const mudarAtributo = (
  props: DoNo,
  nome: string,
  valor: string,
  junto?: Readonly<Record<string, string>>,
): Promise<boolean> =>
  mudarNo(props, ({ secao, caminho }) =>
    mivo.editor.atributoNo(props.projeto.id, secao, caminho, nome, valor, junto),
  )
