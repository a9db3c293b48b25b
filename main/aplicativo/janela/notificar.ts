import { app, type BrowserWindow, Notification } from 'electron'
import { atual } from '../ajustes/ajustes'

/** Shows a notice on the desktop, for a person who is busy with something else while the agent works. */
export function notificar(window: () => BrowserWindow | null, title: string, body: string): void {
  if (!atual().avisarFimDoTurno || window()?.isFocused() || !Notification.isSupported()) return
  const aviso = new Notification({ title, body })
  aviso.on('click', () => {
    const janela = window()
    // On macOS the application goes on without its window, and this asks for it as a click on the dock does.
    if (!janela) app.emit('activate')
    if (janela?.isMinimized()) janela.restore()
    janela?.focus()
  })
  aviso.show()
}
