// Publishing a site on this machine: the official folder becomes equal to the working copy, once a snapshot of it is
// taken that undoes the publication. Whatever fails on the way, the published site is left as it was; after a sudden end
// of the application, as soon as somebody asks for it again.
import { mkdir, realpath, rm } from 'node:fs/promises'
import { homedir, uptime } from 'node:os'
import { join } from 'node:path'
import type { Resposta } from '../../shared/contrato'
import type { Checkpoint } from '../../shared/registros/sites'
import { existe } from '../disco/caminhos'
import { CHEGADA, type GitDeps, listCheckpoints, pontoEmComum } from '../git/git'
import { porInteira } from '../projetos/copia'
import { naFilaDoSite } from '../projetos/fila'
import { essenciaisDaCopia, PARCIAL, toDisplayPath } from '../projetos/pastas'
import type { ProjectRecord } from '../projetos/projeto'
import { redact } from '../security/redact'
import { comparar, espelhar, fotografar, temPendencia } from './espelho'
import { esquecerPasso, listar, marcar, type Passo, registrar } from './historico'

const SEM_ORIGEM = { ok: false, motivo: 'projeto sem origem' } as const

const instantaneosDe = (copia: string) => join(essenciaisDaCopia(copia), 'instantaneos')

const pontosDe = async (copia: string, git: GitDeps | null, limite: number): Promise<Checkpoint[]> =>
  git ? listCheckpoints(git, copia, limite) : []

export async function estadoDaPublicacao(
  { origem, realRoot: copia }: ProjectRecord,
  git: GitDeps | null,
): Promise<Resposta<'PUBLICAR_ESTADO'>> {
  if (!origem) return SEM_ORIGEM
  const [pendente, publicacoes, pontos] = await Promise.all([
    temPendencia(copia, origem.realRoot),
    listar(copia),
    pontosDe(copia, git, 50),
  ])
  const publicado = publicacoes.find(({ sha, desfeita }) => sha && !desfeita)?.sha ?? CHEGADA
  const ultimo = git && (await pontoEmComum(git, copia, publicado))
  const corte = pontos.findIndex(({ sha }) => ultimo?.startsWith(sha))
  return {
    ok: true,
    pendente,
    pasta: toDisplayPath(origem.realRoot, homedir()),
    publicacoes,
    pontos: pontos.map((ponto, i) => ({ ...ponto, publicado: corte >= 0 && i >= corte })),
  }
}

interface Instantaneo {
  id: string
  pasta: string
}

/** Longer than any step takes: by then, the number of its process is another one's. */
const MAX_PASSO_MS = 60 * 60_000

