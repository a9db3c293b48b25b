// The folders that the application may ask for by name, where Electron would put them on each system.
import { readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { options } from './options'

/** The person's own folders: what the desktop calls each one on Linux, and where it is when nobody has moved it. */
const PERSONAL: Readonly<Record<string, readonly [xdg: string, usual: string]>> = {
  desktop: ['DESKTOP', 'Desktop'],
  documents: ['DOCUMENTS', 'Documents'],
  downloads: ['DOWNLOAD', 'Downloads'],
  music: ['MUSIC', 'Music'],
  pictures: ['PICTURES', 'Pictures'],
  videos: ['VIDEOS', process.platform === 'darwin' ? 'Movies' : 'Videos'],
}

function appData(): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming')
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
}

/** Linux desktops write down where the folders are, which they name in the person's language. */
function personalFolder([xdg, usual]: readonly [string, string]): string {
  let written = ''
  try {
    if (process.platform === 'linux') written = readFileSync(join(appData(), 'user-dirs.dirs'), 'utf8')
  } catch {}
  const [, path] = new RegExp(`^\\s*XDG_${xdg}_DIR\\s*=\\s*"((?:\\$HOME)?/.*)"`, 'm').exec(written) ?? []
  return path ? join(path.replace('$HOME', homedir())) : join(homedir(), usual)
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
  }
  const personal = PERSONAL[name]
  if (!personal) throw new Error(`The desktop layer has no path '${name}'`)
  return personalFolder(personal)
}
