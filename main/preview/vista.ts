// The one site preview of the application. On macOS the window may close and open again: the preview goes with it, so
// that no site runs on unseen, and the next window gets a new one.
import { mainWindow } from '../janela'
import { createPreview, type Preview } from './preview'

let aberta: Preview | null = null

export const preview = (): Preview | null => aberta

export function ensurePreview(): Preview {
  const janela = mainWindow()
  if (!janela) throw new Error('sem janela')
  if (!aberta) {
    const nova = createPreview(janela)
    aberta = nova
    janela.once('closed', () => {
      aberta = null
      void nova.destroy().catch(() => {})
    })
  }
  return aberta
}
