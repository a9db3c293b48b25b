// The site preview and the tool view, each over the main window.
import { uma } from '../vistas/uma'
import { createFerramenta } from './ferramenta'
import { createPreview } from './preview'
import { seguirPagina } from './seguir'

export const [preview, ensurePreview] = uma(janela => {
  const nova = createPreview(janela)
  nova.view.webContents.on('did-finish-load', () => void seguirPagina(nova))
  return nova
})

/** For dashboards, template demos and the 3D viewer alike. */
export const [ferramenta, ensureFerramenta] = uma(createFerramenta)
