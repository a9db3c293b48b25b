import { tipoDe } from '../../shared/secoes'
import { Botao } from '../controles/Botao'
import type { AlvoDaEdicao } from '../preview/useEdicao'
import './editor.css'

type Props = { alvo: AlvoDaEdicao | null; onSair: () => void }

/** Stands in place of the conversation while the person edits in the preview. */
export function EditorVisual({ alvo, onSair }: Props) {
  function sair() {
    // This button goes away with the focus; the chat box stays.
    document.getElementById('caixa-do-chat')?.focus()
    onSair()
  }
  return (
    <section className="editor" aria-labelledby="editor-titulo">
      <header>
        <h2 id="editor-titulo" className="titulo">
          editar no site
        </h2>
        <Botao tom="quieto" autoFocus onClick={sair}>
          sair
        </Botao>
      </header>
      <p className="editor-alvo" role="status">
        {alvo ? <Escolhido {...alvo} /> : 'clique em alguma coisa no site ao lado'}
      </p>
      <dl>
        <dt>textos</dt>
        <dd>
          clique num título, parágrafo ou botão e escreva por cima. clique fora para guardar; Esc desiste.
        </dd>
        <dt>seções</dt>
        <dd>
          segure <span aria-hidden="true">⠿</span> no canto da seção e arraste para mudar a ordem.
        </dd>
        <dt>o resto</dt>
        <dd>cores, fotos e seções novas: peça no chat.</dd>
      </dl>
    </section>
  )
}

const NOMES = {
  titulo: 'título',
  texto: 'texto',
  botao: 'botão',
  imagem: 'imagem',
  lista: 'lista',
  outro: 'elemento',
}

function Escolhido({ secao, caminho, tagVista }: AlvoDaEdicao) {
  const nome = caminho.length ? `${NOMES[tipoDe(tagVista)]}, na seção ${secao + 1}` : `seção ${secao + 1}`
  return (
    <>
      <strong>{nome}</strong> <code>{tagVista}</code>
    </>
  )
}
