import type { TomDeMedida } from './Sinais'
import './sinais.css'

const RAIO = 7
const VOLTA = 2 * Math.PI * RAIO

/** How full something is, from 0 to 1, clockwise from the top. The percentage stands beside it. */
export const Anel = ({ fracao, tom = 'acento' }: { fracao: number; tom?: TomDeMedida }) => (
  <svg className={`anel anel-${tom}`} width="18" height="18" viewBox="0 0 18 18" aria-hidden="true">
    <circle cx="9" cy="9" r={RAIO} />
    {fracao > 0 && (
      <circle
        cx="9"
        cy="9"
        r={RAIO}
        strokeDasharray={`${fracao * VOLTA} ${VOLTA}`}
        transform="rotate(-90 9 9)"
      />
    )}
  </svg>
)
