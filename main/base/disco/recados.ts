// What the disk does that a person has to know of. Whoever has a window tells them; until there is one, it waits.

export type Recado =
  | { tipo: 'cheio' }
  /** A file made no sense. It now lies at `guardado`; `copia` tells whether there was one of before its latest write. */
  | { tipo: 'ilegivel'; guardado: string; copia: boolean }

type Ouvinte = (recado: Recado) => void

let ouvinte: Ouvinte | null = null
const aDizer: Recado[] = []

export function contar(recado: Recado): void {
  if (ouvinte) ouvinte(recado)
  else aDizer.push(recado)
}

export function ouvirDisco(novo: Ouvinte | null): void {
  ouvinte = novo
  if (novo) for (const recado of aDizer.splice(0)) novo(recado)
}
