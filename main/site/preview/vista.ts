import { umaPorJanela } from '../../aplicativo/vistas/por-janela'
import { createPreview } from './preview'
import { seguirPagina } from './seguir'

/** The site preview over the main window, and the page that it has come to. */
export const [preview, ensurePreview] = umaPorJanela(janela => {
  const nova = createPreview(janela)
  const { webContents } = nova.view
  /** How many have come, and which of them was followed. */
  let documento = 0
  let seguido = 0
  webContents.on('did-navigate', () => documento++)
  // Not only when it has loaded: with many pictures, the person would have to wait for seconds to go on editing.
  webContents.on('dom-ready', () => {
    // Chromium's own words about a page that couldn't be reached get ready as well.
    if (seguido === documento) return
    const este = documento
    seguido = este
    void seguirPagina(nova, () => este === documento)
  })
  return nova
})
