/*
 * Offers the settings that don't depend on what an element says: spacing, background, id and
 * classes, and its place among its siblings. Styles go through ligar from useEstilo, while moving,
 * duplicating and deleting go through mudarNo to the main process. Moving and deleting change what
 * the element's path stands for, so each also says which path holds afterwards.
 */
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Cor } from '../../base/controles/Cor'
import { Escolha } from '../../base/controles/Escolha'
import { Medida } from '../../base/controles/Medida'
import { mudarNo, type PropsDaAba } from './aba'
import { BotaoExcluir } from './BotaoExcluir'
import { CampoDoNo } from './CampoDoNo'
import { Grupo } from './Grupo'
import { useEstilo } from './useEstilo'

const DISPOSICOES = [
  { texto: 'como está', valor: '' },
  { texto: 'em linha', valor: 'flex' },
  { texto: 'em grade', valor: 'grid' },
  { texto: 'empilhado', valor: 'block' },
]

/** What all elements have: the space around them, their names, and their place among others. */
export function AbaAvancado(props: PropsDaAba) {
  const { ligar } = useEstilo(props)
  const { projeto, no, alvo, onAlvo } = props
  const px = (prop: string) => ({ unidade: 'px', ...ligar(prop) })
  // Swaps places by one step under the same parent, so just the last number of the path changes:
  // [0, 2] moved by -1 becomes [0, 1]. That new path goes along as para, or the old one would
  // stand for the neighbour. The path must have at least one step.
  const mover = (delta: -1 | 1) =>
    mudarNo(props, async ({ secao, caminho }) => ({
      ...(await mivo.editor.opNo(projeto.id, secao, caminho, 'mover', delta)),
      para: { secao, caminho: caminho.with(-1, caminho.at(-1)! + delta) },
    }))
  // Gives no para, as the original keeps its path.
  const duplicar = () =>
    mudarNo(props, ({ secao, caminho }) => mivo.editor.opNo(projeto.id, secao, caminho, 'duplicar'))

  async function excluir() {
    const feito = await mudarNo(props, ({ secao, caminho }) =>
      mivo.editor.opNo(projeto.id, secao, caminho, 'remover'),
    )
    // Without a result the element may still be there, so the selection stays and no success is
    // announced.
    if (!feito) return
    // The old path would now stand for the next sibling or for nothing, so the selection goes up
    // to the section, whose path is empty.
    onAlvo({ secao: alvo.secao, caminho: [] })
    avisar('elemento excluído. o histórico o traz de volta')
  }

  // Margins may be negative, which pulls neighbours closer; CSS allows no negative padding, so
  // that starts at 0. Display and gap are offered only for elements with children, as they arrange
  // those.
  return (
    <>
      <Grupo titulo="ESPAÇAMENTO">
        <div className="dois-campos">
          <Medida rotulo="ACIMA" min={-80} max={200} {...px('margin-top')} />
          <Medida rotulo="ABAIXO" min={-80} max={200} {...px('margin-bottom')} />
        </div>
        <Medida rotulo="RECHEIO POR DENTRO" min={0} max={160} {...px('padding')} />
      </Grupo>
      {no.temFilhos && (
        <Grupo titulo="ARRANJO DOS FILHOS">
          <Escolha rotulo="DISPOSIÇÃO" opcoes={DISPOSICOES} {...ligar('display')} />
          <Medida rotulo="ESPAÇO ENTRE ELES" min={0} max={80} {...px('gap')} />
        </Grupo>
      )}
      <Grupo titulo="FUNDO">
        <Cor rotulo="COR DE FUNDO" {...ligar('background-color')} />
      </Grupo>
      <Grupo titulo="IDENTIFICAÇÃO">
        <CampoDoNo {...props} rotulo="ID" nome="id" dica="ancora-contato" />
        <CampoDoNo {...props} rotulo="CLASSES" nome="class" dica="separadas por espaço" />
        <p className="miudo">
          o id serve de âncora: um link para <code>#ancora-contato</code> rola até aqui.
        </p>
      </Grupo>
      <Grupo titulo="POSIÇÃO">
        <div className="fila editor-acoes">
          <Botao onClick={() => mover(-1)}>subir</Botao>
          <Botao onClick={() => mover(1)}>descer</Botao>
          <Botao onClick={duplicar}>duplicar</Botao>
          <BotaoExcluir onExcluir={excluir}>excluir</BotaoExcluir>
        </div>
        <p className="miudo">move entre os vizinhos diretos, dentro do mesmo pai.</p>
      </Grupo>
    </>
  )
}
