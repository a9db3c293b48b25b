// How a site is born: registered, given its first files, its repository and the agent's helpers. What the steps before
// a failure have made stays.
import { mkdir, readdir } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { instalarAgentes } from '../agente/subagentes'
import { DE_GERENCIADORES } from '../disco/arvore'
import { criarPasta } from '../disco/caminhos'
import { emDados } from '../disco/dados'
import { type GitDeps, initRepo } from '../git/git'
import { copiarInteira, copiarParaTrabalho } from '../projetos/copia'
import type { Extras, ProjectManifest } from '../projetos/manifesto'
import { ESSENCIAIS, nomeDePasta } from '../projetos/pastas'
import type { ProjectRecord } from '../projetos/projeto'
import { scaffoldProject } from './scaffold'

const MAX_NUMERO = 99

/** With `soOMivo`, the site has its own files already and gets only the application's. */
export async function nascerProjeto(
  { manifest, git }: { manifest: ProjectManifest; git: GitDeps | null },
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
  })
  await scaffoldProject(site.realRoot, nome, soOMivo)
  if (git) await initRepo(git, site.realRoot)
  await instalarAgentes(site.realRoot)
  return site
}

/** Project folders are tried by number until one is free. */
const candidata = (base: string, n: number) =>
  join(emDados('projetos'), n === 1 ? base : `${base} ${n <= MAX_NUMERO ? n : Date.now()}`)

/** An empty official folder in a project folder of its own, for a site that is about to be born. */
export async function pastaNovaEmProjetos(manifest: ProjectManifest, nome: string): Promise<string> {
  const base = nomeDePasta(nome)
  await mkdir(emDados('projetos'), { recursive: true })
  for (let n = 1; ; n++) {
    const pasta = candidata(base, n)
    const oficial = join(pasta, base)
    if (manifest.temDono(pasta) || !(await tomar(pasta, oficial))) continue
    await mkdir(oficial, { recursive: true })
    return oficial
  }
}

/** Null for what can't be read. */
const dentro = (lugar: string): Promise<string[] | null> =>
  readdir(lugar).then(
    nomes => nomes.filter(nome => !DE_GERENCIADORES.includes(nome)),
    () => null,
  )

/** An empty folder for a site's files: the chosen one, or a new one in it, as what lies there would be published too. */
export async function pastaSoDoSite(escolhida: string, nome: string): Promise<string> {
  if ((await dentro(escolhida))?.length === 0) return escolhida
  for (let n = 1; ; n++) {
    const pasta = join(escolhida, n === 1 ? nomeDePasta(nome) : `${nomeDePasta(nome)} ${n}`)
    if (await criarPasta(pasta)) return pasta
  }
}

/** Only a new folder will do, or an empty place for a site. Making the essentials folder is the claim. */
async function tomar(pasta: string, oficial: string): Promise<boolean> {
  const livre =
    (await criarPasta(pasta)) ||
    ((await dentro(pasta))?.join('/') === basename(oficial) && (await dentro(oficial))?.length === 0)
  return livre && criarPasta(join(pasta, ESSENCIAIS))
}
