// A job for many leads, one after the other. It goes on when its screen is left, and whoever comes back finds it where it is.
import type { LeadNaTela, ProgressoDoLote } from '../../shared/registros/scrapper'
import { semPerderFoco } from '../base/controles/foco'
import { Observavel } from '../base/observavel'

/** What has changed of a lead, and which one it is. */
export type LeadMudado = Partial<LeadNaTela> & Pick<LeadNaTela, 'id'>
/** The last change: a site was analysed, or a message written. */
export const mudado = new Observavel<LeadMudado | null>(null)

export class Lote {
  /** Null while none runs. */
  readonly andamento = new Observavel<ProgressoDoLote | null>(null)
  /** The person wants no more of it; the lead in hand is finished. */
  readonly parando = new Observavel(false)
  /** The last progress of the last batch, once it has ended. */
  fim: ProgressoDoLote | null = null

  constructor(private readonly pedirParada: () => Promise<unknown>) {}

  readonly receber = (novo: ProgressoDoLote): void => {
    if (novo.pronto) mudado.mudar(novo.pronto)
    // At the end, no lead is in hand.
    if (!novo.atual) this.fim = novo
    this.#mostrar(novo.atual ? novo : null)
  }

  async fazer<T>(leads: readonly LeadNaTela[], pedir: (ids: string[]) => Promise<T>): Promise<T> {
    this.fim = null
    this.parando.mudar(false)
    this.#mostrar({ feitos: 0, total: leads.length, atual: leads[0]!.nome })
    try {
      return await pedir(leads.map(({ id }) => id))
    } finally {
      this.#mostrar(null)
    }
  }

  readonly parar = (): void => {
    semPerderFoco(() => this.parando.mudar(true))
    this.pedirParada().catch(() => this.parando.mudar(false))
  }

  #mostrar(novo: ProgressoDoLote | null): void {
    semPerderFoco(() => this.andamento.mudar(novo))
  }
}
