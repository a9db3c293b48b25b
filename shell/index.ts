// What the name 'electron' stands for in builds over the desktop layer: the part of its API that the application uses.
import { dialog as dialogs } from './dialog'
import { nativeImage as images } from './image'
import { safeStorage as keychain } from './keychain'
import { shell as opener } from './open'
import { screen as screens } from './screen'
import { session as sessions } from './session'
import { strict } from './strict'

export { app } from './app'
export { ipcMain } from './ipc'
export { Menu } from './menu'
export { Notification } from './notification'
export { nativeTheme } from './theme'
export { WebContentsView } from './view'
export { BrowserWindow } from './window'

export const dialog = strict('dialog', dialogs)
export const nativeImage = strict('nativeImage', images)
export const safeStorage = strict('safeStorage', keychain)
export const screen = strict('screen', screens)
export const session = strict('session', sessions)
export const shell = strict('shell', opener)
