import { umaPorJanela } from '../../aplicativo/vistas/porJanela'
import { createPreview } from './preview'
import { seguirPagina } from './seguir'

/** The site preview over the main window, and the page that it has come to. */
export const [preview, ensurePreview] = umaPorJanela(janela => {
  const nova = createPreview(janela)
  const { webContents } = nova.view
  /** How many documents have come, and which of them was followed. */
  let documento = 0
  let seguido = 0
  webContents.on('did-navigate', () => documento++)
  // The document is followed before all of it has loaded: with many pictures, the person would have to wait for seconds to
  // go on editing.
  webContents.on('dom-ready', () => {
    // Chromium's own page about an address that can't be reached gets ready as well, without having been navigated to.
    if (seguido === documento) return
    const este = documento
    seguido = este
    void seguirPagina(nova, () => este === documento)
  })
  return nova
})
