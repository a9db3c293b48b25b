// Has the site looked at after each turn of its agent. What is provably wrong goes back to the agent, so that it's mended
// before the person comes upon it. They pay for that turn too: so only errors go back, and only so often.
import type { LedgerEntry } from '../../../shared/registros/agente'
import type { Ledger } from '../../aplicativo/ledger/ledger'
import type { LugarDoSite } from '../servidor/urlDoSite'
import { erros, laudo } from './auditorias'
import { revisar } from './revisar'

interface Dependencias {
  /** An address that is good until `fim`. */
  urlDoSite: (fim: AbortSignal) => Promise<LugarDoSite>
  ledger: Ledger
  /** Whether the agent is still to hear of what is found. */
  podeDevolver: () => boolean
  /** Gives the agent the report as its next turn. `motivo` is the line that says why. */
  devolver: (laudo: string, motivo: LedgerEntry) => void
}

export class Revisor {
  static readonly TETO_DE_REVISOES = 2
  /** Reports sent since the person last asked for something. */
  private devolucoes = 0
  private emCurso: AbortController | null = null
  private encerrado = false

  constructor(private readonly deps: Dependencias) {}

  /** While it looks, the agent may still be sent back to work. */
  get olhando(): boolean {
    return this.emCurso?.signal.aborted === false
  }

  /** To be called for each request of the person. */
  recomecar(): void {
    this.devolucoes = 0
    this.cancelar()
  }

  /** To be called when the agent begins to work: a site half changed shows faults that it won't have. */
  cancelar(): void {
    this.emCurso?.abort()
  }

  encerrar(): void {
    this.encerrado = true
    this.cancelar()
  }

  /** To be called at the end of each turn. */
  async revisar(): Promise<void> {
    if (this.encerrado) return
    this.cancelar()
    const estaVez = new AbortController()
    this.emCurso = estaVez
    try {
      await this.olhar(estaVez.signal)
    } catch {
      this.avisar('não deu para medir — não consegui abrir o site')
    }
    estaVez.abort()
  }

  private async olhar(fim: AbortSignal): Promise<void> {
    const { TETO_DE_REVISOES } = Revisor
    const { ledger, urlDoSite, podeDevolver, devolver } = this.deps
    const lugar = await urlDoSite(fim)
    if (fim.aborted) return
    if ('falta' in lugar) return this.avisar(`não rodou — ${lugar.falta}`)
    if (this.devolucoes >= TETO_DE_REVISOES)
      return this.avisar(`parei depois de ${TETO_DE_REVISOES} tentativas — confira o site à mão`)

    const resultado = await revisar(lugar.url, fim)
    if (fim.aborted) return
    if (!resultado.ok) return this.avisar(`não deu para medir — ${resultado.motivo}`)
    const { achados, faltam } = resultado
    const reprovados = erros(achados)
    if (faltam.length)
      this.avisar(
        `não vi a aparência do site — ele busca arquivos em ${faltam.join(', ')}, que não abriram aqui. Peça ao Claude para guardar esses arquivos no próprio site`,
      )
    if (!reprovados.length) {
      const avisos = achados.length ? `, com ${achados.length} aviso(s) de estilo` : ''
      if (!faltam.length) ledger.anotar('usou', `revisão automática: passou${avisos}`, 'normal')
      return
    }
    const ids = reprovados.map(({ id }) => id).join(', ')
    const motivo = ledger.anotar('avisou', `revisão automática reprovou ${reprovados.length}: ${ids}`, 'warn')
    if (!podeDevolver()) return
    this.devolucoes++
    devolver(laudo(achados), motivo)
  }

  private avisar(que: string): void {
    this.deps.ledger.anotar('avisou', `revisão automática: ${que}`, 'warn')
  }
}
