// Where the browsers for outside links are installed. Elsewhere than on Windows none is found, and links open with the
// system's default handler.
import { existsSync } from 'node:fs'
import { win32 } from 'node:path'
import { NAVEGADORES, type Navegador } from '../../shared/ajustes'

type Instalavel = Exclude<Navegador, ''>
type Pasta = 'ProgramFiles' | 'ProgramFiles(x86)' | 'LOCALAPPDATA'

const CHROME = 'Google\\Chrome\\Application\\chrome.exe'
const EDGE = 'Microsoft\\Edge\\Application\\msedge.exe'
const FIREFOX = 'Mozilla Firefox\\firefox.exe'
const BRAVE = 'BraveSoftware\\Brave-Browser\\Application\\brave.exe'

/** The first that exists wins. */
const LUGARES: Record<Instalavel, readonly (readonly [Pasta, string])[]> = {
  chrome: [
    ['ProgramFiles', CHROME],
    ['ProgramFiles(x86)', CHROME],
    ['LOCALAPPDATA', CHROME],
  ],
  edge: [
    ['ProgramFiles(x86)', EDGE],
    ['ProgramFiles', EDGE],
  ],
  firefox: [
    ['ProgramFiles', FIREFOX],
    ['ProgramFiles(x86)', FIREFOX],
  ],
  brave: [
    ['ProgramFiles', BRAVE],
    ['ProgramFiles(x86)', BRAVE],
    ['LOCALAPPDATA', BRAVE],
  ],
}

/**
 * Used when the environment doesn't name the folder. LOCALAPPDATA has no entry because its path
 * differs from person to person.
 */
const PASTAS: Partial<Record<Pasta, string>> = {
  ProgramFiles: 'C:\\Program Files',
  'ProgramFiles(x86)': 'C:\\Program Files (x86)',
}

export const ehNavegador = (v: unknown): v is Navegador => (NAVEGADORES as readonly unknown[]).includes(v)

/** The machine on which browsers are looked for. */
export interface Maquina {
  env: Readonly<Record<string, string | undefined>>
  existe(caminho: string): boolean
}

const ESTA: Maquina = { env: process.env, existe: existsSync }

export function ondeEsta(navegador: Navegador, { env, existe } = ESTA): string | null {
  // The empty choice has no entry in LUGARES, so it must leave before the loop.
  if (!navegador) return null
  for (const [pasta, programa] of LUGARES[navegador]) {
    // An empty variable falls back as well as a missing one. With ProgramFiles at D:\Programas,
    // Chrome is tried under that folder and not under C:\Program Files.
    const raiz = env[pasta] || PASTAS[pasta]
    // win32.join uses backslashes on whatever system this runs, which lets the paths be checked
    // elsewhere too. Without a root the place is passed over.
    const caminho = raiz && win32.join(raiz, programa)
    if (caminho && existe(caminho)) return caminho
  }
  return null
}

/**
 * Keeps the order of NAVEGADORES. An empty id drops out because ondeEsta answers null for it,
 * which is what makes the narrowing to Instalavel hold.
 */
export const navegadoresInstalados = (maquina = ESTA) =>
  NAVEGADORES.filter((id): id is Instalavel => ondeEsta(id, maquina) !== null)
