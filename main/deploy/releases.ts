// The last publications of a site, each with the files exactly as they were sent, so that any of them can be sent again.
import { constants } from 'node:fs'
import { copyFile, mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { CarimboSchema } from '../../shared/esquemas/base'
import type { Release } from '../../shared/registros/deploy'
import { andar, DE_GERENCIADORES } from '../disco/arvore'
import { ehPastaMesmo } from '../disco/caminhos'
import { Arquivo, apagarTudo, insistir, json, mover, naFila } from '../disco/disco'
import { inteiro, type Leitor, lista, ou, registro, texto } from '../leitores'
import { essenciaisDaCopia, PARCIAL } from '../projetos/pastas'

const MANTER = 5

export const releasesDir = (realRoot: string): string => join(essenciaisDaCopia(realRoot), 'releases')

/** An id names a folder that is sent to a host or deleted, and the index may have come from elsewhere. */
const lerId: Leitor<string> = valor => {
  const id = CarimboSchema.safeParse(valor)
  return id.success ? id.data : undefined
}

const lerRelease = registro<Release>({
  id: lerId,
  at: texto,
  target: texto,
  arquivos: inteiro(Number.MAX_SAFE_INTEGER),
})

const indice = (realRoot: string) =>
  new Arquivo(join(releasesDir(realRoot), 'index.json'), json(ou([], lista(lerRelease)), { fim: '\n' }))

/** Newest first. Never fails. */
export const listarReleases = (realRoot: string): Promise<Release[]> => indice(realRoot).ler()

/** Files of a site, ready to be sent. */
export interface Remessa {
  pasta: string
  /** Relative to the folder, with "/" on every system. */
  arquivos: string[]
}

/** Nothing for a folder that is missing, or that a link stands for. */
async function arquivosDe(pasta: string): Promise<string[]> {
  const arquivos: string[] = []
  if (await ehPastaMesmo(pasta))
    for await (const { rel, tipo } of andar(pasta, { pular: new Set(DE_GERENCIADORES), exigente: true }))
      if (tipo === 'arquivo') arquivos.push(rel)
  return arquivos
}

/**
 * Takes a step with a copy of what the last build has left. Afterwards that is gone, unless it was kept as a release. It has
 * always the same name: of what sudden ends leave, only the latest takes up room.
 */
export async function comCopiaDoBuild<T>(
  realRoot: string,
  passo: (copia: Remessa) => Promise<T>,
): Promise<T> {
  const build = join(realRoot, 'deploy')
  const pasta = join(releasesDir(realRoot), `nova${PARCIAL}`)
  await apagarTudo(pasta)
  try {
    // In the queue of the builds: half of one would be half a site.
    const arquivos = await naFila(build, async () => {
      const achados = await arquivosDe(build)
      for (const rel of achados) await copiar(join(build, rel), join(pasta, rel))
      return achados
    })
    return await passo({ pasta, arquivos })
  } finally {
    await apagarTudo(pasta).catch(() => {})
  }
}

const copiar = (de: string, para: string): Promise<void> =>
  insistir(async () => {
    await mkdir(dirname(para), { recursive: true })
    await copyFile(de, para, constants.COPYFILE_FICLONE)
  })

/** Keeps what has been sent, and only the newest few of what was kept before. */
export async function registrarRelease(
  realRoot: string,
  { pasta, arquivos }: Remessa,
  target: string,
): Promise<void> {
  const at = new Date().toISOString()
  const nova = { id: at.replace(/[:.]/g, '-'), at, target, arquivos: arquivos.length }
  await mover(pasta, join(releasesDir(realRoot), nova.id))
  let saem: string[] = []
  await indice(realRoot).mudar(releases => {
    const ficam = [nova, ...releases].slice(0, MANTER)
    saem = releases.map(({ id }) => id).filter(id => !ficam.some(release => release.id === id))
    return ficam
  })
  for (const id of saem) await apagarTudo(join(releasesDir(realRoot), id))
}

/** Null when the release isn't listed, or somebody has deleted its files. */
export async function abrirRelease(realRoot: string, id: string): Promise<Remessa | null> {
  if (!(await listarReleases(realRoot)).some(release => release.id === id)) return null
  const pasta = join(releasesDir(realRoot), id)
  const arquivos = await arquivosDe(pasta)
  return arquivos.length ? { pasta, arquivos } : null
}
