// The kinds of value that payloads are made of. They are judged here and not by a validation library because every
// start of the application pays for it: with these schemas it takes 1 ms more, with the same on zod/mini 8 and on
// zod 12. The rules are also narrower: lengths in UTF-16 units, plain records only, and an end at the first fault,
// so that a huge payload can't keep the main process busy.

const RECUSADO = Symbol('recusado')
type Lido<T> = T | typeof RECUSADO

export class Esquema<T> {
  /** `ler` gives back a value to keep, copied as far as it is a list or a record, or `RECUSADO`. */
  constructor(readonly ler: (valor: unknown) => Lido<T>) {}

  /** Never throws: a value that can't even be read is refused like any other. */
  safeParse(valor: unknown): { success: true; data: T } | { success: false } {
    try {
      const data = this.ler(valor)
      return data === RECUSADO ? { success: false } : { success: true, data }
    } catch {
      return { success: false }
    }
  }
}

export type Valor<E> = E extends Esquema<infer T> ? T : never

/** A value that is kept as it came when it passes. */
const simples = <T>(vale: (valor: unknown) => boolean) =>
  new Esquema<T>(valor => (vale(valor) ? (valor as T) : RECUSADO))

export const logico = simples<boolean>(v => typeof v === 'boolean')

/** One of a closed list of texts. */
export const um = <const T extends string>(...valores: readonly T[]) =>
  simples<T>(v => (valores as readonly unknown[]).includes(v))

export const texto = (min: number, max: number, vale: (texto: string) => boolean = () => true) =>
  simples<string>(v => typeof v === 'string' && v.length >= min && v.length <= max && vale(v))

/** A text that a pattern describes from its first to its last character. */
export const padrao = (forma: RegExp) => simples<string>(v => typeof v === 'string' && forma.test(v))

export const numero = (min = -Number.MAX_VALUE, max = Number.MAX_VALUE) =>
  simples<number>(v => typeof v === 'number' && v >= min && v <= max)

export const inteiro = (min: number, max: number) =>
  simples<number>(v => Number.isSafeInteger(v) && (v as number) >= min && (v as number) <= max)

export const ouNulo = <T>({ ler }: Esquema<T>) => new Esquema<T | null>(v => (v === null ? null : ler(v)))

/** The first schema that accepts the value reads it. */
export const umDestes = <E extends Esquema<unknown>[]>(...opcoes: E) =>
  new Esquema<Valor<E[number]>>(valor => {
    for (const { ler } of opcoes) {
      const lido = ler(valor)
      if (lido !== RECUSADO) return lido as Valor<E[number]>
    }
    return RECUSADO
  })

export const lista = <T>({ ler }: Esquema<T>, min: number, max: number) =>
  new Esquema<T[]>(valor => {
    if (!Array.isArray(valor) || valor.length < min || valor.length > max) return RECUSADO
    const lidos: T[] = []
    for (let i = 0; i < valor.length; i++) {
      const lido = ler(valor[i])
      if (lido === RECUSADO) return RECUSADO
      lidos.push(lido)
    }
    return lidos
  })

/** Only what `{}` or JSON makes: a date, a map or a list of bytes would otherwise pass for an empty record. */
function ehRegistro(valor: unknown): valor is Record<string, unknown> {
  if (typeof valor !== 'object' || valor === null) return false
  const prototipo = Object.getPrototypeOf(valor)
  return prototipo === Object.prototype || prototipo === null
}

/** A record whose keys the sender chooses, within a pattern. */
export const mapa = <T>(chave: RegExp, { ler }: Esquema<T>) =>
  new Esquema<Record<string, T>>(valor => {
    if (!ehRegistro(valor)) return RECUSADO
    const lidos: Record<string, T> = {}
    for (const nome in valor) {
      const lido = chave.test(nome) ? ler(valor[nome]) : RECUSADO
      if (lido === RECUSADO) return RECUSADO
      lidos[nome] = lido
    }
    return lidos
  })

/** A field that a record may lack. */
class Opcional<T> extends Esquema<T | undefined> {
  readonly opcional = true
}
export const opcional = <T>({ ler }: Esquema<T>) =>
  new Opcional<T>(v => (v === undefined ? undefined : ler(v)))

type Campos = Record<string, Esquema<unknown>>
type Opcionais<C> = { [K in keyof C]: C[K] extends Opcional<unknown> ? K : never }[keyof C]
type Registro<C> = { [K in Exclude<keyof C, Opcionais<C>>]: Valor<C[K]> } & {
  [K in Opcionais<C>]?: Valor<C[K]>
}
type Plano<T> = { [K in keyof T]: T[K] }

/** A record with these fields and no other. */
export function objeto<C extends Campos>(campos: C): Esquema<Plano<Registro<C>>> {
  const nomes = Object.keys(campos)
  return new Esquema(valor => {
    if (!ehRegistro(valor)) return RECUSADO
    for (const nome in valor) if (!Object.hasOwn(campos, nome)) return RECUSADO
    const lidos: Record<string, unknown> = {}
    for (const nome of nomes) {
      const lido = campos[nome]!.ler(valor[nome])
      if (lido === RECUSADO) return RECUSADO
      if (lido !== undefined) lidos[nome] = lido
    }
    return lidos as Plano<Registro<C>>
  })
}
