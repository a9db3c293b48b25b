// A value that lives outside React, so that a screen draws again only when what it shows has changed: a key typed in the
// chat box draws the box, not the conversation.
import { useSyncExternalStore } from 'react'

export class Observavel<T> {
  #valor: T
  readonly #ouvintes = new Set<() => void>()

  constructor(inicial: T) {
    this.#valor = inicial
  }

  get valor(): T {
    return this.#valor
  }

  mudar(novo: T): void {
    if (Object.is(novo, this.#valor)) return
    this.#valor = novo
    for (const avisar of this.#ouvintes) avisar()
  }

  /** Whether somebody follows it, such as a screen that shows it. */
  get ouvido(): boolean {
    return this.#ouvintes.size > 0
  }

  /** Answers the function that ends it. */
  readonly ouvir = (ouvinte: () => void): (() => void) => {
    this.#ouvintes.add(ouvinte)
    return () => {
      this.#ouvintes.delete(ouvinte)
    }
  }
}

export function useObservavel<T>(observavel: Observavel<T>): T {
  return useSyncExternalStore(observavel.ouvir, () => observavel.valor)
}

/** One value for each site, there again when the person comes back to it. */
export function porSite<T>(inicial: T): (projectId: string) => Observavel<T> {
  const todos = new Map<string, Observavel<T>>()
  return projectId => {
    const deste = todos.get(projectId) ?? new Observavel(inicial)
    todos.set(projectId, deste)
    return deste
  }
}
