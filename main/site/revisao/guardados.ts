import { join } from 'node:path'
import { aoMenos, logico, opcional, ou, texto, uteis } from '../../../shared/leitores'
import type { ComentarioDeRevisao } from '../../../shared/registros/preview'
import { Arquivo, json } from '../../base/disco/disco'
import { Lembrado } from '../../base/disco/lembrado'
import { essenciaisDaCopia } from '../projetos/pastas'
import type { ProjectRecord } from '../projetos/projeto'

type Comentarios = readonly ComentarioDeRevisao[]
export type ComentariosDoSite = Lembrado<Comentarios>

const lerComentarios = uteis(
  aoMenos<ComentarioDeRevisao>({ id: texto, seletor: texto, texto, em: texto, tratado: opcional(logico) }),
)

const FORMATO = json<Comentarios>(ou([], lerComentarios), { fim: '\n' })

const deCadaSite = new Map<string, ComentariosDoSite>()

/**
 * What clients have said of a site over all its links, oldest first. It's in memory as well, so that a comment isn't lost
 * when it can't be stored.
 */
export function comentariosDe({ id, realRoot }: Pick<ProjectRecord, 'id' | 'realRoot'>): ComentariosDoSite {
  const arquivo = join(essenciaisDaCopia(realRoot), 'comentarios.json')
  // A new site may lie where another one was.
  const site = `${id} ${arquivo}`
  const comentarios =
    deCadaSite.get(site) ?? new Lembrado([], new Arquivo(arquivo, FORMATO, { copiaAnterior: true }))
  deCadaSite.set(site, comentarios)
  return comentarios
}
