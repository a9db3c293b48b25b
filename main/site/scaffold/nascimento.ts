// How a site is born: given its first files and the agent's helpers, put into the list, and given its repository.
import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { DE_GERENCIADORES } from '../../base/disco/arvore'
import { criarPasta } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { type GitDeps, initRepo } from '../../base/git/checkpoints'
import { copiarInteira, copiarParaTrabalho } from '../projetos/copia'
import type { Extras, ListaDeSites } from '../projetos/listaDeSites'
import { criarMarcada } from '../projetos/nascendo'
import { nomeDePasta, temTudoDaPessoa } from '../projetos/pastas'
import type { ProjectRecord } from '../projetos/projeto'
import { scaffoldProject } from './scaffold'
import { instalarAgentes } from './subagentes'

const MAX_NUMERO = 99

/** With `soOMivo`, the site has its own files already and gets only the application's. */
export async function nascerProjeto(
  { manifest, git }: { manifest: ListaDeSites; git: GitDeps | null },
  destino: string,
  nome: string,
  extras?: Extras,
  soOMivo = false,
): Promise<ProjectRecord> {
  const site = await manifest.registrarComCopia({
    origemRoot: destino,
    name: nome,
    copiar: soOMivo ? copiarInteira : copiarParaTrabalho,
    extras,
    completar: async copia => {
      await scaffoldProject(copia, nome, soOMivo)
      await instalarAgentes(copia)
    },
  })
  if (git) await initRepo(git, site.realRoot)
  return site
}

/** Project folders are tried by number until one is free. */
const candidata = (base: string, n: number) =>
  join(emDados('projetos'), n === 1 ? base : `${base} ${n <= MAX_NUMERO ? n : Date.now()}`)

/** An empty official folder in a project folder of its own, for a site that is about to be born. */
export async function pastaNovaEmProjetos(manifest: ListaDeSites, nome: string): Promise<string> {
  const base = nomeDePasta(nome)
  await mkdir(emDados('projetos'), { recursive: true })
  for (let n = 1; ; n++) {
    const pasta = candidata(base, n)
    if (manifest.temDono(pasta) || !(await criarMarcada(pasta))) continue
    const oficial = join(pasta, base)
    await mkdir(oficial)
    return oficial
  }
}

/**
 * An empty folder for a site's files: the chosen one, or a new one in it, as what lies there would be published too. The
 * person's documents are never a site, not even on a new machine.
 */
export async function pastaSoDoSite(escolhida: string, nome: string): Promise<string> {
  const dentro = await readdir(escolhida).catch(() => null)
  const vazia = dentro?.every(nome => DE_GERENCIADORES.includes(nome))
  if (vazia && !(await temTudoDaPessoa(escolhida))) return escolhida
  for (let n = 1; ; n++) {
    const pasta = join(escolhida, n === 1 ? nomeDePasta(nome) : `${nomeDePasta(nome)} ${n}`)
    if (await criarPasta(pasta)) return pasta
  }
}
