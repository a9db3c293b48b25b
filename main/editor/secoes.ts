// The sections of a page file, as the visual editor numbers them, and what can be done with a whole one.
import { secoesDe } from '../../shared/secoes'
import { recusa } from './arquivo'
import { lerPagina } from './leitura'
import type { Edicao } from './trocas'

export interface SecaoDoArquivo {
  inicio: number
  fim: number
  tag: string
  rotulo: string
}

export const acharSecoes = (html: string): SecaoDoArquivo[] =>
  secoesDe(lerPagina(html)).map(({ inicio, fim, localName: tag }) => ({ inicio, fim, tag, rotulo: tag }))

export const moverSecao = (_html: string, _de: number, _para: number): Edicao => recusa('ainda não')
export const duplicarSecao = (_html: string, _indice: number): Edicao => recusa('ainda não')
export const removerSecao = (_html: string, _indice: number): Edicao => recusa('ainda não')
/** Null puts it at the end of the page's `main`. */
export const inserirSecao = (_html: string, _markup: string, _depoisDe: number | null): Edicao =>
  recusa('ainda não')
export const trocarTexto = (_html: string, _antigo: string, _novo: string): Edicao => recusa('ainda não')
