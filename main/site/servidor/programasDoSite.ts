// Programs get the fence from those that start them, by NODE_OPTIONS. Some scripts set that themselves, as for more memory.
import { ChildProcess } from 'node:child_process'
import { basename } from 'node:path'

interface Inicio {
  file: string
  args: string[]
  envPairs?: string[]
}

const CERCA = process.env.MIVO_CERCA ?? ''

/** A shell's commands, which add to that variable instead of replacing it. */
function comCerca(comando: string): string {
  return process.platform === 'win32'
    ? comando.replace(/\bset "?NODE_OPTIONS=/gi, '$&%MIVO_CERCA% ')
    : comando.replace(/(?<![^\s;&|(])NODE_OPTIONS=/g, '$&"$MIVO_CERCA "')
}

export function acompanharProgramas(): void {
  const prototipo = ChildProcess.prototype as unknown as { spawn: (inicio: Inicio) => unknown }
  const { spawn } = prototipo
  prototipo.spawn = function (inicio) {
    const shell = /^(?:(?:ba|da|z)?sh|cmd\.exe)$/i.test(basename(inicio.file))
    const envPairs = inicio.envPairs?.map(par =>
      par.startsWith('NODE_OPTIONS=') && !par.includes(CERCA) ? par.replace('=', () => `=${CERCA} `) : par,
    )
    return spawn.call(this, { ...inicio, envPairs, args: shell ? inicio.args.map(comCerca) : inicio.args })
  }
}
