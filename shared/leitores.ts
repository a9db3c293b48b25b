// Readers of what comes from elsewhere: the page's requests, stored files, answers of services, measured
// pages. Each takes one value, which may be anything, and gives a clean one, or nothing when it refuses:
//
//   const lerModelo = aoMenos({ nome: texto, curtidas: ou(0, inteiroAparado(1e9)), tags: ou([], uteis(texto, 20)) })
//
// The first half refuses whatever doesn't fit, and whole records and lists with it: the payload schemas are
// made of these. The second half makes the best of what others have written.
//
// A validation library would do the first half, but every start of the application pays for it: with these
// schemas it takes 1 ms more, with the same on zod/mini 8 and on zod 12. The rules here are also narrower:
// lengths in UTF-16 units, plain records only, and an end at the first fault, so that a huge payload can't
// keep the main process busy.
import { cortar } from './letras'

export type Leitor<T> = (valor: unknown) => T | undefined

/** What a reader gives when it doesn't refuse. */
export type Valor<L> = L extends Leitor<infer T> ? Exclude<T, undefined> : never

/** A reader that gives the value as it came, when it passes. */
const quando =
  <T>(passa: (valor: unknown) => boolean): Leitor<T> =>
  valor =>
    passa(valor) ? (valor as T) : undefined

export const logico = quando<boolean>(v => typeof v === 'boolean')

/** One of a closed list of texts. */
export const um = <const T extends string>(...valores: readonly T[]) =>
  quando<T>(v => (valores as readonly unknown[]).includes(v))

/** Any text. */
export const texto = quando<string>(v => typeof v === 'string')

/** A text with a length from `min` to `max`. */
export const textoDe = (min: number, max: number, vale: (texto: string) => boolean = () => true) =>
  quando<string>(v => typeof v === 'string' && v.length >= min && v.length <= max && vale(v))

/** A text that a pattern describes from its first to its last character. */
export const padrao = (forma: RegExp) => quando<string>(v => typeof v === 'string' && forma.test(v))

export const numero = (min = -Number.MAX_VALUE, max = Number.MAX_VALUE) =>
  quando<number>(v => typeof v === 'number' && v >= min && v <= max)

export const inteiro = (min: number, max: number) =>
  quando<number>(v => Number.isSafeInteger(v) && (v as number) >= min && (v as number) <= max)

export const ouNulo =
  <T>(leitor: Leitor<T>): Leitor<T | null> =>
  valor =>
    valor === null ? null : leitor(valor)

/** The first reader that accepts the value reads it. */
export const umDestes =
  <L extends Leitor<unknown>[]>(...leitores: L): Leitor<Valor<L[number]>> =>
  valor => {
    for (const leitor of leitores) {
      const lido = leitor(valor)
      if (lido !== undefined) return lido as Valor<L[number]>
    }
    return undefined
  }

/** A list of `min` to `max` entries, each of which passes. */
export const lista =
  <T>(leitor: Leitor<T>, min: number, max: number): Leitor<T[]> =>
  valor => {
    if (!Array.isArray(valor) || valor.length < min || valor.length > max) return undefined
    const lidos: T[] = []
    for (let i = 0; i < valor.length; i++) {
      const lido = leitor(valor[i])
      if (lido === undefined) return undefined
      lidos.push(lido)
    }
    return lidos
  }

/** Any record, of what `{}` or JSON makes: a date, a map or a list of bytes would otherwise pass for an empty one. */
export const mapa = quando<Record<string, unknown>>(valor => {
  if (typeof valor !== 'object' || valor === null) return false
  const prototipo = Object.getPrototypeOf(valor)
  return prototipo === Object.prototype || prototipo === null
})

/** A record whose keys the sender chooses, within a pattern. */
export const mapaDe =
  <T>(chave: RegExp, leitor: Leitor<T>): Leitor<Record<string, T>> =>
  valor => {
    const cru = mapa(valor)
    if (!cru) return undefined
    const lidos: Record<string, T> = {}
    for (const nome in cru) {
      const lido = chave.test(nome) ? leitor(cru[nome]) : undefined
      if (lido === undefined) return undefined
      lidos[nome] = lido
    }
    return lidos
  }

