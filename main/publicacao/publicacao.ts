// Publishing a site on this machine: the official folder becomes equal to the working copy, once a snapshot of it is
// taken that undoes the publication.
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { Resposta } from '../../shared/contrato'
import type { Checkpoint } from '../../shared/registros/sites'
import { CHEGADA, type GitDeps, listCheckpoints, marcarChegada, pontoEmComum } from '../git/git'
import { toDisplayPath } from '../projetos/pastas'
import type { ProjectRecord } from '../projetos/projeto'
import { comparar, espelhar, temPendencia } from './espelho'
import { listar, marcar, registrar } from './historico'
import {
  comVolta,
  desfazerInterrompido,
  type Instantaneo,
  instantaneoDoOriginal,
  instantaneosDe,
  recusa,
  sozinho,
} from './passo'

const SEM_ORIGEM = { ok: false, motivo: 'projeto sem origem' } as const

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
  let ultimo = git && (await pontoEmComum(git, copia, publicado))
  // The site came in when there was no git, or with an earlier Mivo, and nothing has changed since.
  if (git && !ultimo && !pendente && (await marcarChegada(git, copia)))
    ultimo = await pontoEmComum(git, copia, CHEGADA)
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
  { origem, realRoot: copia }: ProjectRecord,
  git: GitDeps | null,
): Promise<Resposta<'PUBLICAR_APLICAR'>> {
  if (!origem) return SEM_ORIGEM
  const oficial = origem.realRoot
  return sozinho(oficial, () => aplicar(copia, oficial, git)).catch(erro => recusa(SEM_INSTANTANEO, erro))
}

async function aplicar(
  copia: string,
  oficial: string,
  git: GitDeps | null,
): Promise<Resposta<'PUBLICAR_APLICAR'>> {
  let antes: Instantaneo
  try {
    await desfazerInterrompido(oficial, copia)
    if (!(await temPendencia(copia, oficial))) return { ok: false, motivo: 'não há alteração para publicar' }
    antes = await instantaneoDoOriginal(oficial, copia)
  } catch (erro) {
    return recusa(SEM_INSTANTANEO, erro)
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
  { origem, realRoot: copia }: ProjectRecord,
  id: string,
): Promise<Resposta<'PUBLICAR_DESFAZER'>> {
  if (!origem) return SEM_ORIGEM
  const oficial = origem.realRoot
  const listada = async () => (await listar(copia)).some(publicacao => publicacao.id === id)
  const restaurar = async () => {
    const restaurados = await desfazerInterrompido(oficial, copia)
    // It never came to its end.
    if (!(await listada())) return restaurados
    // Found by its id: the path in the log may be from another machine, or anybody's.
    const instantaneo = join(instantaneosDe(copia), id)
    const antes = await instantaneoDoOriginal(oficial, copia)
    return comVolta(antes, oficial, copia, async emCurso => {
      const mudancas = await comparar(instantaneo, oficial)
      await marcar(copia, id, { emCurso })
      await espelhar(instantaneo, oficial, mudancas)
      await marcar(copia, id, { emCurso: undefined, desfeita: true })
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
