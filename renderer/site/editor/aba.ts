// What each tab gets of the chosen element, and how it changes it.
import type { EnderecoDoNo, NoComEstilo, SecaoDaArvore } from '../../../shared/registros/editor'
import type { ProjectSummary } from '../../../shared/registros/sites'
import type { Alvo, Pedido } from './coluna'

export interface PropsDaAba extends NoComEstilo {
  projeto: ProjectSummary
  alvo: Alvo
  arvore: readonly SecaoDaArvore[]
  /** Sends a change when its turn has come, shows a refusal, reads the page again. Answers whether it was accepted. */
  aplicar: (onde: EnderecoDoNo, pedido: Pedido) => Promise<boolean>
  onAlvo: (alvo: Alvo | null) => void
}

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
