import { homedir } from 'node:os'
import { basename, delimiter, dirname } from 'node:path'
import type { Resultado } from '../../shared/registros/resultado'
import { agentEnv, desktopEnv } from '../processos/env'
import { entregar } from '../processos/iniciar'
import { doSistema } from '../processos/windows'
import { resolveClaudeBinary } from './executavel'

/** Opens a terminal in which the person signs in, and which stays open for them to read. */
export async function abrirLoginDoClaude(): Promise<Resultado> {
  if (process.platform !== 'win32') return { ok: false, motivo: 'por enquanto só no Windows' }
  let executavel: string
  try {
    executavel = resolveClaudeBinary()
  } catch (erro) {
    return { ok: false, motivo: `não achei o Claude dentro do app: ${String(erro).slice(0, 120)}` }
  }
  const env = { ...desktopEnv(), ...agentEnv(null) }
  // Found on the path: cmd.exe would trip over a full one with spaces together with "&" or brackets, and a terminal in the
  // program's own folder would keep Mivo from being updated.
  env.PATH = [dirname(executavel), env.PATH].join(delimiter)
  const cmd = process.env.ComSpec || doSistema('cmd.exe', env)
  const args = ['/c', 'start', '', cmd, '/k', basename(executavel), 'auth', 'login']
  try {
    await entregar({ command: cmd, args, cwd: homedir(), env })
    return { ok: true }
  } catch (erro) {
    return { ok: false, motivo: String(erro).slice(0, 160) }
  }
}
