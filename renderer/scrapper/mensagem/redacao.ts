// Claude writes a message of their own to many leads.
import { curto, pl } from '../../../shared/formatos'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { avisar } from '../../base/avisos/avisos'
import { Observavel } from '../../base/observavel'
import { Lote } from '../lote'

const TOKENS_POR_MENSAGEM = 1_200

/** About what so many messages cost. */
export const custoDe = (mensagens: number): string =>
  `≈${curto(mensagens * TOKENS_POR_MENSAGEM).replace('.', ',')} tokens`

export const redacao = new Lote(() => mivo.scrapper.abordagemParar())

/** The ids of leads to whom Claude writes right now because the person has asked for that one message. */
export const escrevendo = new Observavel<readonly string[]>([])

/** To be called once, for as long as the page lives. */
export const acompanharRedacao = () => mivo.scrapper.onAbordagemProgresso(redacao.receber)

export async function escreverParaCada(leads: readonly LeadNaTela[]): Promise<void> {
  try {
    const { escritas, falharam, motivo } = await redacao.fazer(leads, ids =>
      mivo.scrapper.abordagemLote(ids, 'whatsapp'),
    )
    if (motivo) avisar(motivo, 'erro')
    const semAnalise = motivo ? 0 : falharam
    // Nothing is said when the person has stopped it before the first message.
    if (escritas || semAnalise)
      avisar(
        pl(escritas, 'mensagem escrita', 'mensagens escritas') +
          (semAnalise ? ` · ${semAnalise} sem análise do site` : ''),
        escritas ? 'ok' : 'erro',
      )
  } catch {
    avisar('não deu para escrever as mensagens', 'erro')
  }
}
