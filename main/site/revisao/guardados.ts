import { aoMenos, logico, opcional, texto, uteis } from '../../../shared/leitores'
import type { ComentarioDeRevisao } from '../../../shared/registros/preview'
import { Arquivo, json } from '../../base/disco/disco'
import { Lembrado } from '../../base/disco/lembrado'

type Comentarios = readonly ComentarioDeRevisao[]

const lerComentarios = uteis(
  aoMenos<ComentarioDeRevisao>({ id: texto, seletor: texto, texto, em: texto, tratado: opcional(logico) }),
)

function limpar(lido: unknown): Comentarios {
  const comentarios = lerComentarios(lido ?? [])
  // A damaged file may still hold what a client said: this error has it put aside before a new one is written.
  if (!comentarios) throw new Error('devia ser uma lista')
  return comentarios
}

const deCadaArquivo = new Map<string, Lembrado<Comentarios>>()

/**
 * What clients have said of a site over all its links, oldest first. It's in memory as well, so that a comment isn't lost
 * when it can't be stored.
 */
export function comentariosEm(arquivo: string): Lembrado<Comentarios> {
  const guardados =
    deCadaArquivo.get(arquivo) ?? new Lembrado([], new Arquivo(arquivo, json(limpar, { fim: '\n' })))
  deCadaArquivo.set(arquivo, guardados)
  return guardados
}
