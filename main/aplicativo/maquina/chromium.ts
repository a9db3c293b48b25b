import { homedir } from 'node:os'
import { join } from 'node:path'
import { existe } from '../../base/disco/caminhos'
import { ondeEsta } from '../ajustes/navegadores'
import { localizar } from './localizar'

const NO_LINUX = [
  ...['google-chrome', 'google-chrome-stable', 'chromium', 'chromium-browser'],
  ...['microsoft-edge', 'brave-browser'],
]
const NO_MAC = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser']

async function lugares(): Promise<(string | null)[]> {
  const { MIVO_CHROMIUM } = process.env
  if (MIVO_CHROMIUM) return [MIVO_CHROMIUM]
  if (process.platform === 'win32') return (['chrome', 'edge', 'brave'] as const).map(id => ondeEsta(id))
  if (process.platform !== 'darwin') return Promise.all(NO_LINUX.map(localizar))
  return ['/Applications', join(homedir(), 'Applications')].flatMap(pasta =>
    NO_MAC.map(nome => join(pasta, `${nome}.app/Contents/MacOS`, nome)),
  )
}

/**
 * A browser of this machine that other programs can drive, Chrome before its relatives; null without any. Our own desktop layer
 * looks for one by itself, but over Electron there is no such layer.
 */
export async function findChromium(): Promise<string | null> {
  for (const lugar of await lugares()) if (lugar && (await existe(lugar))) return lugar
  return null
}
