import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { BlocoDoEditor } from '../../../shared/registros/editor'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Botao } from '../../base/controles/Botao'
import { useObservavel } from '../../base/observavel'
import type { PropsDaAba } from './aba'
import { type Alvo, type Coluna, noEscolhido } from './coluna'
import { ElementoSelecionado } from './ElementoSelecionado'
import { Estrutura } from './Estrutura'
import { SecaoSelecionada } from './SecaoSelecionada'
import './editor.css'

const PRIMEIRO = ':is(button, textarea, input:not([hidden])):enabled'

type Props = {
  projeto: ProjectSummary
  coluna: Coluna
  /** Grows whenever the site's files may have changed. */
  versaoDoDisco: number
  onSair: () => void
}

/** Stands in place of the conversation while the person changes the site by hand. */
export function EditorVisual({ projeto, coluna, versaoDoDisco, onSair }: Props) {
  const estado = useObservavel(coluna.estado)
  const { arvore, alvo, escolha, detalhe, digitado } = estado
  const [blocos, setBlocos] = useState<readonly BlocoDoEditor[]>([])
  const [verEstrutura, setVerEstrutura] = useState(true)
  const alternador = useRef<HTMLButtonElement>(null)
  const { meio, ...foco } = useFocoNoMeio()

  // biome-ignore lint/correctness/useExhaustiveDependencies: with each version
  useEffect(() => void coluna.ler(), [coluna, versaoDoDisco])
  useEffect(() => {
    mivo.editor.blocos().then(setBlocos, () => undefined)
  }, [])

  function sair() {
    // This button goes away with the focus; the chat box stays.
    document.getElementById('caixa-do-chat')?.focus()
    onSair()
  }
  function entrar() {
    meio.current?.querySelector<HTMLElement>(`.editor-campos ${PRIMEIRO}`)?.focus()
  }
  function fecharEstrutura() {
    alternador.current?.focus()
    setVerEstrutura(false)
  }

  const doArquivo = noEscolhido(estado)
  const no = doArquivo && digitado !== null ? { ...doArquivo, texto: digitado } : doArquivo
  const secao = alvo && arvore?.[alvo.secao]
  /** Its answer is on its way. */
  const lendo = alvo?.caminho.length && detalhe === undefined
  const comum: Omit<PropsDaAba, 'alvo' | 'no' | 'estilo'> = {
    projeto,
    arvore: arvore ?? [],
    aplicar: (onde, pedido) => coluna.aplicar(arvore ?? [], onde, pedido),
    onAlvo: (novo: Alvo | null) => coluna.escolher(novo, escolha),
  }
  return (
    <section className="editor" aria-labelledby="editor-titulo" {...foco}>
      <header>
        <h2 id="editor-titulo" className="titulo">
          editando
        </h2>
        <Botao
          ref={alternador}
          tom="quieto"
          data-dica="estrutura da página"
          aria-pressed={verEstrutura}
          onClick={() => setVerEstrutura(!verEstrutura)}
        >
          estrutura
        </Botao>
        <Botao tom="quieto" autoFocus onClick={sair}>
          sair
        </Botao>
      </header>
      <div ref={meio} className="editor-meio" tabIndex={-1}>
        {alvo && no ? (
          <ElementoSelecionado key={escolha} {...comum} alvo={alvo} no={no} estilo={detalhe?.estilo} />
        ) : lendo ? null : (
          <div className="editor-campos">
            <p className="editor-ajuda">
              clique num elemento <strong>no site ao lado</strong> — um título, um botão, a foto de um card.
              para mover uma seção, arraste pela alça <span className="editor-alca">⠿</span> que aparece no
              canto dela.
            </p>
            {secao && <SecaoSelecionada {...comum} secao={secao} blocos={blocos} />}
            {arvore?.length === 0 && <p className="miudo">esta página não tem blocos que dê para editar.</p>}
          </div>
        )}
      </div>
      {verEstrutura && arvore && (
        <Estrutura
          arvore={arvore}
          alvo={alvo}
          onAlvo={coluna.escolher}
          onEntrar={entrar}
          onFechar={fecharEstrutura}
        />
      )}
    </section>
  )
}

/** What has the focus may go or be disabled with any change of the site. Whoever was there goes on in the middle. */
function useFocoNoMeio() {
  const meio = useRef<HTMLDivElement>(null)
  const aqui = useRef(false)
  useLayoutEffect(() => {
    if (aqui.current && document.activeElement?.matches('body, :disabled')) meio.current?.focus()
  })
  return {
    meio,
    onFocus: () => {
      aqui.current = true
    },
    // When the person goes over to the site, the page keeps its own focus for their return.
    onBlur: ({ target }: { target: Element }) => {
      aqui.current = target === document.activeElement
    },
  }
}
