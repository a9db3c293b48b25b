import { dirname, isAbsolute } from 'node:path'
import { runSafe } from '../processos/processos'
import { doSistema } from '../processos/windows'
import { minimalBase } from '../security/env'

const windows = process.platform === 'win32'

/** The first path that can be started: Windows lists the script of other systems before the one of its own. */
export function primeiroIniciavel(saida: string, noWindows = windows): string | null {
  const linhas = saida.split(/\r?\n/).map(linha => linha.trim())
  return linhas.find(linha => (noWindows ? /\.(exe|com|cmd|bat)$/i.test(linha) : isAbsolute(linha))) ?? null
}

/** The path of a program, as the system's own finder knows it; null when there is none. Never fails. */
export async function localizar(name: string): Promise<string | null> {
  const env = minimalBase()
  const command = windows ? doSistema('where.exe', env) : '/usr/bin/which'
  try {
    // Run beside the finder itself: Windows also looks in the current folder, and anybody may leave a program in
    // the temporary one.
    const achado = await runSafe({ command, args: [name], cwd: dirname(command), env, timeoutMs: 5_000 })
    return achado.code === 0 ? primeiroIniciavel(achado.stdout) : null
  } catch {
    return null
  }
}
