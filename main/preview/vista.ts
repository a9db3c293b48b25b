// The views of the application, each made when it is first needed. On macOS the window may close and open again: its views
// go with it, so that no page runs on unseen, and the next window gets new ones.
import type { BrowserWindow, WebContentsView } from 'electron'
import { mainWindow } from '../janela'
import { createFerramenta } from './ferramenta'
import { createPreview } from './preview'
import { seguirPagina } from './seguir'

/** The view if there is one, and the view in any case. */
function uma<Vista extends { view: WebContentsView; destroy: () => Promise<void> }>(
  criar: (janela: BrowserWindow) => Vista,
) {
  let aberta: Vista | null = null
  const garantir = (): Vista => {
    const janela = mainWindow()
    if (!janela) throw new Error('sem janela')
    if (!aberta) {
      const nova = criar(janela)
      aberta = nova
      const acabar = () => {
        if (aberta !== nova) return
        aberta = null
        void nova.destroy().catch(() => {})
      }
      janela.once('closed', acabar)
      // A page may close itself.
      nova.view.webContents.once('destroyed', acabar)
    }
    return aberta
  }
  return [() => aberta, garantir] as const
}

export const [preview, ensurePreview] = uma(janela => {
  const nova = createPreview(janela)
  nova.view.webContents.on('did-finish-load', () => void seguirPagina(nova))
  return nova
})

/** For dashboards, template demos and the 3D viewer alike. */
export const [ferramenta, ensureFerramenta] = uma(createFerramenta)
