import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { nodeEmbarcado } from '../processos/embarcados'
import { localizar } from './localizar'

export interface NodeRuntime {
  nodePath: string
  /** npm's command-line script, run as node's first argument. */
  npmCliPath: string
}

/** Where npm lies beside a node: in a packaged build, on Windows, elsewhere, and in a few hand-made installations. */
const NPM_AO_LADO = ['npm-runtime/npm', 'node_modules/npm', '../lib/node_modules/npm', '../node_modules/npm']

async function procurar(): Promise<NodeRuntime | null> {
  const nodePath = nodeEmbarcado() ?? (await localizar('node'))
  if (!nodePath) return null
  const lugares = NPM_AO_LADO.map(npm => join(dirname(nodePath), npm, 'bin', 'npm-cli.js'))
  const npmCliPath = lugares.find(lugar => existsSync(lugar))
  return npmCliPath ? { nodePath, npmCliPath } : null
}

let runtime: Promise<NodeRuntime | null> | undefined

/** The node that runs builds, dev servers and connectors, looked for once in a run, with npm; null without either. */
export const findNodeRuntime = (): Promise<NodeRuntime | null> => (runtime ??= procurar())
