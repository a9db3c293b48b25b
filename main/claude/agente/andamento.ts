// How the latest turn of a site goes, for a page that comes back to that site: the saved conversation has only what was
// said.
import type { Carga } from '../../../shared/contrato'
import type { AgentEvent, LedgerEntry } from '../../../shared/registros/agente'
import { eventoDeErro } from './sessao/erros'

export type Mostrar = <E extends 'AGENT_EVENT' | 'AGENT_LEDGER'>(evento: E, carga: Carga<E>) => void

/** Only the first sentence of the error. The rest asks the person to send their request again, and here they have sent none. */
const consertoParou = (erro: string) => `o conserto automático parou: ${erro.split('. ')[0]}`

export class Andamento {
  /** What the agent has answered. */
  resposta = ''
  /** Why the turn failed. */
  falha: string | null = null
  /** The line that says why the agent works without having been asked to; null when the person asked. */
  reprovacao: LedgerEntry | null = null
  /** The line that says why no answer comes. */
  espera: LedgerEntry | null = null

  /** Notes an event of the agent's, and answers it as the page is to get it. */
  ouvir(evento: AgentEvent): AgentEvent {
    this.espera = null
    switch (evento.type) {
      case 'delta':
        this.resposta += evento.text
        return evento
      case 'fimDoBloco':
        if (this.resposta) this.resposta = `${this.resposta.trimEnd()}\n\n`
        return evento
      case 'erro':
        this.falha = evento.mensagem
        return evento
      case 'resultado':
        this.falha = evento.erro !== null && this.reprovacao ? consertoParou(evento.erro) : evento.erro
        return { ...evento, erro: this.falha }
      default:
        return evento
    }
  }

  /** Tells a page that comes back to the site all that still holds. */
  contar(trabalhando: boolean, mostrar: Mostrar): void {
    if (this.reprovacao && (trabalhando || this.falha)) mostrar('AGENT_LEDGER', this.reprovacao)
    if (trabalhando) {
      mostrar('AGENT_EVENT', { type: 'inicio' })
      if (this.resposta) mostrar('AGENT_EVENT', { type: 'delta', text: this.resposta })
      if (this.espera) mostrar('AGENT_LEDGER', this.espera)
    } else if (this.falha) mostrar('AGENT_EVENT', eventoDeErro(this.falha))
  }
}
