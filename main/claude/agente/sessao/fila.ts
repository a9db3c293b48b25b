/** Items for a reader that comes at its own pace. What was stored before the end is still read. */
export class AsyncQueue<T> {
  private readonly itens: T[] = []
  private fechada = false
  private acordar = () => {}

  push(item: T): void {
    this.itens.push(item)
    this.acordar()
  }

  close(): void {
    this.fechada = true
    this.acordar()
  }

  async *[Symbol.asyncIterator](): AsyncGenerator<T, void> {
    while (!this.fechada || this.itens.length) {
      if (this.itens.length) yield this.itens.shift()!
      else await new Promise<void>(acordar => (this.acordar = acordar))
    }
  }
}
