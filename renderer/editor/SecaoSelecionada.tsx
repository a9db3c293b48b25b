/*
 * Shows one section with its actions, its direct children and the blocks that can go into it. Each
 * button that changes the site hands a request to `aplicar`, and the answer decides whether the
 * choice moves along. A click on a child only changes the choice, through `onAlvo`, and sends
 * nothing.
 */
import type { BlocoDoEditor, SecaoDaArvore } from '../../shared/registros/editor'
import { Botao } from '../controles/Botao'
import { LinhaDoNo } from './LinhaDoNo'
import { type PropsDaAba, TIPOS } from './tipos'

type Props = Pick<PropsDaAba, 'projeto' | 'arvore' | 'aplicar' | 'onAlvo'> & {
  secao: SecaoDaArvore
  blocos: readonly BlocoDoEditor[]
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
  // `nos` is a flat list of the whole section, so depth is the length of the path: [0] is a child
  // and is listed, [0, 2] lies inside that child and is not.
  const filhos = nos.filter(({ caminho }) => caminho.length === 1)

  async function mover(para: number) {
    // The choice follows only an accepted move. Section 2 sent up has `para` 1, and { secao: 1,
    // caminho: [] } is chosen; after a refusal the old choice stands.
    if (await aplicar(() => mivo.editor.mover(id, secao, para))) onAlvo({ secao: para, caminho: [] })
  }
  async function remover() {
    // Once the section is gone its index may belong to the one that came after it, so the choice
    // is emptied instead of kept.
    if (await aplicar(() => mivo.editor.remover(id, secao))) onAlvo(null)
  }

  return (
    <>
      <section className="editor-grupo">
        <h3 className="legenda">SEÇÃO {secao + 1}</h3>
        <div className="editor-acoes">
          <Botao disabled={secao === 0} onClick={() => mover(secao - 1)}>
            subir
          </Botao>
          <Botao disabled={secao >= arvore.length - 1} onClick={() => mover(secao + 1)}>
            descer
          </Botao>
          <Botao onClick={() => aplicar(() => mivo.editor.duplicar(id, secao))}>duplicar</Botao>
          <Botao tom="perigo" onClick={remover}>
            remover
          </Botao>
        </div>
      </section>
      <section className="editor-grupo">
        <h3 className="legenda">O QUE TEM AQUI DENTRO</h3>
        {filhos.length === 0 && <p className="miudo">nenhum elemento nesta seção.</p>}
        {filhos.map(({ caminho, tipo, rotulo }) => (
          <LinhaDoNo
            key={caminho.join()}
            tipo={tipo}
            rotulo={rotulo}
            nota={TIPOS[tipo].nome}
            onClick={() => onAlvo({ secao, caminho })}
          />
        ))}
      </section>
      {blocos.length > 0 && (
        <section className="editor-grupo">
          <h3 className="legenda">INSERIR AQUI</h3>
          <div className="editor-blocos">
            {blocos.map(bloco => (
              <Botao
                key={bloco.id}
                onClick={() => aplicar(() => mivo.editor.inserirElemento(id, secao, bloco.id, null))}
              >
                <span aria-hidden="true">{bloco.icone}</span>
                {bloco.nome}
              </Botao>
            ))}
          </div>
        </section>
      )}
    </>
  )
}
