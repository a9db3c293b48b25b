// A first message, written by Claude for one business alone and kept with it. There is never one text for many.
import type { GastoDeTokens, Lead } from '../../../shared/registros/scrapper'
import { analisarLead } from '../analise/analise'
import { type ClaudeDoScrapper, perguntar } from '../claude/perguntar'
import { falhaRepetida } from '../falhaRepetida'
import { acharLead, acharLeads, mudarLead } from '../leads/leads'
import { type Lote, umAUm } from '../lote'
import { mensagemDaResposta } from './limpar'
import { type Canal, promptDaMensagem } from './regras'

const PRAZO_MS = 60_000

/** Its message is for the person, as are those of the questions to Claude. */
export class SemEvidencia extends Error {
  override readonly name = 'SemEvidencia'

  constructor() {
    super('analise o site deste lead antes — a mensagem cita o que foi visto nele')
  }
}

/** The message takes the place of an older one only when there is one. */
export async function redigir(
  ia: ClaudeDoScrapper,
  lead: Lead,
  canal: Canal,
): Promise<{ mensagem: string; gasto: GastoDeTokens }> {
  if (lead.temSite && !lead.analise) throw new SemEvidencia()
  const { texto, gasto } = await perguntar(ia, {
    prompt: promptDaMensagem(lead, canal),
    timeoutMs: PRAZO_MS,
  })
  const abordagem = mensagemDaResposta(texto)
  if (!abordagem) throw new Error('o Claude respondeu sem nenhuma mensagem')
  await mudarLead(lead.id, atual => ({ ...atual, abordagem }))
  return { mensagem: abordagem, gasto }
}

/**
 * Whoever has a message keeps it. A site that nobody has looked at yet is looked at first. When Claude fails twice in a row for the
 * same reason, that is the end of it, and the `motivo`.
 */
export async function redigirLote(ia: ClaudeDoScrapper, ids: readonly string[], canal: Canal, lote: Lote) {
  const leads = await acharLeads(ids)
  const jaFalhou = falhaRepetida()
  let escritas = 0
  let pulados = 0
  let motivo: string | undefined
  const continua = () => motivo === undefined && lote.continua()
  const fim = await umAUm(leads, { ...lote, continua }, async ({ id }) => {
    // A batch takes long, and meanwhile the person goes on.
    const lead = await acharLead(id)
    if (!lead || lead.abordagem.trim()) {
      pulados += 1
      return lead
    }
    const visto = lead.temSite && !lead.analise ? await analisarLead(id) : lead
    const falha = await redigir(ia, visto ?? lead, canal).then(
      () => '',
      (erro: Error) => erro.message,
    )
    if (!falha) escritas += 1
    if (jaFalhou(falha)) motivo = falha
    return acharLead(id)
  })
  lote.avisar({ ...fim, feitos: fim.total })
  return { escritas, pulados, falharam: fim.feitos - escritas - pulados, ...(motivo && { motivo }) }
}
