import { createRequire } from 'node:module'
import type { AppUpdater, BaseUpdater } from 'electron-updater'

/** Loads the update client, or Electron's own updater, only when it is needed: both exist only in what people install. */
const carregar = createRequire(import.meta.url)

/** The platform's update client. Only where the client itself installs, everywhere but on macOS, has it `install`. */
export type Cliente = Pick<
  AppUpdater,
  | 'autoDownload'
  | 'autoInstallOnAppQuit'
  | 'disableWebInstaller'
  | 'logger'
  | 'on'
  | 'checkForUpdates'
  | 'downloadUpdate'
  | 'quitAndInstall'
> &
  Partial<Pick<BaseUpdater, 'install'>>

export const carregarCliente = (): Cliente =>
  (carregar('electron-updater') as typeof import('electron-updater')).autoUpdater

/** macOS installs at quit what its own updater has taken over before; the client has told it where the package is. */
export const entregarAoSistema = () => (carregar('electron') as typeof Electron).autoUpdater.checkForUpdates()
