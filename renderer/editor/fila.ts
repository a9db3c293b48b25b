let ultimo: Promise<unknown> = Promise.resolve()

/** Changes of the site leave one at a time, in the order in which the person made them. */
export function naVez<T>(pedido: () => Promise<T>): Promise<T> {
  const feito = ultimo.then(pedido)
  ultimo = feito.catch(() => undefined)
  return feito
}
