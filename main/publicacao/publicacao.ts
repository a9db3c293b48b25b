// Publishing a site on this machine: the official folder becomes equal to the working copy, once a snapshot of it is
// taken that undoes the publication. Whatever fails on the way, the published site is left as it was.
import { mkdir, realpath, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Resposta } from '../../shared/contrato'
import type { Checkpoint } from '../../shared/registros/sites'
import { existe } from '../disco/caminhos'
import { type GitDeps, listCheckpoints, pontoEmComum } from '../git/git'
import { porInteira } from '../projetos/copia'
import { essenciaisDaCopia, PARCIAL } from '../projetos/pastas'
import type { ProjectRecord } from '../projetos/projeto'
import { redact } from '../security/redact'
import { comparar, espelhar, fotografar, temPendencia } from './espelho'
import { esquecer, listar, marcarDesfeita, registrar } from './historico'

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
  const publicado = publicacoes.find(({ sha, desfeita }) => sha && !desfeita)?.sha
  const ultimo = git && publicado ? await pontoEmComum(git, copia, publicado) : null
  const corte = pontos.findIndex(({ sha }) => ultimo?.startsWith(sha))
  return {
    ok: true,
    pendente,
    publicacoes,
    pontos: pontos.map((ponto, i) => ({ ...ponto, publicado: corte >= 0 && i >= corte })),
  }
}

interface Instantaneo {
  id: string
  pasta: string
}

/** Copies the official folder into a snapshot folder that nothing else has, whatever the clock says. */
async function instantaneoDoOriginal(oficial: string, copia: string): Promise<Instantaneo> {
  const instantaneos = instantaneosDe(copia)
  for (const pasta of [oficial, instantaneos]) await mkdir(pasta, { recursive: true })
  if ((await realpath(oficial)) !== oficial) throw new Error('a pasta oficial virou um atalho')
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
 * When the step fails, the official folder gets back what the snapshot holds, and nothing is left of the attempt. Should
 * that fail as well, the snapshot is the only whole copy: it stays, and so does the publication that undoing needs.
 */
async function comVolta<T>(
  { id, pasta }: Instantaneo,
  oficial: string,
  copia: string,
  passo: () => Promise<T>,
): Promise<T> {
  try {
    return await passo()
  } catch (erro) {
    await espelhar(pasta, oficial, await comparar(pasta, oficial), true)
    await esquecer(copia, id)
    await rm(pasta, { recursive: true, force: true })
    throw erro
  }
}

function recusa(motivo: string, erro: unknown) {
  console.error(`[publicacao] ${motivo}: ${redact(erro)}`)
  return { ok: false, motivo } as const
}

export async function publicar(
  { origem, realRoot: copia }: ProjectRecord,
  git: GitDeps | null,
): Promise<Resposta<'PUBLICAR_APLICAR'>> {
  if (!origem) return SEM_ORIGEM
  const oficial = origem.realRoot
  if (!(await temPendencia(copia, oficial))) return { ok: false, motivo: 'não há alteração para publicar' }
  let antes: Instantaneo
  try {
    antes = await instantaneoDoOriginal(oficial, copia)
  } catch (erro) {
    return recusa('não consegui guardar o estado atual do site', erro)
  }
  const { id, pasta: instantaneo } = antes
  try {
    return await comVolta(antes, oficial, copia, async () => {
      const mudancas = await comparar(copia, oficial)
      const [escritos, removidos] = [mudancas.escrever.length, mudancas.remover.length]
      const [ponto] = await pontosDe(copia, git, 1)
      const quando = new Date().toISOString()
      // Listed before anything changes, so that it can be undone even if the application ends halfway.
      await registrar(copia, { id, quando, sha: ponto?.sha ?? null, escritos, removidos, instantaneo })
      await espelhar(copia, oficial, mudancas)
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
  { origem, realRoot: copia }: ProjectRecord,
  id: string,
): Promise<Resposta<'PUBLICAR_DESFAZER'>> {
  if (!origem) return SEM_ORIGEM
  const oficial = origem.realRoot
  if (!(await listar(copia)).some(publicacao => publicacao.id === id))
    return { ok: false, motivo: 'publicação desconhecida' }
  try {
    // Found by its id: the path in the log may be from another machine, or anybody's.
    const instantaneo = join(instantaneosDe(copia), id)
    const antes = await instantaneoDoOriginal(oficial, copia)
    return await comVolta(antes, oficial, copia, async () => {
      const mudancas = await comparar(instantaneo, oficial)
      await espelhar(instantaneo, oficial, mudancas)
      await marcarDesfeita(copia, id)
      return { ok: true, restaurados: mudancas.arquivos }
    })
  } catch (erro) {
    return recusa('não consegui restaurar o site', erro)
  }
}
