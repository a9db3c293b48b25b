import { join } from 'node:path'
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { findChromium, variablesForChromium } from '../../shell/chromium'

/** The browser that the application itself uses, without a window. */
export const abrirNavegador = () =>
  chromium.launch({ executablePath: findChromium(), env: variablesForChromium() })

/**
 * Opens the first page of a site whose files are served as they lie, those of its public folder as if they
 * lay beside them.
 */
export async function abrirSite(
  navegador: Browser,
  realRoot: string,
  { publica = '', ...opcoes }: BrowserContextOptions & { publica?: string },
): Promise<Page> {
  const pagina = await navegador.newPage(opcoes)
  await pagina.route('**/*', rota => {
    const caminho = new URL(rota.request().url()).pathname
    const pasta = /^\/(src\/|mivo|$)/.test(caminho) ? '' : publica
    return rota.fulfill({ path: join(realRoot, pasta, caminho === '/' ? 'index.html' : caminho) })
  })
  await pagina.goto('https://site.test/')
  return pagina
}
