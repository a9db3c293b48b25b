/*
 * Draws a template's engine and licence as two seals whose names and tips come from textos,
 * followed by the caller's children, such as the stars in the preview. A licence that isn't free
 * turns its seal 'ambar'.
 */
import type { ReactNode } from 'react'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { Selo } from '../../base/controles/Sinais'
import { dicaDaLicenca, MOTORES } from './textos'

type Props = { template: TemplateDeSite; children?: ReactNode }

/** What it takes to run a template, and whether a client may have it. */
export function SelosDoTemplate({ template, children }: Props) {
  const { motor } = template
  const { nome, dica } = MOTORES[motor]
  return (
    <div className="ilustrado-selos">
      <span data-dica={dica}>
        <Selo tom={motor === 'estatico' ? 'ok' : 'neutro'}>{nome}</Selo>
      </span>
      <span data-dica={dicaDaLicenca(template)}>
        <Selo tom={template.livre ? 'ok' : 'ambar'}>{template.licenca}</Selo>
      </span>
      {children}
    </div>
  )
}
