import { type KeyboardEvent, memo, type ReactNode } from 'react'
import { MOLDE } from '../../../shared/limites'
import type { Desfecho, LeadNaTela } from '../../../shared/registros/scrapper'
import { mostrarInteiro } from '../../base/catalogo/Catalogo'
import { IconeDesfazer, IconeFechar } from '../../base/controles/icones'
import type { TomDoSelo } from '../../base/controles/Sinais'
import { Rolo } from '../leads/Rolo'
import type { Destino } from './fila'
import './alvos.css'

/** Height of a lead, with the hairline below it. */
const ALTURA = 34

const ORIGENS: Record<Destino['origem'], { selo: string; tom: TomDoSelo }> = {
  propria: { selo: 'do site', tom: 'ok' },
  molde: { selo: 'molde', tom: 'neutro' },
  nenhuma: { selo: 'sem mensagem', tom: 'erro' },
  longa: { selo: 'longa demais', tom: 'erro' },
}

/** Why a lead gets nothing. */
const PORQUES: Partial<Record<Destino['origem'], string>> = {
  nenhuma: 'não entra na fila: escreva a abordagem ou preencha o molde',
  longa: `não entra na fila: a mensagem passa de ${MOLDE.texto} letras`,
}

/** `volta`: the person may put them back into the queue. */
const DESFECHOS: Record<
  Desfecho,
  { sinal: string; selo: string; tom: TomDoSelo; dica: string; volta?: true }
> = {
  enviado: { sinal: '✓', selo: 'enviado', tom: 'ok', dica: 'enviado' },
  talvez: {
    sinal: '?',
    selo: 'não confirmado',
    tom: 'ambar',
    dica: 'não confirmado — a mensagem não apareceu na conversa. confira no WhatsApp antes de devolver à fila',
    volta: true,
  },
  'ja-escrito': {
    sinal: '–',
    selo: 'já tinha conversa',
    tom: 'neutro',
    dica: 'já tinha conversa — você escreveu antes, e a campanha não mandou nada',
  },
  'sem-whatsapp': {
    sinal: '–',
    selo: 'sem WhatsApp',
    tom: 'neutro',
    dica: 'sem WhatsApp — o número pode ser de telefone fixo',
    volta: true,
  },
}

type PropsDaFila = {
  leads: readonly LeadNaTela[]
  destinoDe: (lead: LeadNaTela) => Destino
  travada: boolean
  onTirar: (id: string) => void
}

/**
 * Leads that may be written to. Those that get nothing stay among them, so that nobody seems to have
 * vanished.
 */
export const AlvosDaFila = memo(({ leads, destinoDe, travada, onTirar }: PropsDaFila) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the buttons in it
  <div className="alvos" onKeyDown={andar} onFocus={passarAoBotao}>
    <Rolo leads={leads} altura={ALTURA}>
      {(lead, atual) => {
        const { texto, origem, naFila } = destinoDe(lead)
        const { selo, tom } = ORIGENS[origem]
        const dica = PORQUES[origem] ?? texto
        return (
          <Alvo lead={lead} fora={!naFila}>
            <button
              type="button"
              aria-label={`tirar ${lead.nome} da fila`}
              data-dica="tirar da fila"
              disabled={travada}
              tabIndex={atual ? 0 : -1}
              onClick={() => onTirar(lead.id)}
            >
              <IconeFechar />
            </button>
            <span
              className={`selo selo-${tom}`}
              data-dica={dica || undefined}
              aria-description={dica}
              tabIndex={-1}
            >
              {selo}
            </span>
          </Alvo>
        )
      }}
    </Rolo>
  </div>
))

type PropsDosFeitos = {
  leads: readonly LeadNaTela[]
  desfechoDe: (lead: LeadNaTela) => Desfecho | undefined
  travada: boolean
  onDevolver: (id: string) => void
}

/** Leads that no campaign writes to again, and why. */
export const AlvosFeitos = memo(({ leads, desfechoDe, travada, onDevolver }: PropsDosFeitos) => (
  <div className="alvos">
    <Rolo leads={leads} altura={ALTURA}>
      {lead => {
        const { sinal, selo, tom, dica, volta } = DESFECHOS[desfechoDe(lead)!]
        return (
          <Alvo lead={lead} feito>
            {volta && !travada ? (
              <button
                type="button"
                aria-label={`devolver ${lead.nome} à fila`}
                data-dica="devolver à fila, por último"
                onClick={() => onDevolver(lead.id)}
              >
                <IconeDesfazer />
              </button>
            ) : (
              <button type="button" aria-label={`${lead.nome}: ${dica}`} data-dica={dica} disabled>
                {sinal}
              </button>
            )}
            <span className={`selo selo-${tom}`} data-dica={dica} aria-description={dica}>
              {selo}
            </span>
          </Alvo>
        )
      }}
    </Rolo>
  </div>
))

type PropsDoAlvo = { lead: LeadNaTela; fora?: boolean; feito?: boolean; children: ReactNode }

const Alvo = ({ lead: { nome, nicho, cidade, telefone }, fora, feito, children }: PropsDoAlvo) => (
  <div className="alvo" data-fora={fora} data-feito={feito}>
    {children}
    <strong className="uma-linha" onPointerEnter={mostrarInteiro}>
      {nome}
    </strong>
    <small className="uma-linha" onPointerEnter={mostrarInteiro}>
      {nicho}
      {cidade && ` · ${cidade}`}
    </small>
    <span>{telefone}</span>
  </div>
)

const paradas = (linha: Element | null) => [
  ...(linha?.querySelectorAll<HTMLElement>('[data-dica]:not(:disabled)') ?? []),
]

/** Arrow keys go from lead to lead, and from a lead's button to its label. Tab needn't pass thousands. */
function andar(evento: KeyboardEvent<HTMLElement>) {
  const alvo = evento.target as HTMLElement
  const linha = alvo.closest('li')
  const coluna = paradas(linha).indexOf(alvo)
  const para = {
    ArrowUp: paradas(linha?.previousElementSibling ?? null)[coluna],
    ArrowDown: paradas(linha?.nextElementSibling ?? null)[coluna],
    ArrowLeft: paradas(linha)[coluna - 1],
    ArrowRight: paradas(linha)[coluna + 1],
  }[evento.key]
  if (!para) return
  evento.preventDefault()
  para.focus()
}

/**
 * When a lead is taken out, the next one gets the focus, and passes it on to its button: the same key takes
 * that one out.
 */
function passarAoBotao({ target }: { target: Element }) {
  if (target.matches('li')) paradas(target)[0]?.focus()
}
