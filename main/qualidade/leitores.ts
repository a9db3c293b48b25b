// Readers of what a reviewed page sends back. The page is a stranger: each takes one raw value and gives a clean one,
// or nothing when it can't be used. Texts end up in a request to the agent, so nothing that could pass for markup stays.

export type Leitor<T> = (valor: unknown) => T | undefined

export const numeroExato =
  (teto: number): Leitor<number> =>
  valor =>
    typeof valor === 'number' && Number.isFinite(valor) && valor >= 0
      ? Math.min(Math.round(valor * 100) / 100, teto)
      : undefined

export const inteiroExato =
  (teto: number): Leitor<number> =>
  valor => {
    const lido = numeroExato(teto)(valor)
    return lido === undefined ? undefined : Math.trunc(lido)
  }

/** The width of a window that exists, or of one that a rule is about. */
export const medida: Leitor<number> = valor => numeroExato(10_000)(valor) || undefined

export const booleanoExato: Leitor<boolean> = valor => (typeof valor === 'boolean' ? valor : undefined)

export const limpar =
  (tamanho = 100): Leitor<string> =>
  valor =>
    typeof valor === 'string'
      ? valor
          .replace(/[\u0000-\u001f\u007f-\u009f]+/g, ' ')
          .replace(/[`#*~<>[\]]/g, '')
          .replace(/\s+/g, ' ')
          .trim()
          .slice(0, tamanho)
          // The cut may have gone through a character of two units.
          .replace(/[\ud800-\udbff]$/, '')
      : ''

export const cor: Leitor<string> = valor =>
  typeof valor === 'string' && /^#[\da-f]{6}$/i.test(valor) ? valor.toLowerCase() : undefined

/** Of the first ones, those that can be used. */
export const lista =
  <T>(teto: number, leitor: Leitor<T>): Leitor<T[]> =>
  valor =>
    Array.isArray(valor)
      ? valor
          .slice(0, teto)
          .map(entrada => leitor(entrada))
          .filter(lida => lida !== undefined)
      : undefined

/** Without empty ones and repetitions. */
export const distintos =
  (teto: number, leitor: Leitor<string>): Leitor<string[]> =>
  valor => {
    const lidos = lista(teto, leitor)(valor)
    return lidos && [...new Set(lidos.filter(Boolean))]
  }

/** Each field by its reader; the record is refused when one of them refuses. */
export const registro =
  <T extends object>(campos: { [K in keyof T]: Leitor<T[K]> }): Leitor<T> =>
  valor => {
    if (typeof valor !== 'object' || valor === null || Array.isArray(valor)) return undefined
    const lido: Record<string, unknown> = {}
    for (const [nome, leitor] of Object.entries<Leitor<unknown>>(campos)) {
      lido[nome] = leitor((valor as Record<string, unknown>)[nome])
      if (lido[nome] === undefined) return undefined
    }
    return lido as T
  }

/** For what the review can do without. */
export const ou =
  <T>(padrao: T, leitor: Leitor<T>): Leitor<T> =>
  valor =>
    leitor(valor) ?? padrao
