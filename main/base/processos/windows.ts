// Windows hands a program its arguments as one line, and cmd.exe reads that line by rules of its own. Node quotes for
// ordinary programs only, and refuses to start .cmd and .bat files by themselves.
import { win32 } from 'node:path'
import type { Programa } from './iniciar'

export interface Comando {
  command: string
  args: readonly string[]
  windowsVerbatimArguments?: boolean
}

/** A program of Windows itself, by its full path: a bare name would be looked for in the current folder first. */
export const doSistema = (programa: string, env: Readonly<Record<string, string | undefined>>): string =>
  win32.join(env.SystemRoot || 'C:\\Windows', 'System32', programa)

/** Between quotes cmd.exe still expands %NAME%, and a quote or a line break would end the argument. */
const INDIZIVEL = /["%\r\n]/

export function comandoDoWindows({ command, args, env, intermediario }: Programa): Comando {
  if (/^cmd(\.exe)?$/i.test(win32.basename(command))) {
    // The last argument is a whole command line; /s takes off just the quotes put around it here.
    const linha = args.at(-1) ?? ''
    return { command, args: [...args.slice(0, -1), `"${linha}"`], windowsVerbatimArguments: true }
  }
  const partes = [command, ...args]
  const dizivel = !partes.some(parte => INDIZIVEL.test(parte))
  const script = /\.(cmd|bat)$/i.test(command)
  // When Mivo is killed, Windows ends npm too, and the shell that npm has started, but not the server below that: nobody could
  // tell whose it was. Below cmd.exe npm lives on, and the next start finds it by the number of its parent.
  if (!script && !(intermediario && dizivel)) return { command, args }
  if (!dizivel) throw new Error('argumento impossível para um script do Windows')
  // A backslash before the closing quote would escape it for the program that the script starts.
  const linha = partes.map(parte => `"${parte.replace(/\\+$/, '$&$&')}"`).join(' ')
  return {
    command: doSistema('cmd.exe', env),
    args: ['/d', '/v:off', '/s', '/c', `"${linha}"`],
    windowsVerbatimArguments: true,
  }
}
