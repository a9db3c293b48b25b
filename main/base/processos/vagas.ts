/** Lets only so many jobs run at once. Of those that wait, the oldest comes next. */
export function vagas(quantas: number) {
  let livres = quantas
  const fila: (() => void)[] = []
  return async <T>(fazer: () => Promise<T>): Promise<T> => {
    if (livres) livres -= 1
    else await new Promise<void>(entrar => fila.push(entrar))
    try {
      return await fazer()
    } finally {
      const proximo = fila.shift()
      if (proximo) proximo()
      else livres += 1
    }
  }
}

/** Whoever asks for something that is already under way, by the same key, waits for the same end. */
export function emComum<T>() {
  const emCurso = new Map<string, Promise<T>>()
  return (chave: string, fazer: () => Promise<T>): Promise<T> => {
    const feito = emCurso.get(chave) ?? fazer().finally(() => emCurso.delete(chave))
    emCurso.set(chave, feito)
    return feito
  }
}

/** Prepares a few entries ahead, all at once, and hands them out one by one, in their order. */
export async function* adiantando<T, R>(
  itens: readonly T[],
  quantos: number,
  preparar: (item: T) => Promise<R>,
): AsyncGenerator<R> {
  const emCurso: Promise<R>[] = []
  for (const item of itens) {
    const preparo = preparar(item)
    // Whoever takes them may stop before this one.
    preparo.catch(() => {})
    emCurso.push(preparo)
    if (emCurso.length === quantos) yield await emCurso.shift()!
  }
  for (const preparo of emCurso) yield await preparo
}

const JUNTOS = 8

/** Takes a step for each entry, several at a time. None begins after one has failed, and all have ended when this ends. */
export async function aosPoucos<T>(itens: readonly T[], passo: (item: T) => Promise<unknown>): Promise<void> {
  const fila = itens.values()
  const falhas: unknown[] = []
  const trabalhar = async () => {
    for (const item of fila) {
      if (falhas.length) return
      await passo(item).catch(erro => falhas.push(erro))
    }
  }
  await Promise.all(Array.from({ length: JUNTOS }, trabalhar))
  if (falhas.length) throw falhas[0]
}
