import { realpath } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { existe } from '../disco/caminhos'
import { nodeEmbarcado } from '../processos/embarcados'
import { localizar } from './localizar'

export interface NodeRuntime {
  nodePath: string
  /** npm's command-line script, run as node's first argument. */
  npmCliPath: string
}

/** Where npm lies beside a node: in a packaged build, on Windows, elsewhere, and in a few hand-made installations. */
const NPM_AO_LADO = ['npm-runtime/npm', 'node_modules/npm', '../lib/node_modules/npm', '../node_modules/npm']

async function acharNpm(pasta: string): Promise<string | null> {
  for (const npm of NPM_AO_LADO) {
    const lugar = join(pasta, npm, 'bin', 'npm-cli.js')
    if (await existe(lugar)) return lugar
  }
  // Linux distributions keep it in a place of their own, to which the command beside node leads.
  const comando = await realpath(join(pasta, 'npm')).catch(() => '')
  return basename(comando) === 'npm-cli.js' ? comando : null
}

async function procurar(): Promise<NodeRuntime | null> {
  const nodePath = nodeEmbarcado() ?? (await localizar('node'))
  const npmCliPath = nodePath && (await acharNpm(dirname(nodePath)))
  return npmCliPath ? { nodePath, npmCliPath } : null
}

let runtime: Promise<NodeRuntime | null> | undefined

/** The node that runs builds, dev servers and connectors, looked for once in a run, with npm; null without either. */
export const findNodeRuntime = (): Promise<NodeRuntime | null> => (runtime ??= procurar())
