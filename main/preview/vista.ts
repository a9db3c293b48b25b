import { uma } from '../vistas/uma'
import { createPreview } from './preview'
import { seguirPagina } from './seguir'

/** The site preview over the main window, and the page that it has come to. */
export const [preview, ensurePreview] = uma(janela => {
  const nova = createPreview(janela)
  nova.view.webContents.on('did-finish-load', () => void seguirPagina(nova))
  return nova
})
