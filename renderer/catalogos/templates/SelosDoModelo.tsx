/*
 * Draws two seals for a site model, engine and licence, each with its explanation as a tip, and
 * then whatever children the caller adds. Only the 'estatico' engine and a free licence get the
 * 'ok' tone.
 */
import type { ReactNode } from 'react'
import type { ModeloDeSite } from '../../../shared/registros/mercado'
import { Selo } from '../../base/controles/Sinais'
import { dicaDaLicenca, MOTORES } from './textos'

type Props = { modelo: ModeloDeSite; children?: ReactNode }

/** What it takes to run it, and whether a client may have it. */
export function SelosDoModelo({ modelo, children }: Props) {
  const { motor } = modelo
  const { nome, dica } = MOTORES[motor]
  return (
    <div className="modelo-selos">
      <span data-dica={dica}>
        <Selo tom={motor === 'estatico' ? 'ok' : 'neutro'}>{nome}</Selo>
      </span>
      <span data-dica={dicaDaLicenca(modelo)}>
        <Selo tom={modelo.livre ? 'ok' : 'ambar'}>{modelo.licenca}</Selo>
      </span>
      {children}
    </div>
  )
}
