import { join } from 'node:path'
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { findChromium, variablesForChromium } from '../../shell/chromium'

/** The browser that the application itself uses, without a window. */
export const abrirNavegador = () =>
  chromium.launch({ executablePath: findChromium(), env: variablesForChromium() })

/** The first page of a site whose files lie as they're served, but for those in its public folder. */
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
