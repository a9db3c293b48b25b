// What the disk does that the person has to know of. Whoever has a window tells them.
import type { RecadoDoDisco } from '../../../shared/registros/aplicacao'
import { codigo } from './insistir'

type Ouvinte = (recado: RecadoDoDisco) => void

let ouvinte: Ouvinte | null = null
/** Stores are read before there is a window. */
const ilegiveis: RecadoDoDisco[] = []

export function contarIlegivel(guardado: string, copia: boolean): void {
  const recado = { tipo: 'ilegivel', guardado, copia } as const
  if (ouvinte) ouvinte(recado)
  else ilegiveis.push(recado)
}

export const semEspaco = (erro: unknown): boolean => ['ENOSPC', 'EDQUOT'].includes(codigo(erro))

/** To be called with whatever has gone wrong: failures have many messages, and none of them knows why. */
export function contarSeCheio(erro: unknown): void {
  if (semEspaco(erro)) ouvinte?.({ tipo: 'cheio' })
}

export function ouvirDisco(novo: Ouvinte | null): void {
  ouvinte = novo
  if (novo) for (const recado of ilegiveis.splice(0)) novo(recado)
}
