/*
 * Opens one window on a blank page and answers two kinds of message, both by giving back what came
 * in. One has a bare handler and the other goes through `defineHandler` and its schema, so the
 * difference in time is the cost of that path.
 */
import { join } from 'node:path'
import { app, BrowserWindow, ipcMain } from 'electron'
import { defineHandler, registerSender, SO_APP } from '../../main/base/security/ipc'
import { ESQUEMAS } from '../../shared/esquemas/esquemas'

ipcMain.handle('bench:nu', (_evento, dados: { chatW: number }) => ({ ok: true, valor: dados }))
defineHandler('LAYOUT_SET', ESQUEMAS.LAYOUT_SET, SO_APP, dados => dados)

void app.whenReady().then(() => {
  const janela = new BrowserWindow({
    width: 1440,
    height: 900,
    show: false,
    webPreferences: { preload: join(import.meta.dirname, 'preload.cjs') },
  })
  janela.once('ready-to-show', () => janela.show())
  // Registered before the page loads, so no message from it can come earlier.
  registerSender(janela.webContents, 'app', 'file://')
  // The measurement may end it before the page has finished loading.
  janela.loadFile(join(import.meta.dirname, 'vazia.html')).catch(() => {})
})
app.on('window-all-closed', () => app.quit())
