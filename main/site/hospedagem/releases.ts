// What was last sent of a site, each time with the files exactly as they were, so that any of it can be sent again.
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { CarimboSchema } from '../../../shared/esquemas/base'
import { aoMenos, inteiroAparado, ou, texto, uteis } from '../../../shared/leitores'
import type { Release } from '../../../shared/registros/hospedagem'
import { arquivosEm, DE_GERENCIADORES } from '../../base/disco/arvore'
import { carimbo, ehPastaMesmo } from '../../base/disco/caminhos'
import { Arquivo, apagarTudo, json, mover } from '../../base/disco/disco'
import * as emMassa from '../../base/disco/emMassa'
import { PARCIAL } from '../../base/disco/pastaInteira'
import { essenciaisDaCopia } from '../projetos/pastas'
import { naFilaDoBuild, pastaDoBuild } from '../servidor/npm'
import { PASTA, pastasDe } from './partes'

const MANTER = 5

export const releasesDir = (realRoot: string): string => join(essenciaisDaCopia(realRoot), 'releases')

const lerRelease = aoMenos<Release>({
  // It names a folder that is sent to a host or deleted, and the index may have come from elsewhere.
  id: CarimboSchema,
  at: texto,
  target: texto,
  arquivos: inteiroAparado(Number.MAX_SAFE_INTEGER),
})

const indice = (realRoot: string) =>
  new Arquivo(join(releasesDir(realRoot), 'index.json'), json(ou([], uteis(lerRelease)), { fim: '\n' }), {
    copiaAnterior: true,
  })

/** Newest first. Never fails. */
export const listarReleases = (realRoot: string): Promise<Release[]> => indice(realRoot).ler()

/** Files of a site, ready to be sent. */
export interface Remessa {
  pasta: string
  /** Relative to the folder, with "/" on every system. */
  arquivos: string[]
}

/** What of a folder is sent: nothing when it is missing, or a link stands for it. */
export const arquivosDe = async (pasta: string): Promise<string[]> =>
  (await ehPastaMesmo(pasta)) ? arquivosEm(pasta, DE_GERENCIADORES) : []

/**
 * Takes a step with a copy of what the last build has left. The copy is deleted afterwards, unless the step has kept it as
 * a release. Its name is always the same: so sudden ends of the application leave only one behind.
 */
export async function comCopiaDoBuild<T>(
  realRoot: string,
  passo: (copia: Remessa) => Promise<T>,
): Promise<T> {
  const build = pastaDoBuild(realRoot)
  const pasta = join(releasesDir(realRoot), `nova${PARCIAL}`)
  await apagarTudo(pasta)
  try {
    const arquivos = await naFilaDoBuild(realRoot, async () => {
      const achado =
        (await ehPastaMesmo(build)) && (await emMassa.levantar(build, { pular: DE_GERENCIADORES }))
      if (!achado) return []
      await emMassa.copiarTudo(build, pasta, achado.entradas)
      return achado.entradas.filter(({ tipo }) => tipo === 'arquivo').map(({ rel }) => rel)
    })
    return await passo({ pasta, arquivos })
  } finally {
    await apagarTudo(pasta).catch(() => {})
  }
}

/** Keeps what has been sent, and only the newest few of what was kept before. Answers the id of the new release. */
export async function registrarRelease(
  realRoot: string,
  { pasta, arquivos }: Remessa,
  target: string,
): Promise<string> {
  const agora = new Date()
  const nova = { id: carimbo(agora), at: agora.toISOString(), target, arquivos: arquivos.length }
  await mover(pasta, join(releasesDir(realRoot), nova.id))
  let saem: string[] = []
  await indice(realRoot).mudar(releases => {
    const ficam = [nova, ...releases].slice(0, MANTER)
    saem = releases.map(({ id }) => id).filter(id => !ficam.some(release => release.id === id))
    return ficam
  })
  for (const id of saem) await apagarTudo(join(releasesDir(realRoot), id))
  return nova.id
}

/** Null when the release isn't listed, or somebody has deleted its files. */
export async function abrirRelease(realRoot: string, id: string): Promise<Remessa | null> {
  if (!(await listarReleases(realRoot)).some(release => release.id === id)) return null
  const pasta = join(releasesDir(realRoot), id)
  const arquivos = await arquivosDe(pasta)
  return arquivos.length ? { pasta, arquivos } : null
}

/** For each kept release, the sizes of its files, and its folders. */
export async function conteudoDasReleases(realRoot: string) {
  const conteudos: { release: Remessa; conteudo: ReadonlyMap<string, number> }[] = []
  for (const { id } of await listarReleases(realRoot)) {
    const release = await abrirRelease(realRoot, id)
    if (!release) continue
    const conteudo = new Map([...pastasDe(release.arquivos)].map(rel => [rel, PASTA]))
    for (const rel of release.arquivos) conteudo.set(rel, (await stat(join(release.pasta, rel))).size)
    conteudos.push({ release, conteudo })
  }
  return conteudos
}
