// When the shared memory of all sites is rebuilt, from what, and what the settings screen says of it.
import { readdir, readFile, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { EstadoDoAcervo } from '../../../shared/registros/sites'
import { ler as lerAjustes } from '../../aplicativo/ajustes/ajustes'
import { type GitDeps, listCheckpoints } from '../../base/git/checkpoints'
import { redact } from '../../base/security/redact'
import { lerAlvos } from '../../site/hospedagem/alvos'
import type { ListaDeSites } from '../../site/projetos/listaDeSites'
import { toDisplayPath } from '../../site/projetos/pastas'
import { readMcpJson } from '../conexoes/mcpJson'
import { skillsInstaladas } from '../skills/doSite'
import {
  apagarAcervo,
  CATALOGO_DE_RECURSOS,
  caminhoDoAcervo,
  ehResumo,
  montarAcervo,
  SUBPASTA_SITES,
} from './acervo'
import { sincronizarIndiceDeMemoria } from './indiceNasMemorias'
import { contarRecursos, type ProjetoParaAcervo } from './textos'

interface Fontes {
  manifest: ListaDeSites
  git: () => Promise<GitDeps | null>
}

const MAX_CHECKPOINTS = 40

async function projetosParaAcervo({ manifest, git }: Fontes): Promise<ProjetoParaAcervo[]> {
  const deps = await git()
  const projetos: ProjetoParaAcervo[] = []
  // Sites that another running Mivo has made meanwhile count as well.
  await manifest.load()
  // A site from before sites had project folders joins the others once it has been opened, and so has one.
  for (const site of manifest.registros().filter(({ pasta }) => pasta)) {
    const { name: nome, tipo = 'vite', realRoot } = site
    const alvos = await lerAlvos(realRoot)
    const { mcpServers } = await readMcpJson(realRoot)
    projetos.push({
      nome,
      tipo,
      pasta: manifest.pastaDe(site),
      realRoot,
      processo: deps ? await listCheckpoints(deps, realRoot, MAX_CHECKPOINTS).catch(() => []) : [],
      publicaEm: String(alvos[0]?.kind ?? ''),
      mcps: Object.keys(mcpServers),
      skills: await skillsInstaladas(realRoot),
    })
  }
  return projetos
}

/**
 * Rebuilds and removals, one after another. They aren't in the queues of stored files, for which quitting waits: a
 * rebuild takes long and can as well be made another time.
 */
let ultimo: Promise<unknown> = Promise.resolve()

function emOrdem<T>(passo: () => Promise<T>): Promise<T> {
  const feito = ultimo.then(passo)
  ultimo = feito.catch(() => {})
  return feito
}

/** The least time between two rebuilds: briefings and new sites come in bursts. */
const ESPERA_MS = 120_000

/** When the last rebuild was asked for. */
let acervoEm = 0

/** Rebuilds the folder while the shared memory is on, but not twice in a short time unless forced. Never fails. */
export async function sincronizarAcervo(fontes: Fontes, forcar = false): Promise<void> {
  const { memoriaCompartilhada } = await lerAjustes()
  const recente = !forcar && Date.now() - acervoEm < ESPERA_MS
  if (!memoriaCompartilhada || recente) return
  acervoEm = Date.now()
  await emOrdem(async () => montarAcervo(await projetosParaAcervo(fontes))).catch(erro =>
    console.error(`[acervo] ${redact(erro)}`),
  )
}

/**
 * To be called when a site's memory has changed, or the setting that shares them. Doesn't wait for the folder to be rebuilt.
 */
export async function memoriasMudaram(fontes: Fontes, forcar?: boolean): Promise<void> {
  await sincronizarIndiceDeMemoria(fontes.manifest)
  void sincronizarAcervo(fontes, forcar)
}

/** Removes the folder with everything in it. */
export async function esquecerAcervo(): Promise<void> {
  await emOrdem(apagarAcervo)
  acervoEm = 0
}

/** Waits for a rebuild that is under way: a half-written folder would give wrong figures. */
export async function estadoDoAcervo(): Promise<EstadoDoAcervo> {
  await ultimo
  const pasta = caminhoDoAcervo()
  const catalogo = join(pasta, CATALOGO_DE_RECURSOS)
  const { memoriaCompartilhada: ligado } = await lerAjustes()
  const onde = toDisplayPath(pasta, homedir())
  try {
    const features = contarRecursos(await readFile(catalogo, 'utf8'))
    const { mtime } = await stat(catalogo)
    const sites = (await readdir(join(pasta, SUBPASTA_SITES)).catch(() => [])).filter(ehResumo).length
    return { existe: true, ligado, sites, features, onde, atualizadoEm: mtime.toISOString() }
  } catch {
    return { existe: false, ligado, sites: 0, features: 0, onde, atualizadoEm: null }
  }
}
