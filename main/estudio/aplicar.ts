import { extname } from 'node:path'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import { substituir } from '../disco/disco'
import { anotarEscrito } from '../editor/vez'
import { containPath } from '../security/paths'

/** Writes a design over a page of the site, or as a new one. To be called in a change by hand. */
export async function aplicar(
  realRoot: string,
  html: string,
  pagina: string,
): Promise<Resultado<{ pagina: string }>> {
  if (!/^\.html?$/i.test(extname(pagina))) return recusa('pagina do site termina em .html')
  const lugar = await containPath({ realRoot, candidate: pagina, intent: 'write' })
  if (!lugar.ok) return recusa(`contencao negou: ${lugar.reason}`)
  await substituir(lugar.canonical, html)
  anotarEscrito(lugar.canonical)
  return { ok: true, pagina: lugar.relative }
}
