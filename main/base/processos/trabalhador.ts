// Work that would hold up the main process for longer than a window can wait, done on a thread beside it. One side says what
// it does, by name, and calls `atender`; the other calls the same functions through `chamar`.
import { parentPort, Worker } from 'node:worker_threads'

export type Servicos = Record<string, (...args: never[]) => unknown>

interface Pedido {
  vez: number
  nome: string
  args: never[]
}

interface Espera {
  resolve: (valor: never) => void
  reject: (erro: unknown) => void
}

type Resposta = { vez: number } & ({ valor: unknown } | { erro: unknown; code?: string })

/** To be called once, by the program that runs on the thread. */
export function atender(servicos: Servicos): void {
  parentPort!.on('message', async ({ vez, nome, args }: Pedido) => {
    let resposta: Resposta
    try {
      resposta = { vez, valor: await servicos[nome]!(...args) }
    } catch (erro) {
      // Of an error's own fields, none would arrive.
      resposta = { vez, erro, code: Object(erro).code }
    }
    parentPort!.postMessage(resposta)
  })
}

/**
 * A program on a thread of its own, which begins with the first call and never keeps the application from ending. With `repousoMs`
 * it ends once nobody has called for so long, and gives its memory back.
 */
export class Trabalhador<S extends Servicos> {
  private worker: Worker | undefined
  private readonly esperas = new Map<number, Espera>()
  private vez = 0
  private repouso: NodeJS.Timeout | undefined

  constructor(
    private readonly arquivo: string,
    private readonly dados: unknown,
    private readonly repousoMs?: number,
  ) {}

  chamar<N extends keyof S & string>(nome: N, args: Parameters<S[N]>): Promise<Awaited<ReturnType<S[N]>>> {
    clearTimeout(this.repouso)
    this.worker ??= this.iniciar()
    const vez = ++this.vez
    this.worker.postMessage({ vez, nome, args })
    return new Promise((resolve, reject) => this.esperas.set(vez, { resolve, reject }))
  }

  private descansar(): void {
    void this.worker?.terminate()
    this.worker = undefined
  }

  private iniciar(): Worker {
    const worker = new Worker(this.arquivo, { workerData: this.dados })
    worker.on('message', (resposta: Resposta) => {
      const espera = this.esperas.get(resposta.vez)
      this.esperas.delete(resposta.vez)
      if (this.repousoMs && !this.esperas.size)
        this.repouso = setTimeout(() => this.descansar(), this.repousoMs).unref()
      if ('erro' in resposta) espera?.reject(Object.assign(Object(resposta.erro), { code: resposta.code }))
      else espera?.resolve(resposta.valor as never)
    })
    // A thread that breaks down, as when memory runs out, takes its calls along and nothing else. The next call has a new one.
    worker.on('error', erro => {
      this.worker = undefined
      for (const espera of this.esperas.values()) espera.reject(erro)
      this.esperas.clear()
    })
    // Only now: whoever listens to a thread keeps the process for it.
    worker.unref()
    return worker
  }
}
