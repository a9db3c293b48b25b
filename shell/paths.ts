// The folders that the application may ask for by name, where Electron would put them on each system.
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { options } from './options'

function appData(): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming')
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
}

export function getPath(name: string): string {
  switch (name) {
    case 'home':
      return homedir()
    case 'temp':
      return tmpdir()
    case 'appData':
      return appData()
    case 'userData':
      return options.dataFolder ?? join(appData(), 'Mivo')
    default:
      throw new Error(`The desktop layer has no path '${name}'`)
  }
}
