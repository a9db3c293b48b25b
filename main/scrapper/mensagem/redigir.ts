// A first message, written by Claude for one business alone and kept with it. There is never one text for many.
import { abordagemDe, type Canal, novaAbordagem } from '../../../shared/mensagem'
import type { GastoDeTokens, Lead } from '../../../shared/registros/scrapper'
import { analisarLead } from '../analise/analise'
import { type ClaudeDoScrapper, perguntar } from '../claude/perguntar'
import { falhaRepetida } from '../falhaRepetida'
import { acharLead, acharLeads, mudarLead } from '../leads/leads'
import { type Lote, umAUm } from '../lote'
import { mensagemDaResposta } from './limpar'
import { promptDaMensagem } from './regras'

const PRAZO_MS = 60_000
/** A site may be mended any day, and one that was down come back: an older analysis is made anew before its owner hears of it. */
const ANALISE_VALE_MS = 24 * 3_600_000

/** Its message is for the person, like that of `IaIndisponivel`. */
export class SemEvidencia extends Error {
  override readonly name = 'SemEvidencia'

  constructor(motivo = 'analise o site deste lead antes — a mensagem cita o que foi visto nele') {
    super(motivo)
  }
}

/** The lead with what its site is like now. */
async function comSiteVisto(lead: Lead): Promise<Lead> {
  if (!lead.temSite) return lead
  if (!lead.analise) throw new SemEvidencia()
  if (Date.now() - Date.parse(lead.analise.quando) < ANALISE_VALE_MS) return lead
  const revisto = await analisarLead(lead.id, true)
  if (revisto) return revisto
  throw new SemEvidencia('a análise deste site é antiga, e agora não deu para abri-lo. tente mais tarde')
}

/**
 * Has Claude write the first message to a lead, and keeps it. When that fails, an older message stays, and so does what the
 * person has typed meanwhile.
 */
export async function redigir(
  ia: ClaudeDoScrapper,
  lead: Lead,
  canal: Canal,
): Promise<{ mensagem: string; gasto: GastoDeTokens }> {
  const { texto, gasto } = await perguntar(ia, {
    prompt: promptDaMensagem(await comSiteVisto(lead), canal),
    timeoutMs: PRAZO_MS,
  })
  const mensagem = mensagemDaResposta(texto)
  if (!mensagem) throw new Error('o Claude respondeu sem nenhuma mensagem')
  const antes = abordagemDe(lead, canal)
  await mudarLead(lead.id, atual =>
    abordagemDe(atual, canal) === antes ? { ...atual, ...novaAbordagem(canal, mensagem) } : atual,
  )
  return { mensagem, gasto }
}

/**
 * Writes to each of these leads that has no message yet. A site that nobody has looked at is analysed first.
 * When Claude fails twice in a row for the same reason, the batch ends, with that reason as `motivo`.
 */
export async function redigirLote(ia: ClaudeDoScrapper, ids: readonly string[], canal: Canal, lote: Lote) {
  const leads = await acharLeads(ids)
  const jaFalhou = falhaRepetida()
  let escritas = 0
  let pulados = 0
  let motivo: string | undefined
  const continua = () => motivo === undefined && lote.continua()
  const fim = await umAUm(leads, { ...lote, continua }, async ({ id }) => {
    // Read anew: while the batch runs, the person may write a message or delete a lead.
    const lead = await acharLead(id)
    if (!lead || abordagemDe(lead, canal).trim()) {
      pulados += 1
      return lead
    }
    const visto = lead.temSite && !lead.analise ? await analisarLead(id) : lead
    try {
      await redigir(ia, visto ?? lead, canal)
      escritas += 1
      jaFalhou('')
    } catch (erro) {
      // A site that doesn't open says nothing of the next lead.
      if (!(erro instanceof SemEvidencia) && jaFalhou((erro as Error).message))
        motivo = (erro as Error).message
    }
    return acharLead(id)
  })
  lote.avisar({ ...fim, feitos: fim.total })
  return { escritas, pulados, falharam: fim.feitos - escritas - pulados, ...(motivo && { motivo }) }
}
