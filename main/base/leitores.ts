// Readers of what others have written: a measured page, a registry's answer, a file that isn't ours alone. Each takes one
// raw value, which may be anything, and gives a clean one, or nothing when it can't be used:
//
//   const lerObjeto = registro({ nome: texto, curtidas: ou(0, inteiro(1e9)), etiquetas: ou([], lista(texto, 20)) })
import type { Esquema } from '../../shared/esquemas/tipos'
import { cortar } from '../../shared/letras'

export type Leitor<T> = (valor: unknown) => T | undefined

/** For what can be missing: `senao` stands in for what `leitor` refuses. */
export const ou =
  <T>(senao: T, leitor: Leitor<T>) =>
  (valor: unknown): T =>
    leitor(valor) ?? senao

export const logico: Leitor<boolean> = valor => (typeof valor === 'boolean' ? valor : undefined)

/** A count or a size, to the hundredth; what is beyond the cap counts as the cap. */
export const numero =
  (teto: number): Leitor<number> =>
  valor =>
    typeof valor === 'number' && Number.isFinite(valor) && valor >= 0
      ? Math.min(Math.round(valor * 100) / 100, teto)
      : undefined

export const inteiro =
  (teto: number): Leitor<number> =>
  valor => {
    const lido = numero(teto)(valor)
    return lido === undefined ? undefined : Math.trunc(lido)
  }

/** How many of something; 0 for what is no number. */
export const lerContagem = ou(0, inteiro(Number.MAX_SAFE_INTEGER))

/** A text as it is. */
export const texto: Leitor<string> = valor => (typeof valor === 'string' ? valor : undefined)

/** Without control characters. What is no text is an empty one. */
export const emUmaLinha = (valor: unknown, maximo: number): string =>
  cortar((texto(valor) ?? '').replace(/[\s\u0000-\u001f\u007f-\u009f]+/g, ' ').trim(), maximo)

/** A short text on one line for a request to the agent, without anything that could pass for markup there. */
export const textoLimpo =
  (maximo = 100) =>
  (valor: unknown): string =>
    emUmaLinha(texto(valor)?.replace(/[`#*~<>[\]]/g, ''), maximo)

/** A text that a pattern describes from its first to its last character. */
export const padrao =
  (forma: RegExp): Leitor<string> =>
  valor =>
    typeof valor === 'string' && forma.test(valor) ? valor : undefined

export const cor: Leitor<string> = valor => padrao(/^#[\da-f]{6}$/i)(valor)?.toLowerCase()

/** What passes a schema, such as one that requests have to pass as well. */
export const conforme =
  <T>(esquema: Esquema<T>): Leitor<T> =>
  valor => {
    const lido = esquema.safeParse(valor)
    return lido.success ? lido.data : undefined
  }

/** Of the first ones, those that can be used. */
export const lista =
  <T>(leitor: Leitor<T>, teto = Number.POSITIVE_INFINITY): Leitor<T[]> =>
  valor =>
    Array.isArray(valor)
      ? valor
          .slice(0, teto)
          .map(entrada => leitor(entrada))
          .filter(lida => lida !== undefined)
      : undefined

/** Without empty ones and repetitions. */
export const distintos =
  (leitor: Leitor<string>, teto?: number): Leitor<string[]> =>
  valor => {
    const lidos = lista(leitor, teto)(valor)
    return lidos && [...new Set(lidos.filter(Boolean))]
  }

/** A record whose keys its author chose. */
export const mapa: Leitor<Record<string, unknown>> = valor =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor)
    ? (valor as Record<string, unknown>)
    : undefined

/** Each field by its reader; the record is refused when one of them refuses. */
export const registro =
  <T extends object>(campos: { [K in keyof T]: Leitor<T[K]> }): Leitor<T> =>
  valor => {
    const cru = mapa(valor)
    if (!cru) return undefined
    const lido: Record<string, unknown> = {}
    for (const [nome, leitor] of Object.entries<Leitor<unknown>>(campos)) {
      lido[nome] = leitor(cru[nome])
      if (lido[nome] === undefined) return undefined
    }
    return lido as T
  }
