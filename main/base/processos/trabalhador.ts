// Work that would hold up the main process for longer than a window can wait, done on a thread beside it. One side says what
// it does, by name, and calls `atender`; the other calls the same functions through `chamar`.
import { parentPort, type TransferListItem, Worker } from 'node:worker_threads'

type Servicos = Record<string, (...args: never[]) => unknown>

interface Pedido {
  vez: number
  nome: string
  args: never[]
}

interface Espera {
  resolve: (valor: never) => void
  reject: (erro: unknown) => void
}

type Resposta = { vez: number } & ({ valor: unknown } | { erro: unknown })

/** To be called once, by the program that runs on the thread. */
export function atender(servicos: Servicos): void {
  parentPort!.on('message', async ({ vez, nome, args }: Pedido) => {
    let resposta: Resposta
    try {
      resposta = { vez, valor: await servicos[nome]!(...args) }
    } catch (erro) {
      resposta = { vez, erro }
    }
    parentPort!.postMessage(resposta)
  })
}

/** A program on a thread of its own, which begins with the first call and never keeps the application from ending. */
export class Trabalhador<S extends Servicos> {
  private worker: Worker | undefined
  private readonly esperas = new Map<number, Espera>()
  private vez = 0

  constructor(
    private readonly arquivo: string,
    private readonly dados: unknown,
  ) {}

  /** What `transferir` names goes to the thread without being copied, and belongs to it from then on. */
  chamar<N extends keyof S & string>(
    nome: N,
    args: Parameters<S[N]>,
    transferir: readonly TransferListItem[] = [],
  ): Promise<Awaited<ReturnType<S[N]>>> {
    this.worker ??= this.iniciar()
    const vez = ++this.vez
    this.worker.postMessage({ vez, nome, args }, transferir)
    return new Promise((resolve, reject) => this.esperas.set(vez, { resolve, reject }))
  }

  private iniciar(): Worker {
    const worker = new Worker(this.arquivo, { workerData: this.dados })
    worker.unref()
    worker.on('message', (resposta: Resposta) => {
      const espera = this.esperas.get(resposta.vez)
      this.esperas.delete(resposta.vez)
      if ('erro' in resposta) espera?.reject(resposta.erro)
      else espera?.resolve(resposta.valor as never)
    })
    // A thread that breaks down, as when memory runs out, takes its calls along and nothing else. The next call has a new one.
    worker.on('error', erro => {
      this.worker = undefined
      for (const espera of this.esperas.values()) espera.reject(erro)
      this.esperas.clear()
    })
    return worker
  }
}
