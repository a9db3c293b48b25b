// How the person signs in to Claude: with a command for any terminal, or in one that Mivo opens. "claude" alone works only
// where somebody installed it; Mivo carries the program, under a path that may need quotes.
import { mkdtemp, writeFile } from 'node:fs/promises'
import { homedir, tmpdir } from 'node:os'
import { basename, delimiter, dirname, join } from 'node:path'
import type { Resultado } from '../../../shared/registros/resultado'
import { type Ambiente, agentEnv, desktopEnv } from '../../base/processos/env'
import { entregar } from '../../base/processos/iniciar'
import { doSistema } from '../../base/processos/windows'
import { resolveClaudeBinary } from '../maquina/claude'
import { localizar } from '../maquina/localizar'

const SEM_ASPAS = /^[\w@%+:,./-]+$/

/** A text as one word of a Unix shell's command. */
const entreAspas = (palavra: string): string =>
  SEM_ASPAS.test(palavra) ? palavra : `'${palavra.replaceAll("'", "'\\''")}'`

/** The command with which the person signs in, to be pasted into any terminal. */
export function comandoDeLogin(executavel: string): string {
  if (process.platform !== 'win32') return `${entreAspas(executavel)} auth login`
  // cmd.exe, PowerShell and Git's Bash each take a quoted program differently; this line means the same to all of them.
  // PowerShell ends such a text at curly quotes too.
  const programa = executavel.replace(/['‘’‚‛]/g, '$&$&')
  return `powershell -c "& '${programa}' auth login"`
}

type Chamada = readonly [command: string, ...args: string[]]

/**
 * The terminals of Linux, with what each needs before a command. The first two names stand for the one that the person
 * prefers.
 */
const TERMINAIS: readonly Chamada[] = [
  ['xdg-terminal-exec'],
  ['x-terminal-emulator', '-e'],
  ['gnome-terminal', '--'],
  ['ptyxis', '--'],
  ['kgx', '-e'],
  ['konsole', '-e'],
  ['xfce4-terminal', '-x'],
  ['xterm', '-e'],
]

/** The command that opens a terminal with the login in it; null where there is no terminal. */
async function terminalCom(executavel: string, env: Ambiente): Promise<Chamada | null> {
  if (process.platform === 'win32') {
    const cmd = process.env.ComSpec || doSistema('cmd.exe', env)
    return [cmd, '/c', 'start', '', cmd, '/k', basename(executavel), 'auth', 'login']
  }
  const linha = `${comandoDeLogin(executavel)}; exec "\${SHELL:-sh}"`
  if (process.platform === 'darwin') {
    // Scripts of this kind open in the terminal, which knows nothing of our environment. This one takes itself away.
    const script = join(await mkdtemp(join(tmpdir(), 'mivo-')), 'entrar no Claude.command')
    const { CLAUDE_CONFIG_DIR: pasta } = env
    const conta = pasta ? `export CLAUDE_CONFIG_DIR=${entreAspas(pasta)}; ` : ''
    await writeFile(script, `#!/bin/sh\nrm -r "\${0%/*}"; ${conta}${linha}\n`, { mode: 0o700 })
    return ['open', script]
  }
  for (const [nome, ...args] of TERMINAIS) {
    const terminal = await localizar(nome)
    if (terminal) return [terminal, ...args, 'sh', '-c', linha]
  }
  return null
}

/** Opens a terminal in which the person signs in, and which stays open for them to read. */
export async function abrirLoginDoClaude(): Promise<Resultado> {
  let executavel: string
  try {
    executavel = resolveClaudeBinary()
  } catch (erro) {
    return { ok: false, motivo: `não achei o Claude dentro do app: ${String(erro).slice(0, 120)}` }
  }
  const env = { ...desktopEnv(), ...agentEnv(null) }
  // The terminal finds the program on its path. cmd.exe would trip over a full one with spaces together with "&" or
  // brackets, and a terminal in the program's own folder would keep Mivo from being updated.
  env.PATH = [dirname(executavel), env.PATH].join(delimiter)
  try {
    const terminal = await terminalCom(executavel, env)
    if (!terminal) return { ok: false, motivo: 'não achei um terminal aqui. copie o comando e cole no seu' }
    const [command, ...args] = terminal
    await entregar({ command, args, cwd: homedir(), env })
    return { ok: true }
  } catch (erro) {
    return { ok: false, motivo: String(erro).slice(0, 160) }
  }
}
