import { app, type BrowserWindow } from 'electron'

let terminando = false
app.on('before-quit', () => {
  terminando = true
})

/**
 * Before the window closes, `entregar` hands over what is still unsaved in it; it answers null when there is nothing. To
 * wait for that calls off the quitting that wanted the window closed, so the application is then told to quit once more.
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
