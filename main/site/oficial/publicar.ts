// Publishing a site on this machine: the official folder becomes equal to the working copy, once a snapshot of it is
// taken that undoes the publication.
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { Resposta } from '../../../shared/contrato'
import type { Checkpoint } from '../../../shared/registros/sites'
import { comBarras } from '../../base/disco/caminhos'
import {
  ALCANCE,
  CHEGADA,
  type GitDeps,
  listCheckpoints,
  marcarChegada,
  pontoEmComum,
} from '../../base/git/checkpoints'
import { toDisplayPath } from '../projetos/pastas'
import type { ProjectRecord } from '../projetos/projeto'
import { comparar, espelhar, temPendencia } from './espelho'
import {
  comVolta,
  desfazerInterrompido,
  type Instantaneo,
  instantaneoDoOriginal,
  instantaneosDe,
  recusa,
  sozinho,
} from './passo'
import { listar, marcar, registrar } from './publicacoes'

const SEM_ORIGEM = { ok: false, motivo: 'projeto sem origem' } as const

const pontosDe = async (realRoot: string, git: GitDeps | null, limite: number): Promise<Checkpoint[]> =>
  git ? listCheckpoints(git, realRoot, limite) : []

export async function estadoDaPublicacao(
  { origem, realRoot }: ProjectRecord,
  git: GitDeps | null,
): Promise<Resposta<'PUBLICAR_ESTADO'>> {
  if (!origem) return SEM_ORIGEM
  const [pendente, publicacoes, pontos] = await Promise.all([
    temPendencia(realRoot, origem.realRoot),
    listar(realRoot),
    pontosDe(realRoot, git, ALCANCE),
  ])
  const publicado = publicacoes.find(({ sha, desfeita }) => sha && !desfeita)?.sha ?? CHEGADA
  let ultimo = git && (await pontoEmComum(git, realRoot, publicado))
  // The site came in when there was no git, or with an earlier Mivo, and nothing has changed since.
  if (git && !ultimo && !pendente && (await marcarChegada(git, realRoot)))
    ultimo = await pontoEmComum(git, realRoot, CHEGADA)
  const corte = pontos.findIndex(({ sha }) => ultimo?.startsWith(sha))
  return {
    ok: true,
    pendente,
    pasta: toDisplayPath(origem.realRoot, homedir()),
    publicacoes,
    pontos: pontos.map((ponto, i) => ({ ...ponto, publicado: corte >= 0 && i >= corte })),
  }
}

const SEM_INSTANTANEO = 'não consegui guardar o estado atual do site'

export async function publicar(
  { origem, realRoot }: ProjectRecord,
  git: GitDeps | null,
): Promise<Resposta<'PUBLICAR_APLICAR'>> {
  if (!origem) return SEM_ORIGEM
  const oficial = origem.realRoot
  return sozinho(oficial, () => aplicar(realRoot, oficial, git)).catch(erro => recusa(SEM_INSTANTANEO, erro))
}

async function aplicar(
  realRoot: string,
  oficial: string,
  git: GitDeps | null,
): Promise<Resposta<'PUBLICAR_APLICAR'>> {
  let antes: Instantaneo
  try {
    await desfazerInterrompido(oficial, realRoot)
    // What can't be read can't be called equal.
    const igual = await comparar(realRoot, oficial).then(
      ({ escrever, remover }) => !escrever.length && !remover.length,
      () => false,
    )
    if (igual) return { ok: false, motivo: 'não há alteração para publicar' }
    antes = await instantaneoDoOriginal(oficial, realRoot)
  } catch (erro) {
    return recusa(SEM_INSTANTANEO, erro)
  }
  const { id, pasta: instantaneo } = antes
  try {
    return await comVolta(antes, oficial, realRoot, async emCurso => {
      const mudancas = await comparar(realRoot, oficial)
      const [escritos, removidos] = [mudancas.escrever.length, mudancas.remover.length]
      const [ponto] = await pontosDe(realRoot, git, 1)
      const quando = new Date().toISOString()
      // Listed before anything changes, so that it can be undone even if the application ends halfway.
      await registrar(realRoot, {
        id,
        quando,
        sha: ponto?.sha ?? null,
        escritos,
        removidos,
        instantaneo: comBarras(instantaneo),
        emCurso,
      })
      await espelhar(realRoot, oficial, mudancas)
      await marcar(realRoot, id, { emCurso: undefined })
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
  { origem, realRoot }: ProjectRecord,
  id: string,
): Promise<Resposta<'PUBLICAR_DESFAZER'>> {
  if (!origem) return SEM_ORIGEM
  const oficial = origem.realRoot
  const listada = async () => (await listar(realRoot)).some(publicacao => publicacao.id === id)
  const restaurar = async () => {
    const restaurados = await desfazerInterrompido(oficial, realRoot)
    // This publication was itself cut off, and has just been undone.
    if (!(await listada())) return restaurados
    // Found by its id: the path in the log may be from another machine, or anybody's.
    const instantaneo = join(instantaneosDe(realRoot), id)
    const antes = await instantaneoDoOriginal(oficial, realRoot)
    return comVolta(antes, oficial, realRoot, async emCurso => {
      const mudancas = await comparar(instantaneo, oficial)
      await marcar(realRoot, id, { emCurso })
      await espelhar(instantaneo, oficial, mudancas)
      await marcar(realRoot, id, { emCurso: undefined, desfeita: true })
      return mudancas.arquivos
    })
  }
  if (!(await listada())) return { ok: false, motivo: 'publicação desconhecida' }
  try {
    return { ok: true, restaurados: await sozinho(oficial, restaurar) }
  } catch (erro) {
    return recusa('não consegui restaurar o site', erro)
  }
}
