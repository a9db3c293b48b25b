/** An answer that may be an expected refusal, as a rule with a sentence for the person. */
export type Resultado<Certo = object, Recusa = { motivo: string }> =
  ({ ok: true } & Certo) | ({ ok: false } & Recusa)

export const recusa = (motivo: string) => ({ ok: false, motivo }) as const

/** The answer of a request that is only done. */
// biome-ignore lint/suspicious/noConfusingVoidType: a handler may end without returning anything
export type Nada = void
