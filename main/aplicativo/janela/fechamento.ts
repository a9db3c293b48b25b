import { app, type BrowserWindow } from 'electron'

let terminando = false
app.on('before-quit', () => {
  terminando = true
})

/**
 * Whenever the window is about to close, asks for what is still to be handed over in it; null when there is nothing. A
 * window that stays for it also calls off the quitting that wanted it closed, so that is taken up again.
 */
export function entregarAoFechar(janela: BrowserWindow, entregar: () => Promise<void> | null): void {
  let entrega: Promise<void> | null = null
  let entregue = false
  const continuar = () => {
    entregue = true
    if (terminando) app.quit()
    else if (!janela.isDestroyed()) janela.close()
  }
  janela.on('close', event => {
    if (entregue) return
    const primeira = !entrega
    entrega ??= entregar()
    if (!entrega) return
    event.preventDefault()
    if (primeira) void entrega.finally(continuar)
  })
}
