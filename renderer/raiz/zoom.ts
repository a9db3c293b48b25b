/*
 * Works out the next zoom from a key and the present one, in steps held between two shared limits.
 */
import { ZOOM_MAX, ZOOM_MIN, ZOOM_PADRAO } from '../../shared/ajustes'

export type TeclaDeZoom = '=' | '+' | '-' | '0'

const PASSO = 10

/** Percent, before and after. */
export function proximoZoom(tecla: TeclaDeZoom, atual: number): number {
  if (tecla === '0') return ZOOM_PADRAO
  const pedido = tecla === '-' ? atual - PASSO : atual + PASSO
  return Math.min(Math.max(pedido, ZOOM_MIN), ZOOM_MAX)
}
