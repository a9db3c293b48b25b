// The programs that a packaged build carries in its resources, so that a machine without them can do everything too.
import { statSync } from 'node:fs'
import { join } from 'node:path'
import { RAIZ } from './raiz'

function executavelEmbarcado(pasta: string, arquivo: string): string | null {
  const recursos = [
    process.resourcesPath as string | undefined, // Known only inside the desktop shell.
    join(RAIZ, 'resources'),
  ]
  for (const recurso of recursos) {
    const caminho = recurso && join(recurso, pasta, arquivo)
    if (caminho && statSync(caminho, { throwIfNoEntry: false })?.isFile()) return caminho
  }
  return null
}

/** The node that Mivo brings along, whose folder is Mivo's own. */
export const nodeProprio = () =>
  executavelEmbarcado('node', process.platform === 'win32' ? 'node.exe' : 'bin/node')

/**
 * Over our own desktop layer there's a node even where none is carried: the one that Mivo itself runs on,
 * whether the path has it or not.
 */
export const nodeEmbarcado = () => nodeProprio() ?? (process.versions.electron ? null : process.execPath)
export const gitEmbarcado = () =>
  executavelEmbarcado('git', process.platform === 'win32' ? 'cmd/git.exe' : 'bin/git')
/** Comes with git for Windows. */
export const bashEmbarcado = () => executavelEmbarcado('git', 'bin/bash.exe')

/** What the agent's shell reads before each command. */
export const antesDosComandos = () => executavelEmbarcado('agente', 'antes.sh')
