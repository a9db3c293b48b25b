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

export const pl = (quantos: number, singular: string, plural: string) =>
  `${quantos} ${quantos === 1 ? singular : plural}`

export const onde = (seletor: string) => seletor || 'um elemento sem classe'

/** Elements of one kind share a name, which is said once. */
export function amostra(nomes: readonly string[]): string {
  const distintos = [...new Set(nomes.map(onde))]
  const vistos = distintos.slice(0, 3).join(', ')
  return distintos.length > 3 ? `${vistos} e mais ${distintos.length - 3}` : vistos
}

/** The first of those with the lowest value. */
export const pior = <T>(entre: readonly T[], valor: (um: T) => number): T =>
  entre.reduce((menor, outro) => (valor(outro) < valor(menor) ? outro : menor))
