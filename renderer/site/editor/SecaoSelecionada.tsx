import type { BlocoDoEditor, EnderecoDoNo, SecaoDaArvore } from '../../../shared/registros/editor'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import type { PropsDaAba } from './aba'
import { BotaoExcluir } from './BotaoExcluir'
import type { Pedido } from './coluna'
import { Grupo } from './Grupo'
import { LinhasDentro } from './LinhaDoNo'

type Props = Pick<PropsDaAba, 'projeto' | 'arvore' | 'aplicar' | 'onAlvo'> & {
  secao: SecaoDaArvore
  blocos: readonly BlocoDoEditor[]
}

/**
 * Where the block stands that was just inserted: last in its section, or in the box that holds all of it, or after a menu.
 */
function blocoPosto(onde: SecaoDaArvore | undefined): EnderecoDoNo | undefined {
  if (onde?.tag === 'nav') return { secao: onde.secao + 1, caminho: [] }
  const bloco = onde?.nos.findLast(({ atributos }) => atributos.class?.startsWith('bloco-dentro '))
  return bloco && { secao: onde!.secao, caminho: bloco.caminho }
}

/** A whole section: its place in the page, what is in it, and what can be put there. */
export function SecaoSelecionada({
  projeto: { id },
  arvore,
  secao: escolhida,
  blocos,
  aplicar,
  onAlvo,
}: Props) {
  const { secao, nos } = escolhida
  const filhos = nos.filter(({ caminho }) => caminho.length === 1)

  const mudar = (pedido: (secao: number) => ReturnType<Pedido>) =>
    aplicar({ secao, caminho: [] }, onde => pedido(onde.secao))
  const mover = (delta: -1 | 1) =>
    mudar(async secao => {
      const para = secao + delta
      // A quick second press comes before the button is disabled.
      if (!arvore[para]) return { ok: true }
      return { ...(await mivo.editor.mover(id, secao, para)), para: { secao: para, caminho: [] } }
    })
  async function duplicar() {
    // The copy may lie below what is seen of the site.
    if (await mudar(secao => mivo.editor.duplicar(id, secao)))
      avisar('seção duplicada. a cópia vem depois dela')
  }
  async function remover() {
    if (!(await mudar(secao => mivo.editor.remover(id, secao)))) return
    onAlvo(null)
    avisar('seção removida. o histórico a traz de volta')
  }
  /** The new block is then the chosen element, so that the person sees it. */
  const inserir = (blocoId: string) =>
    mudar(async secao => ({
      ...(await mivo.editor.inserirElemento(id, secao, blocoId, null)),
      para: depois => blocoPosto(depois[secao]),
    }))

  return (
    <>
      <Grupo titulo={`SEÇÃO ${secao + 1}`}>
        <div className="fila editor-acoes">
          <Botao disabled={secao === 0} onClick={() => mover(-1)}>
            subir
          </Botao>
          <Botao disabled={secao >= arvore.length - 1} onClick={() => mover(1)}>
            descer
          </Botao>
          <Botao onClick={duplicar}>duplicar</Botao>
          <BotaoExcluir onExcluir={remover}>remover</BotaoExcluir>
        </div>
      </Grupo>
      <Grupo titulo="O QUE TEM AQUI DENTRO">
        {filhos.length === 0 && <p className="miudo">nenhum elemento nesta seção.</p>}
        <LinhasDentro secao={secao} nos={filhos} onAlvo={onAlvo} />
      </Grupo>
      {blocos.length > 0 && (
        <Grupo titulo="INSERIR AQUI">
          <div className="editor-blocos">
            {blocos.map(bloco => (
              <Botao key={bloco.id} onClick={() => inserir(bloco.id)}>
                <span aria-hidden="true">{bloco.icone}</span>
                {bloco.nome}
              </Botao>
            ))}
          </div>
        </Grupo>
      )}
    </>
  )
}
