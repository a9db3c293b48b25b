// How a site is run: by the development server that its package brings, as the output of its build, or file by file.
import { readdir } from 'node:fs/promises'
import { containPath } from '../../base/security/paths'
import { lerPacote, temBuild } from '../projetos/pacote'
import type { ProjectRecord } from '../projetos/projeto'

export type PlanoDeExecucao =
  /** `vite` says that the script ends in Vite's own development server, which takes what is added to it. */
  { modo: 'script'; script: string; vite: boolean } | { modo: 'build-e-servir' } | { modo: 'estatico' }

/** Scripts that start a development server, the preferred ones first. */
const SCRIPTS_DE_SERVIDOR = ['dev', 'start', 'serve', 'develop']

const ACABA_EM_VITE = /(^|\s)vite(?!\s+(build|optimize|preview)\b)(\s[^&|;]*)?$/

/** Where builds leave their output, in the order in which it is looked for. */
const PASTAS_DE_SAIDA = ['dist', 'build', 'public', 'out', '_site', 'docs']

/** Never fails: without a readable "package.json" the files are served as they are. */
export async function comoRodar(realRoot: string): Promise<PlanoDeExecucao> {
  const pacote = await lerPacote(realRoot)
  const { scripts, dependencies, devDependencies } = pacote
  const script = SCRIPTS_DE_SERVIDOR.find(nome => Object.hasOwn(scripts, nome))
  if (script && Object.hasOwn({ ...dependencies, ...devDependencies }, 'vite'))
    return { modo: 'script', script, vite: ACABA_EM_VITE.test(String(scripts[script])) }
  return temBuild(pacote) ? { modo: 'build-e-servir' } : { modo: 'estatico' }
}

/** What was brought in as finished pages is served as it is, whatever else lies beside them. */
export const planoDe = async ({ tipo, realRoot }: ProjectRecord): Promise<PlanoDeExecucao> =>
  tipo === 'estatico' ? { modo: 'estatico' } : comoRodar(realRoot)

/**
 * Where one of a site's pages finds one of its files; "" stands for the site's root. In a site that is built, what lies in
 * "public" is at the root. Finished pages may come to lie in any folder of a host, so their addresses count from the page,
 * but for those of a 404 page: hosts show it at any address.
 */
export async function enderecoDe(site: ProjectRecord, pagina: string, rel: string): Promise<string> {
  if ((await planoDe(site)).modo !== 'estatico') return `/${rel.replace(/^public\//, '')}`
  const raiz = /(^|\/)404\.html$/i.test(pagina) ? '/' : '../'.repeat(pagina.split('/').length - 1)
  return raiz + rel
}

/** The real path of the folder in which a build left its pages. A link that leads out of the site doesn't count. */
export async function acharSaida(realRoot: string): Promise<string | null> {
  for (const candidate of PASTAS_DE_SAIDA) {
    const pasta = await containPath({ realRoot, candidate, intent: 'read' })
    if (!pasta.ok) continue
    const nomes = await readdir(pasta.canonical).catch(() => [])
    if (nomes.some(nome => /^index\.html?$/i.test(nome))) return pasta.canonical
  }
  return null
}
