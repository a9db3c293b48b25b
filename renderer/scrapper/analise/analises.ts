// Analyses of leads' sites: a batch of them, or one that the person asks for.
import { pl } from '../../../shared/formatos'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { avisar } from '../../base/avisos/avisos'
import { Observavel } from '../../base/observavel'
import { Lote, mudado } from '../lote'

export const analises = new Lote(() => mivo.scrapper.scanParar())

/** The ids of leads whose analysis was asked for one by one and isn't done yet. */
export const emAnalise = new Observavel<readonly string[]>([])

/** To be called once, for as long as the page lives. */
export const acompanharAnalises = () => mivo.scrapper.onScanProgresso(analises.receber)

export async function analisarLote(leads: readonly LeadNaTela[]): Promise<void> {
  try {
    const { analisados } = await analises.fazer(leads, mivo.scrapper.scanLote)
    if (analisados) avisar(pl(analisados, 'site analisado', 'sites analisados'))
    else if (!analises.fim?.total) avisar('nenhum site novo para analisar')
    // Whoever has stopped it knows why there is nothing.
    else if (!analises.parando.valor) avisar('não deu para abrir nenhum destes sites', 'erro')
  } catch {
    avisar('a análise não pôde ser feita', 'erro')
  }
}

export async function analisar(id: string): Promise<void> {
  emAnalise.mudar([...emAnalise.valor, id])
  const lead = await mivo.scrapper.scan(id).catch(() => null)
  // It may also turn out that there is no site.
  if (lead) mudado.mudar(lead)
  else avisar('não deu para abrir o site deste lead', 'erro')
  emAnalise.mudar(emAnalise.valor.filter(outro => outro !== id))
}
