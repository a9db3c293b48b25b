// Where the browsers for outside links are installed. Elsewhere than on Windows none is found, and links open with the
// system's default handler.
import { existsSync } from 'node:fs'
import { win32 } from 'node:path'
import { NAVEGADORES, type Navegador } from '../../../shared/ajustes'
import { existe } from '../../base/disco/caminhos'
import type { Fonte } from '../../base/processos/env'

type Instalavel = Exclude<Navegador, ''>
type Pasta = 'ProgramFiles' | 'ProgramFiles(x86)' | 'LOCALAPPDATA'

const CHROME = 'Google\\Chrome\\Application\\chrome.exe'
const EDGE = 'Microsoft\\Edge\\Application\\msedge.exe'
const FIREFOX = 'Mozilla Firefox\\firefox.exe'
const BRAVE = 'BraveSoftware\\Brave-Browser\\Application\\brave.exe'

/** Where each browser may be installed: the first place that exists wins. */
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

const PASTAS: Partial<Record<Pasta, string>> = {
  ProgramFiles: 'C:\\Program Files',
  'ProgramFiles(x86)': 'C:\\Program Files (x86)',
}

export const ehNavegador = (v: unknown): v is Navegador => (NAVEGADORES as readonly unknown[]).includes(v)

function lugaresDe(navegador: Navegador, env: Fonte): string[] {
  if (!navegador) return []
  return LUGARES[navegador].flatMap(([pasta, programa]) => {
    const raiz = env[pasta] || PASTAS[pasta]
    return raiz ? [win32.join(raiz, programa)] : []
  })
}

export const ondeEsta = (
  navegador: Navegador,
  env: Fonte = process.env,
  ha: (lugar: string) => boolean = existsSync,
): string | null => lugaresDe(navegador, env).find(lugar => ha(lugar)) ?? null

/** Looks in all places at once and holds nothing up meanwhile. */
export async function navegadoresInstalados(env: Fonte = process.env, ha = existe): Promise<Instalavel[]> {
  const achados = await Promise.all(
    NAVEGADORES.map(async id => (await Promise.all(lugaresDe(id, env).map(ha))).includes(true)),
  )
  return NAVEGADORES.filter((id, i): id is Instalavel => id !== '' && achados[i]!)
}