/** A field that a record may lack. */
export const opcional = <T>(leitor: Leitor<T>): Opcional<T> =>
  Object.assign((valor: unknown) => leitor(valor), { opcional: true as const })
export interface Opcional<T> extends Leitor<T> {
  readonly opcional: true
}

type Opcionais<C> = { [K in keyof C]: C[K] extends Opcional<unknown> ? K : never }[keyof C]
type Objeto<C> = { [K in Exclude<keyof C, Opcionais<C>>]: Valor<C[K]> } & {
  [K in Opcionais<C>]?: Valor<C[K]>
}
type Plano<T> = { [K in keyof T]: T[K] }

/** A record with these fields and no other. */
export function objeto<C extends Record<string, Leitor<unknown>>>(campos: C): Leitor<Plano<Objeto<C>>> {
  const ler = aoMenos<Record<string, unknown>>(campos)
  return valor => {
    for (const nome in mapa(valor) ?? {}) if (!Object.hasOwn(campos, nome)) return undefined
    return ler(valor) as Plano<Objeto<C>> | undefined
  }
}

// The second half: readers that make the best of a value.

/** For what can be missing: `senao` stands in for what `leitor` refuses. */
export const ou =
  <T>(senao: T, leitor: Leitor<T>) =>
  (valor: unknown): T =>
    leitor(valor) ?? senao

/** A count or a size, to the hundredth; what is beyond the cap counts as the cap. */
export const numeroAparado =
  (teto: number): Leitor<number> =>
  valor => {
    const lido = numero(0)(valor)
    return lido === undefined ? undefined : Math.min(Math.round(lido * 100) / 100, teto)
  }

export const inteiroAparado =
  (teto: number): Leitor<number> =>
  valor => {
    const lido = numeroAparado(teto)(valor)
    return lido === undefined ? undefined : Math.trunc(lido)
  }

/** How many of something; 0 for what is no number. */
export const lerContagem = ou(0, inteiroAparado(Number.MAX_SAFE_INTEGER))

/** A text on one line, without control characters; empty for what is no text. */
export const emUmaLinha = (valor: unknown, maximo: number): string =>
  cortar((texto(valor) ?? '').replace(/[\s\u0000-\u001f\u007f-\u009f]+/g, ' ').trim(), maximo)

/** A short text on one line for a request to the agent, without anything that could pass for markup there. */
export const textoLimpo =
  (maximo = 100) =>
  (valor: unknown): string =>
    emUmaLinha(texto(valor)?.replace(/[`#*~<>[\]]/g, ''), maximo)

export const cor: Leitor<string> = valor => padrao(/^#[\da-f]{6}$/i)(valor)?.toLowerCase()

/** Of a list's first entries, those that can be used. */
export const uteis =
  <T>(leitor: Leitor<T>, teto = Number.POSITIVE_INFINITY): Leitor<T[]> =>
  valor =>
    Array.isArray(valor)
      ? valor
          .slice(0, teto)
          .map(entrada => leitor(entrada))
          .filter(lida => lida !== undefined)
      : undefined

/** A list of texts without empty ones and repetitions. */
export const distintos =
  (leitor: Leitor<string>, teto?: number): Leitor<string[]> =>
  valor => {
    const lidos = uteis(leitor, teto)(valor)
    return lidos && [...new Set(lidos.filter(Boolean))]
  }

/** A record of which only these fields are kept. It is refused when one of them is refused. */
export function aoMenos<T extends object>(campos: { [K in keyof T]: Leitor<T[K]> }): Leitor<T> {
  const entradas = Object.entries<Leitor<unknown>>(campos)
  return valor => {
    const cru = mapa(valor)
    if (!cru) return undefined
    const lido: Record<string, unknown> = {}
    for (const [nome, leitor] of entradas) {
      if (cru[nome] === undefined && 'opcional' in leitor) continue
      lido[nome] = leitor(cru[nome])
      if (lido[nome] === undefined) return undefined
    }
    return lido as T
  }
}
