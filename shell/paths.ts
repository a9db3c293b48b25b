// The folders that the application may ask for by name, where Electron would put them on each system.
import { mkdirSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { options } from './options'

export type PathName = 'home' | 'appData' | 'userData' | 'temp' | 'desktop' | 'documents' | 'downloads'

const chosen = new Map<PathName, string>()

function appData(): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming')
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
}

export function getPath(name: PathName): string {
  const set = chosen.get(name)
  if (set) return set
  switch (name) {
    case 'home':
      return homedir()
    case 'temp':
      return tmpdir()
    case 'appData':
      return appData()
    case 'userData':
      return options.dataFolder ?? join(getPath('appData'), 'Mivo')
    case 'desktop':
      return join(homedir(), 'Desktop')
    case 'documents':
      return join(homedir(), 'Documents')
    case 'downloads':
      return join(homedir(), 'Downloads')
  }
}

export function setPath(name: PathName, path: string): void {
  chosen.set(name, resolve(path))
  mkdirSync(path, { recursive: true })
}
