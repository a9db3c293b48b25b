// A step that changes the official folder: a publication, or its undoing. Whatever fails on the way, the published site is
// left as it was; after a sudden end of the application, as soon as somebody asks for it again.
import { mkdir, readdir, realpath } from 'node:fs/promises'
import { join } from 'node:path'
import { carimbo, existe } from '../../base/disco/caminhos'
import { apagarTudo } from '../../base/disco/disco'
import { PARCIAL, porInteira } from '../../base/disco/pastaInteira'
import { trancado } from '../../base/disco/tranca'
import { redact } from '../../base/security/redact'
import { naFilaDoSite } from '../projetos/fila'
import { essenciaisDaCopia } from '../projetos/pastas'
import type { ProjectRecord } from '../projetos/projeto'
import { comparar, espelhar, fotografar } from './espelho'
import { esquecerPasso, listar, marcar, type Passo } from './publicacoes'

export const instantaneosDe = (realRoot: string) => join(essenciaisDaCopia(realRoot), 'instantaneos')

export interface Instantaneo {
  id: string
  pasta: string
}

/**
 * Another Mivo may be about to change the same folder. Whoever gets here alone knows that a step which the log calls under
 * way was cut off.
 */
export const sozinho = <T>(oficial: string, passo: () => Promise<T>): Promise<T> =>
  trancado(oficial, passo, () => Promise.reject(new Error('outro Mivo está mudando a pasta oficial')))

async function conferirOficial(oficial: string): Promise<void> {
  await mkdir(oficial, { recursive: true })
  if ((await realpath(oficial)) !== oficial) throw new Error('a pasta oficial virou um atalho')
}

/** Copies the official folder into a snapshot folder that nothing else has, whatever the clock says. */
export async function instantaneoDoOriginal(oficial: string, realRoot: string): Promise<Instantaneo> {
  await conferirOficial(oficial)
  const instantaneos = instantaneosDe(realRoot)
  await mkdir(instantaneos, { recursive: true })
  const ultimo = (await readdir(instantaneos)).sort().at(-1)
  const anterior = ultimo ? join(instantaneos, ultimo) : null
  for (let agora = Date.now(); ; agora += 1) {
    const id = carimbo(new Date(agora))
    const pasta = join(instantaneos, id)
    if (await existe(pasta)) continue
    // Always under the same name until it is whole: of what sudden ends leave, only the latest takes up room.
    await porInteira(pasta, parcial => fotografar(oficial, parcial, anterior), instantaneos + PARCIAL)
    return { id, pasta }
  }
}

/**
 * The official folder gets back what it was before a step, and nothing is left of the attempt. Should that fail, the
 * snapshot is the only whole copy: it stays, and so does the step in the log, for another try. Answers how many files the
 * folder has now.
 */
async function voltarAtras(oficial: string, realRoot: string, volta: string): Promise<number> {
  await conferirOficial(oficial)
  const pasta = join(instantaneosDe(realRoot), volta)
  const mudancas = await comparar(pasta, oficial)
  await espelhar(pasta, oficial, mudancas, true)
  await esquecerPasso(realRoot, volta)
  await apagarTudo(pasta)
  return mudancas.arquivos
}

const emCursoDe = async (realRoot: string) => (await listar(realRoot)).find(({ emCurso }) => emCurso)

/**
 * Undoes what a sudden end of the application has cut off, and answers how many files the site has then. Must not run
 * beside a step of the same site.
 */
export async function desfazerInterrompido(oficial: string, realRoot: string): Promise<number> {
  const cortada = await emCursoDe(realRoot)
  if (!cortada?.emCurso) return 0
  const { volta } = cortada.emCurso
  if (await existe(join(instantaneosDe(realRoot), volta))) return voltarAtras(oficial, realRoot, volta)
  // Somebody has tidied up: there's nothing to go back to, and no publication must wait for it for ever.
  await marcar(realRoot, cortada.id, { emCurso: undefined })
  return 0
}

/**
 * As `desfazerInterrompido`, for any site: one small file tells if there is anything to undo. Never fails.
 */
export async function desfazerCortada({ origem, realRoot }: ProjectRecord): Promise<void> {
  try {
    if (origem && (await emCursoDe(realRoot)))
      await sozinho(origem.realRoot, () => desfazerInterrompido(origem.realRoot, realRoot))
  } catch (erro) {
    recusa('não consegui desfazer uma publicação interrompida', erro)
  }
}

/** Undoes what was cut off in any site. To be called at start-up. */
export async function desfazerInterrompidos(sites: readonly ProjectRecord[]): Promise<void> {
  for (const site of sites) await naFilaDoSite(site, () => desfazerCortada(site))
}

/** Takes a step, and undoes it when it fails. The step gets the mark with which the log calls it under way. */
export async function comVolta<T>(
  { id: volta }: Instantaneo,
  oficial: string,
  realRoot: string,
  passo: (emCurso: Passo) => Promise<T>,
): Promise<T> {
  try {
    return await passo({ volta })
  } catch (erro) {
    await voltarAtras(oficial, realRoot, volta)
    throw erro
  }
}

export function recusa(motivo: string, erro: unknown) {
  console.error(`[publicacao] ${motivo}: ${redact(erro)}`)
  return { ok: false, motivo } as const
}
