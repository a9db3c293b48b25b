import { type CSSProperties, type RefObject, useId, useLayoutEffect, useState } from 'react'
import { naoVisto } from '../../../../shared/analise'
import type { LeadNaTela } from '../../../../shared/registros/scrapper'
import { useResposta } from '../../../base/catalogo/useResposta'
import { Botao } from '../../../base/controles/Botao'
import { Segmentado } from '../../../base/controles/Segmentado'
import { useObservavel } from '../../../base/observavel'
import { analisar, emAnalise } from '../../analise/analises'
import { Problemas } from '../../analise/Problemas'
import { abrirLead } from '../abrir'
import { lugarDaPrevia } from './lugarDaPrevia'
import type { Alvo } from './qualPrevia'
import './previa.css'

/** How long the pointer has to stay before a site is opened for its preview. */
const ESPERA_MS = 320
const PROBLEMAS = 5

const TELAS = [
  { valor: 'desktop', texto: 'computador' },
  { valor: 'celular', texto: 'celular' },
] as const
type Tela = (typeof TELAS)[number]['valor']

/** What the button needs that makes a new site for a lead. */
export type DoProjeto = {
  /** Id of the lead of which a site is being made. */
  criando: string | null
  /** Some site is being made, so no other one can be begun. */
  ocupado: boolean
  onVirarProjeto: (id: string) => void
}

type PropsDoConteudo = DoProjeto & { lead: LeadNaTela; onEscrever: () => void }
type Props = PropsDoConteudo & {
  caixa: RefObject<HTMLElement | null>
  em: Alvo
  /** A message to some lead is being written beside the board. */
  escrevendo: boolean
}

/** Beside the card of a lead, while pointer or keyboard are there: its site, what is wrong with it, and what to do next. */
export function PreviaDoSite({ caixa, em, escrevendo, ...conteudo }: Props) {
  const texto = useId()
  const { lead } = conteudo
  // The card is marked as long as its preview shows, also when an analysis takes it to another column.
  useLayoutEffect(() => {
    const card = document.querySelector(`[data-lead="${CSS.escape(lead.id)}"]`)
    card?.toggleAttribute('data-visto', true)
    return () => void card?.toggleAttribute('data-visto', false)
  }, [lead])
  return (
    <div
      className="lead-previa-lugar"
      style={{ ...lugarDaPrevia(em, window.innerWidth, escrevendo), '--y': `${em.y}px` } as CSSProperties}
    >
      {/* The box stays when the preview goes on to another lead; its content is made anew. */}
      <section
        ref={caixa}
        className="lead-previa"
        role="dialog"
        aria-label={`prévia de ${lead.nome}`}
        aria-describedby={texto}
        tabIndex={-1}
      >
        <Conteudo key={lead.id} idDoTexto={texto} {...conteudo} />
      </section>
    </div>
  )
}

function Conteudo(props: PropsDoConteudo & { idDoTexto: string }) {
  const { idDoTexto, lead, criando, ocupado, onVirarProjeto, onEscrever } = props
  const { id, nome, temSite, site, telefone, instagram, responsavel, analise, abordagem } = lead
  const [tela, setTela] = useState<Tela>('desktop')
  const analisando = useObservavel(emAnalise).includes(id)
  // Asked anew after an analysis, which has opened the site once more and may have had more luck.
  const desktop = useResposta(
    site ? `${id} ${analise?.quando}` : null,
    async () => ({ print: await mivo.scrapper.hero(id).catch(() => null) }),
    // The analysis has taken a picture, so no site has to be opened.
    { esperaMs: analise ? 0 : ESPERA_MS },
  )
  const celular = useResposta(analise?.temHeroCelular ? id : null, () => mivo.scrapper.heroCelular(id))

  return (
    <>
      <div className="lead-previa-tela">
        {celular && tela === 'celular' ? (
          <img src={celular.imagem} alt={`site de ${nome} no celular`} data-celular />
        ) : desktop?.print ? (
          <img src={desktop.print.imagem} alt={`site de ${nome}`} />
        ) : (
          <p>
            {!temSite
              ? 'não tem site — é exatamente o cliente'
              : !site
                ? 'o mapa não disse se tem site — analise para saber'
                : desktop
                  ? 'o site não abriu'
                  : 'abrindo o site…'}
          </p>
        )}
      </div>
      <header>
        <h3>{nome}</h3>
        {celular && <Segmentado nome="tela" opcoes={TELAS} valor={tela} onEscolher={setTela} />}
        {instagram && <p>{instagram.replace(/^https:\/\//, '')}</p>}
        {responsavel && <p>{responsavel}</p>}
      </header>
      {analise && (
        <div id={idDoTexto} className="lead-previa-texto">
          <Problemas
            analise={analise}
            ate={PROBLEMAS}
            senao={naoVisto(analise)?.texto ?? 'o site atual não tem problema aparente'}
          />
        </div>
      )}
      <div className="lead-previa-botoes">
        {temSite && !analise && (
          <Botao
            tom="principal"
            ocupado={analisando && 'abrindo o site…'}
            dica="abre o site aqui dentro e diz o que está errado nele — não gasta nada"
            onClick={() => analisar(id)}
          >
            analisar o site · grátis
          </Botao>
        )}
        {temSite && <Botao onClick={() => abrirLead(id, 'site')}>ver site</Botao>}
        {telefone && (
          <Botao tom={temSite ? 'simples' : 'zap'} onClick={() => abrirLead(id, 'whatsapp')}>
            chamar no WhatsApp
          </Botao>
        )}
        <Botao
          ocupado={criando === id && 'criando…'}
          disabled={ocupado && criando !== id}
          dica="cria o projeto com o briefing deste lead já preenchido"
          onClick={() => onVirarProjeto(id)}
        >
          virar projeto
        </Botao>
        {/* Whatever a campaign is going to send can be read and changed here. */}
        {(analise || !temSite || abordagem) && (
          <Botao
            tom={analise ? 'principal' : 'simples'}
            dica={`escreve a primeira mensagem citando o que foi achado no ${analise ? 'site' : 'mapa'}`}
            onClick={onEscrever}
          >
            escrever a abordagem
          </Botao>
        )}
      </div>
    </>
  )
}
