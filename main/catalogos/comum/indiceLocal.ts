// The index of a `CatalogoLocal`, for the program on its thread: reading, searching and writing thousands of records takes longer
// than a window may stand still.
import { workerData } from 'node:worker_threads'
import { lerInteiro, substituir } from '../../base/disco/disco'

const ARQUIVO: string = workerData

export const lerJson = (bytes: Uint8Array): unknown => JSON.parse(new TextDecoder().decode(bytes))

export class IndiceLocal<Item, Pronto> {
  private lido: Promise<Pronto> | undefined

  constructor(
    /** Gets whatever an earlier run has written, or somebody else since. */
    private readonly lerItens: (lido: unknown) => Item[],
    /** Makes of the records what is searched. */
    private readonly preparar: (itens: readonly Item[]) => Pronto,
  ) {}

  /** The records as they are stored; none when the file is missing or makes no sense. */
  async itens(): Promise<Item[]> {
    try {
      const bytes = await lerInteiro(ARQUIVO)
      return this.lerItens(bytes && lerJson(bytes))
    } catch {
      return []
    }
  }

  /** Read when somebody first asks, and kept. */
  pronto(): Promise<Pronto> {
    this.lido ??= this.itens().then(this.preparar)
    return this.lido
  }

  /** Puts these in the place of the old ones, even while those are still being read. */
  async trocar(itens: readonly Item[]): Promise<void> {
    await substituir(ARQUIVO, JSON.stringify(itens))
    this.lido = Promise.resolve(this.preparar(itens))
  }
}
