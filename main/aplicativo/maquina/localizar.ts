// Finds programs as a terminal does. The systems' own finders are no help: some Linux systems have none, and the one of
// Windows writes letters with accents in a way that depends on the machine.
import { access, constants, stat } from 'node:fs/promises'
import { delimiter, isAbsolute, join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { minimalBase } from '../../base/processos/env'

/** How long the search may take: a folder of a network that is gone doesn't answer at all. */
const PRAZO_MS = 5_000

/** What the names of programs end with on Windows. A file without such an ending is mostly a script for other systems. */
const FINAIS_DO_WINDOWS = ['.exe', '.com', '.cmd', '.bat']

async function podeRodar(caminho: string): Promise<boolean> {
  try {
    await access(caminho, constants.X_OK)
    return (await stat(caminho)).isFile()
  } catch {
    return false
  }
}

async function procurar(name: string): Promise<string | null> {
  const { PATH = '' } = minimalBase()
  const pastas = PATH.split(delimiter).map(pasta => pasta.replace(/^"(.*)"$/, '$1'))
  // A relative folder is whichever one Mivo was started in, and anybody may have left a program there.
  for (const pasta of pastas.filter(pasta => isAbsolute(pasta)))
    for (const final of process.platform === 'win32' ? FINAIS_DO_WINDOWS : ['']) {
      const caminho = join(pasta, name + final)
      if (await podeRodar(caminho)) return caminho
    }
  return null
}

/** The full path of a program; null when there is none. Never fails. */
export const localizar = (name: string): Promise<string | null> =>
  Promise.race([procurar(name), pausa(PRAZO_MS, null, { ref: false })])
