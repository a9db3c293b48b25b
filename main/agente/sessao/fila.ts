type Leitor<T> = (lido: IteratorResult<T, undefined>) => void

/** Items for readers that come at their own pace. What was stored before the end is still read. */
export class AsyncQueue<T> implements AsyncIterable<T> {
  private readonly itens: T[] = []
  private readonly leitores: Leitor<T>[] = []
  private fechada = false

  push(item: T): void {
    const leitor = this.leitores.shift()
    if (leitor) leitor({ value: item, done: false })
    else this.itens.push(item)
  }

  close(): void {
    this.fechada = true
    for (const leitor of this.leitores.splice(0)) leitor({ value: undefined, done: true })
  }

  [Symbol.asyncIterator](): AsyncIterator<T, undefined> {
    return { next: () => new Promise(leitor => this.ler(leitor)) }
  }

  private ler(leitor: Leitor<T>): void {
    if (this.itens.length) leitor({ value: this.itens.shift()!, done: false })
    else if (this.fechada) leitor({ value: undefined, done: true })
    else this.leitores.push(leitor)
  }
}
