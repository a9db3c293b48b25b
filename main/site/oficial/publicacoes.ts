// The log of a site's publications, newest first, in its essentials folder.
import { join } from 'node:path'
import { CarimboSchema } from '../../../shared/esquemas/base'
import type { Publicacao } from '../../../shared/registros/sites'
import { Arquivo, json } from '../../base/disco/disco'
import { essenciaisDaCopia } from '../projetos/pastas'

const MAX_PUBLICACOES = 50

/** A step that changes the official folder. Should the application end in the middle, the folder is half old, half new. */
export interface Passo {
  /** Id of the snapshot with the folder as it was before. */
  volta: string
}

/** A publication as the log has it: in one file with the step, so that both come to an end at the same moment. */
export type Registro = Publicacao & { emCurso?: Passo }

/** An id names a folder, so one that came from elsewhere must not get past here. */
const ehPublicacao = (lida: Partial<Registro> | null): lida is Registro =>
  [lida?.id, ...(lida?.emCurso ? [lida.emCurso.volta] : [])].every(id => CarimboSchema(id) !== undefined)

const arquivo = (realRoot: string) =>
  new Arquivo(
    join(essenciaisDaCopia(realRoot), 'publicacoes.json'),
    json(lido => (Array.isArray(lido) ? lido.filter(ehPublicacao) : []), { fim: '\n' }),
    // In an older log a step that has ended may still be under way, and would be undone.
    { copiaAnterior: false },
  )

export const listar = (realRoot: string): Promise<Registro[]> => arquivo(realRoot).ler()

export const registrar = (realRoot: string, nova: Registro) =>
  arquivo(realRoot).mudar(publicacoes => [nova, ...publicacoes].slice(0, MAX_PUBLICACOES))

export const marcar = (realRoot: string, id: string, marca: Pick<Registro, 'emCurso' | 'desfeita'>) =>
  arquivo(realRoot).mudar(publicacoes =>
    publicacoes.map(publicacao => (publicacao.id === id ? { ...publicacao, ...marca } : publicacao)),
  )

/**
 * Forgets a step that came to nothing. Of a publication nothing stays, and one that was being undone is as it
 * was.
 */
export async function esquecerPasso(realRoot: string, volta: string): Promise<void> {
  const destePasso = ({ emCurso }: Registro) => emCurso?.volta === volta
  if (!(await listar(realRoot)).some(destePasso)) return
  await arquivo(realRoot).mudar(publicacoes =>
    publicacoes
      .filter(({ id }) => id !== volta)
      .map(publicacao => (destePasso(publicacao) ? { ...publicacao, emCurso: undefined } : publicacao)),
  )
}
