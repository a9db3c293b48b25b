// How a site is run: by the development server that its package brings, as the output of its build, or file by file.
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { containPath } from '../security/paths'

export type PlanoDeExecucao =
  { modo: 'script'; script: string } | { modo: 'build-e-servir'; script: 'build' } | { modo: 'estatico' }

interface Pacote {
  scripts: string[]
  ehVite: boolean
}

/** Scripts that start a development server, the preferred ones first. */
const SCRIPTS_DE_SERVIDOR = ['dev', 'start', 'serve', 'develop']

/** Where builds leave their output, in the order in which it is looked for. */
const PASTAS_DE_SAIDA = ['dist', 'build', 'public', 'out', '_site', 'docs']

const objeto = (valor: unknown): Record<string, unknown> =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor)
    ? (valor as Record<string, unknown>)
    : {}

export async function lerPacote(raiz: string): Promise<Pacote> {
  const lido = await readFile(join(raiz, 'package.json'), 'utf8')
    // Some editors of Windows begin every file with a mark that JSON doesn't know.
    .then(texto => objeto(JSON.parse(texto.replace(/^\ufeff/, ''))))
    .catch(() => objeto(null))
  return {
    scripts: Object.keys(objeto(lido.scripts)),
    ehVite: [lido.devDependencies, lido.dependencies].some(lista => Object.hasOwn(objeto(lista), 'vite')),
  }
}

export function decidir(scripts: readonly string[], ehVite: boolean): PlanoDeExecucao {
  const script = SCRIPTS_DE_SERVIDOR.find(nome => scripts.includes(nome))
  if (script && ehVite) return { modo: 'script', script }
  return scripts.includes('build') ? { modo: 'build-e-servir', script: 'build' } : { modo: 'estatico' }
}

export async function comoRodar(raiz: string): Promise<PlanoDeExecucao> {
  const { scripts, ehVite } = await lerPacote(raiz)
  return decidir(scripts, ehVite)
}

/** The real path of the folder in which a build left its pages. A link that leads out of the site doesn't count. */
export async function acharSaida(raiz: string): Promise<string | null> {
  for (const candidate of PASTAS_DE_SAIDA) {
    const pasta = await containPath({ realRoot: raiz, candidate, intent: 'read' })
    if (!pasta.ok) continue
    const nomes = await readdir(pasta.canonical).catch(() => [])
    if (nomes.some(nome => /^index\.html?$/i.test(nome))) return pasta.canonical
  }
  return null
}
