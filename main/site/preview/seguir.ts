// Follows the person through a site: after each load the open page is the one at the preview's address, also when a link
// led there, and edit mode goes on in it with the sections that its file has now.
import { setTimeout as pausa } from 'node:timers/promises'
import { mainWindow } from '../../aplicativo/janela/janela'
import { enviar } from '../../base/eventos'
import { estaEmCena } from '../projetos/cena'
import { portaDoSite } from '../servidor/servidores'
import { editarNaTela, lerPaginaDaTela } from './edicao'
import { chegarEm, paginaAberta } from './pagina'
import type { Preview } from './preview'

/** Some programs empty a page before they write it. */
const ESCRITA_MS = 300

/** `aindaLa` tells whether the document is still there. */
export async function seguirPagina(preview: Preview, aindaLa: () => boolean): Promise<void> {
  const site = await chegarEm(preview.view.webContents.getURL(), aindaLa)
  if (!site || !estaEmCena(site.id)) return
  const pagina = paginaAberta(site)
  const porta = portaDoSite(site.id)
  // A server may end as soon as it has given its first page.
  if (porta) enviar(mainWindow(), 'DEV_ETAPA', { passo: 'no-ar', porta, pagina })
  if (!preview.edicaoLigada()) return
  let naTela = await lerPaginaDaTela(site)
  if (!naTela.ok) {
    await pausa(ESCRITA_MS)
    naTela = await lerPaginaDaTela(site)
  }
  // The person may have left the mode meanwhile, or the page.
  if (!preview.edicaoLigada() || !aindaLa()) return
  if (naTela.ok) await editarNaTela(preview, site.id, naTela)
  else enviar(mainWindow(), 'PREVIEW_EDICAO', { tipo: 'recusado', motivo: naTela.motivo })
}
