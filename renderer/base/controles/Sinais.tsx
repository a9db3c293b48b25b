// Small signs of state. Colour never stands alone: each has its word or its number beside it, or a name.
import type { ReactNode } from 'react'
import { faixaDoScore } from './faixaDoScore'
import './sinais.css'

export const Giro = () => (
  <svg className="giro" width="13" height="13" viewBox="0 0 13 13" aria-hidden="true">
    <circle cx="6.5" cy="6.5" r="5.4" />
    <path d="M6.5 1.1a5.4 5.4 0 0 1 5.4 5.4" />
  </svg>
)

export type TomDoSelo = 'neutro' | 'ok' | 'ambar' | 'erro' | 'ia' | 'livre' | 'bandeira'

/** "bandeira" is a red flag: outlined only. */
export const Selo = ({ tom = 'neutro', children }: { tom?: TomDoSelo; children: ReactNode }) => (
  <span className={`selo selo-${tom}`}>{children}</span>
)

/** A score from 0 to 100. */
export const Nota = ({ valor }: { valor: number }) => (
  <span className={`nota nota-${faixaDoScore(valor)}`}>{valor}</span>
)

/** Without a name it says nothing to a screen reader: the word beside it does. */
export function Ponto({ tom, nome }: { tom: 'ok' | 'parado' | 'trabalhando'; nome?: string }) {
  return <span className={`ponto ponto-${tom}`} {...(nome && { role: 'img', 'aria-label': nome })} />
}

/** Of a measure that fills up: the last two warn. */
export type TomDeMedida = 'acento' | 'ambar' | 'erro'

/** One of the two cost tones tells what it spends. */
type PropsDoAndamento = { nome: string; pct: number; tom?: TomDeMedida | 'ia' | 'livre' }

export const Andamento = ({ nome, pct, tom = 'acento' }: PropsDoAndamento) => (
  <div
    className={`andamento andamento-${tom}`}
    role="progressbar"
    aria-label={nome}
    aria-valuemin={0}
    aria-valuemax={100}
    aria-valuenow={Math.round(pct)}
  >
    <div style={{ width: `${Math.min(pct, 100)}%` }} />
  </div>
)
