import type { Arquivo, Mudanca } from './disco'
import { gravacaoNaFila } from './fila'
import { tentarMaisTarde } from './maisTarde'

/** What is asked of the file, so that a large one may be looked after elsewhere. */
type Guardiao<T> = Pick<Arquivo<T>, 'caminho' | 'ler' | 'trocar'>

/** How long a change that is in no hurry waits for newer ones. */
const SEM_PRESSA_MS = 500

/**
 * A stored value that the application asks for all the time. Memory answers, and a change holds there at
 * once, even when it can't be stored. The file may have been changed by another run of the application
 * meanwhile, so there the change is made anew to what it holds, and neither run forgets what the other wrote.
 */
export class Lembrado<T> {
  /** The file as it was last seen; it stands in for one that has gone since. */
  private guardado: T | undefined
  /** Changes that the file doesn't hold yet, oldest first. */
  private mudancas: Mudanca<T>[] = []
  private valor: T
  private leitura: Promise<T> | undefined

  /** Without `arquivo` the value lasts as long as the process. */
  constructor(
    inicial: T,
    private readonly arquivo?: Guardiao<T>,
  ) {
    this.valor = inicial
  }

  get atual(): T {
    return this.valor
  }

  /** Looks into the file, for what another run may have written there. Never fails. */
  async ler(): Promise<T> {
    if (this.arquivo) this.ver(await this.arquivo.ler(this.guardado))
    return this.valor
  }

  /** As `ler`, but looks into the file only the first time. */
  async lerUmaVez(): Promise<T> {
    await (this.leitura ??= this.ler())
    return this.valor
  }

  mudar(muda: Mudanca<T>): Promise<T> {
    return this.fazer(muda, 0)
  }

  /** As `mudar`, for what changes many times a second: it is written once each half second, or as often as `atraso` says. */
  mudarSemPressa(muda: Mudanca<T>, atraso = SEM_PRESSA_MS): Promise<T> {
    return this.fazer(muda, atraso)
  }

  private async fazer(muda: Mudanca<T>, atraso: number): Promise<T> {
    this.valor = muda(this.valor)
    if (!this.arquivo) return this.valor
    this.mudancas.push(muda)
    await this.guardar(this.arquivo, atraso)
    return this.valor
  }

  private async guardar(arquivo: Guardiao<T>, atraso: number): Promise<void> {
    try {
      await gravacaoNaFila(arquivo.caminho, () => this.gravar(arquivo), atraso)
    } catch (erro) {
      tentarMaisTarde(arquivo.caminho, () => this.guardar(arquivo, 0))
      throw erro
    }
  }

  /** Each write takes along all changes that wait, so of several writes the last one is enough. */
  private async gravar(arquivo: Guardiao<T>): Promise<void> {
    let feitas = 0
    const guardado = await arquivo.trocar(atual => {
      feitas = this.mudancas.length
      return this.refazer(atual)
    }, this.guardado)
    this.mudancas.splice(0, feitas)
    this.ver(guardado)
  }

  private ver(guardado: T): void {
    this.guardado = guardado
    this.valor = this.refazer(guardado)
  }

  private refazer = (valor: T): T => this.mudancas.reduce((atual, muda) => muda(atual), valor)
}