/** Whether another Mivo is in the middle of a step. One of this process has ended by the time that somebody asks. */
function emAndamento({ pid, desde }: Passo): boolean {
  const idade = Date.now() - desde
  if (pid === process.pid || idade > Math.min(MAX_PASSO_MS, uptime() * 1_000)) return false
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

async function conferirOficial(oficial: string): Promise<void> {
  await mkdir(oficial, { recursive: true })
  if ((await realpath(oficial)) !== oficial) throw new Error('a pasta oficial virou um atalho')
}

/** Copies the official folder into a snapshot folder that nothing else has, whatever the clock says. */
async function instantaneoDoOriginal(oficial: string, copia: string): Promise<Instantaneo> {
  if ((await listar(copia)).some(({ emCurso }) => emCurso && emAndamento(emCurso)))
    throw new Error('outro Mivo está mudando a pasta oficial')
  await conferirOficial(oficial)
  const instantaneos = instantaneosDe(copia)
  await mkdir(instantaneos, { recursive: true })
  for (let agora = Date.now(); ; agora += 1) {
    const id = new Date(agora).toISOString().replace(/[:.]/g, '-')
    const pasta = join(instantaneos, id)
    if (await existe(pasta)) continue
    // Always under the same name until it is whole: of what sudden ends leave, only the latest takes up room.
    await porInteira(pasta, parcial => fotografar(oficial, parcial), instantaneos + PARCIAL)
    return { id, pasta }
  }
}

/**
 * The official folder gets back what it was before a step, and nothing is left of the attempt. Should that fail, the
 * snapshot is the only whole copy: it stays, and so does the step in the log, for another try. Answers how many files the
 * folder has now.
 */
async function voltarAtras(oficial: string, copia: string, volta: string): Promise<number> {
  await conferirOficial(oficial)
  const pasta = join(instantaneosDe(copia), volta)
  const mudancas = await comparar(pasta, oficial)
  await espelhar(pasta, oficial, mudancas, true)
  await esquecerPasso(copia, volta)
  await rm(pasta, { recursive: true, force: true })
  return mudancas.arquivos
}

/**
 * Undoes what a sudden end of the application has cut off, and answers how many files the site has then. Must not run
 * beside a step of the same site.
 */
async function desfazerInterrompido({ origem, realRoot: copia }: ProjectRecord): Promise<number> {
  if (!origem) return 0
  const cortada = (await listar(copia)).find(({ emCurso }) => emCurso && !emAndamento(emCurso))
  if (!cortada?.emCurso) return 0
  const { volta } = cortada.emCurso
  if (await existe(join(instantaneosDe(copia), volta))) return voltarAtras(origem.realRoot, copia, volta)
  // Somebody has tidied up: there's nothing to go back to, and no publication must wait for it for ever.
  await marcar(copia, cortada.id, { emCurso: undefined })
  return 0
}

/** The same for all sites, at start-up. Where nothing was cut off, that is one small file to read for each. */
export async function desfazerInterrompidos(sites: readonly ProjectRecord[]): Promise<void> {
  for (const site of sites)
    await naFilaDoSite(site, () => desfazerInterrompido(site)).catch(erro =>
      recusa('não consegui desfazer uma publicação interrompida', erro),
    )
}

/** Takes the step when nothing is left of an earlier one. It gets its own mark for the log. */
async function comVolta<T>(
  { id: volta }: Instantaneo,
  oficial: string,
  copia: string,
  passo: (emCurso: Passo) => Promise<T>,
): Promise<T> {
  try {
    return await passo({ volta, pid: process.pid, desde: Date.now() })
  } catch (erro) {
    await voltarAtras(oficial, copia, volta)
    throw erro
  }
}

function recusa(motivo: string, erro: unknown) {
  console.error(`[publicacao] ${motivo}: ${redact(erro)}`)
  return { ok: false, motivo } as const
}

export async function publicar(
  site: ProjectRecord,
  git: GitDeps | null,
): Promise<Resposta<'PUBLICAR_APLICAR'>> {
  const { origem, realRoot: copia } = site
  if (!origem) return SEM_ORIGEM
  const oficial = origem.realRoot
  let antes: Instantaneo
  try {
    await desfazerInterrompido(site)
    if (!(await temPendencia(copia, oficial))) return { ok: false, motivo: 'não há alteração para publicar' }
    antes = await instantaneoDoOriginal(oficial, copia)
  } catch (erro) {
    return recusa('não consegui guardar o estado atual do site', erro)
  }
  const { id, pasta: instantaneo } = antes
  try {
    return await comVolta(antes, oficial, copia, async emCurso => {
      const mudancas = await comparar(copia, oficial)
      const [escritos, removidos] = [mudancas.escrever.length, mudancas.remover.length]
      const [ponto] = await pontosDe(copia, git, 1)
      const quando = new Date().toISOString()
      // Listed before anything changes, so that it can be undone even if the application ends halfway.
      await registrar(copia, {
        id,
        quando,
        sha: ponto?.sha ?? null,
        escritos,
        removidos,
        instantaneo,
        emCurso,
      })
      await espelhar(copia, oficial, mudancas)
      await marcar(copia, id, { emCurso: undefined })
      return { ok: true, escritos, removidos }
    })
  } catch (erro) {
    return recusa('não consegui aplicar as alterações no site', erro)
  }
}

/**
 * Puts the official folder back to what it was just before a publication. Later ones stay listed as they were, and the
 * snapshot of what the folder held until now stays too: somebody may have changed files there since.
 */
export async function desfazerPublicacao(
  site: ProjectRecord,
  id: string,
): Promise<Resposta<'PUBLICAR_DESFAZER'>> {
  const { origem, realRoot: copia } = site
  if (!origem) return SEM_ORIGEM
  const oficial = origem.realRoot
  const listada = async () => (await listar(copia)).some(publicacao => publicacao.id === id)
  if (!(await listada())) return { ok: false, motivo: 'publicação desconhecida' }
  try {
    const restaurados = await desfazerInterrompido(site)
    // It never came to its end.
    if (!(await listada())) return { ok: true, restaurados }
    // Found by its id: the path in the log may be from another machine, or anybody's.
    const instantaneo = join(instantaneosDe(copia), id)
    const antes = await instantaneoDoOriginal(oficial, copia)
    return await comVolta(antes, oficial, copia, async emCurso => {
      const mudancas = await comparar(instantaneo, oficial)
      await marcar(copia, id, { emCurso })
      await espelhar(instantaneo, oficial, mudancas)
      await marcar(copia, id, { emCurso: undefined, desfeita: true })
      return { ok: true, restaurados: mudancas.arquivos }
    })
  } catch (erro) {
    return recusa('não consegui restaurar o site', erro)
  }
}
