import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { basename, dirname } from 'node:path'
import type { Resultado } from '../../shared/registros/resultado'
import { agentEnv, desktopEnv } from '../processos/env'
import { doSistema } from '../processos/windows'
import { resolveClaudeBinary } from './executavel'

/**
 * Opens a terminal in which the person signs in. The window is theirs: it is neither waited for nor closed with the
 * application.
 */
export async function abrirLoginDoClaude(platform = process.platform): Promise<Resultado> {
  if (platform !== 'win32') return { ok: false, motivo: 'por enquanto só no Windows' }
  let executavel: string
  try {
    executavel = resolveClaudeBinary()
  } catch (erro) {
    return { ok: false, motivo: `não achei o Claude dentro do app: ${String(erro).slice(0, 120)}` }
  }
  const env = { ...desktopEnv(), ...agentEnv(null) }
  const cmd = process.env.ComSpec || doSistema('cmd.exe', env)
  // Named from its own folder: in a full path, cmd.exe would trip over spaces together with "&" or brackets.
  const claude = `.\\${basename(executavel)}`
  try {
    const terminal = spawn(cmd, ['/c', 'start', '', cmd, '/k', claude, 'auth', 'login'], {
      cwd: dirname(executavel),
      env,
      detached: true,
      stdio: 'ignore',
    })
    terminal.unref()
    await once(terminal, 'spawn')
    return { ok: true }
  } catch (erro) {
    return { ok: false, motivo: String(erro).slice(0, 160) }
  }
}
