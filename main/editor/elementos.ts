// The elements of a section as a flat list, without the groups that add nothing of their own.
import type { ElementoEditavel } from '../../shared/registros/editor'
import { recusa } from './arquivo'
import type { Edicao } from './trocas'

export const listarElementos = (_html: string, _secao: number): ElementoEditavel[] => []
export const moverElemento = (_html: string, _secao: number, _de: number, _para: number): Edicao =>
  recusa('ainda não')
export const removerElemento = (_html: string, _secao: number, _indice: number): Edicao => recusa('ainda não')
/** Null puts it after the last one. */
export const inserirElemento = (
  _html: string,
  _secao: number,
  _markup: string,
  _depoisDe: number | null,
): Edicao => recusa('ainda não')
export const editarTextoDoElemento = (
  _html: string,
  _secao: number,
  _indice: number,
  _novo: string,
): Edicao => recusa('ainda não')
export const editarAtributo = (
  _html: string,
  _secao: number,
  _indice: number,
  _nome: string,
  _valor: string,
): Edicao => recusa('ainda não')
