// Numbers as CSS writes them, with their unit, and as people type them.

interface Medido {
  numero: number
  unidade: string
}

const NUMERO = /^-?(?:\d*\.)?\d+/

/** The number with which a value begins. Null for one that has none, such as "auto". */
export function lerMedida(valor: string): Medido | null {
  const numero = NUMERO.exec(valor.trim())?.[0]
  if (!numero) return null
  const [unidade = ''] = /^(?:%|[a-z]+)/i.exec(valor.trim().slice(numero.length)) ?? []
  return { numero: Number(numero), unidade }
}

export const comVirgula = (numero: number) => String(numero).replace('.', ',')

/** A number as people type it. Null for anything else. */
export function lerDigitado(texto: string): number | null {
  const numero = texto.trim().replace(',', '.')
  return /^-?(?:\d+\.?\d*|\.\d+)$/.test(numero) ? Number(numero) : null
}
