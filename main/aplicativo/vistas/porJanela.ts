// Views over the window are made when they are first needed. On macOS the window may close and open again: its views go
// with it, so that no page runs on unseen, and the next window gets new ones.
import type { BrowserWindow, WebContentsView } from 'electron'
import { mainWindow } from '../janela/janela'

/** Answers two functions: the first gives the view if there is one, the second makes it if there is none. */
export function umaPorJanela<Vista extends { view: WebContentsView }>(
  criar: (janela: BrowserWindow) => Vista,
) {
  let aberta: Vista | null = null
  const garantir = (): Vista => {
    const janela = mainWindow()
    if (!janela) throw new Error('sem janela')
    if (!aberta) {
      const nova = criar(janela)
      aberta = nova
      const esquecer = () => {
        if (aberta === nova) aberta = null
      }
      janela.once('closed', esquecer)
      // A page may close itself.
      nova.view.webContents.once('destroyed', esquecer)
    }
    return aberta
  }
  return [() => aberta, garantir] as const
}
