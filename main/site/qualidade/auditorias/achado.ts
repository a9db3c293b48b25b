// What an audit says: one sentence on what was measured and one on how to mend it. The agent acts on both, and the
// person may read them, so numbers stay and jargon goes.

export interface AchadoDaRevisao {
  readonly id: string
  readonly gravidade: 'erro' | 'aviso'
  readonly texto: string
  readonly comoCorrigir: string
}

export const achado = (
  id: string,
  gravidade: AchadoDaRevisao['gravidade'],
  texto: string,
  comoCorrigir: string,
): AchadoDaRevisao => ({ id, gravidade, texto, comoCorrigir })

export const onde = (seletor: string) => seletor || 'um elemento sem classe'

/** Up to three names. Elements of one kind share a name, which is said once. */
export function amostra(nomes: readonly string[]): string {
  const distintos = [...new Set(nomes.map(onde))]
  const vistos = distintos.slice(0, 3).join(', ')
  return distintos.length > 3 ? `${vistos} e mais ${distintos.length - 3}` : vistos
}

/** The records in groups of the same name: what is wrong with them is mended in one place. */
export const porNome = <T extends { seletor: string }>(todos: readonly T[]) =>
  [...new Set(todos.map(({ seletor }) => seletor))].map(
    nome => todos.filter(({ seletor }) => seletor === nome) as [T, ...T[]],
  )
