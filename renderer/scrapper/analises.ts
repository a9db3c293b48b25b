// The leads whose sites are being looked at. That goes on when the board is left, and whoever comes back finds it where it is.
import { pl } from '../../shared/formatos'
import type { Lead, ProgressoDoLote } from '../../shared/registros/scrapper'
import { avisar } from '../avisos/avisos'
import { semPerderFoco } from '../controles/foco'
import { Observavel } from '../observavel'

/** Many sites, one after the other; null while no batch runs. */
export const lote = new Observavel<ProgressoDoLote | null>(null)

/** The ids of those that were asked for one by one. */
export const emAnalise = new Observavel<readonly string[]>([])

/** The one that was analysed last. */
export const analisado = new Observavel<Lead | null>(null)

/** How the last batch ended. */
const fim = new Observavel<ProgressoDoLote | null>(null)

/** The person wants no more of it; the site in hand is finished. */
export const parando = new Observavel(false)

const mudarLote = (novo: ProgressoDoLote | null) => semPerderFoco(() => lote.mudar(novo))

/** For as long as the page lives. */
export const acompanharAnalises = () =>
  mivo.scrapper.onScanProgresso(novo => {
    if (novo.pronto) analisado.mudar(novo.pronto)
    // Nobody is in hand at the end.
    if (!novo.atual) fim.mudar(novo)
    mudarLote(novo.atual ? novo : null)
  })

export async function analisarLote(leads: readonly Lead[]): Promise<void> {
  fim.mudar(null)
  mudarLote({ feitos: 0, total: leads.length, atual: leads[0]!.nome })
  try {
    const { analisados } = await mivo.scrapper.scanLote(leads.map(({ id }) => id))
    if (analisados) avisar(pl(analisados, 'site analisado', 'sites analisados'))
    else if (!fim.valor?.total) avisar('nenhum site novo para analisar')
    // Whoever has stopped it knows why there is nothing.
    else if (!parando.valor) avisar('não deu para abrir nenhum destes sites', 'erro')
  } catch {
    avisar('a análise não pôde ser feita', 'erro')
  }
  mudarLote(null)
  parando.mudar(false)
}

export function pararLote(): void {
  parando.mudar(true)
  mivo.scrapper.scanParar().catch(() => parando.mudar(false))
}

export async function analisar(id: string): Promise<void> {
  emAnalise.mudar([...emAnalise.valor, id])
  const lead = await mivo.scrapper.scan(id).catch(() => null)
  if (lead?.analise) analisado.mudar(lead)
  else avisar('não deu para abrir o site deste lead', 'erro')
  emAnalise.mudar(emAnalise.valor.filter(outro => outro !== id))
}
