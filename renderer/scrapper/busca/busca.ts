// The search under way. It goes on when its screen is left, and whoever comes back finds it where it is by now.
import type { Envio } from '../../../shared/contrato'
import type { PedidoDeBusca, Pin, ProgressoDaBusca } from '../../../shared/registros/scrapper'
import { avisar } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'
import { Observavel } from '../../base/observavel'

/** What is to be searched for, and where. */
export type Escolhas = Omit<PedidoDeBusca, 'palco'>

/** What the search under way, or the last one, was asked for. */
export const procurada = new Observavel<Escolhas | null>(null)

/** Null before the first search, and after one that broke off. */
export const progresso = new Observavel<ProgressoDaBusca | null>(null)

/** The person wants no more of it; what was already asked of Google or Claude is finished. */
export const parando = new Observavel(false)

/** To be called once, for as long as the page lives. */
export const acompanharBusca = () => mivo.scrapper.onProgresso(novo => progresso.mudar(novo))

type EmCurso = ProgressoDaBusca & { fase: Exclude<ProgressoDaBusca['fase'], 'pronto'> }

export const estaRodando = (atual: ProgressoDaBusca | null): atual is EmCurso =>
  atual !== null && atual.fase !== 'pronto'

/**
 * Runs a search to its end. In `palco` the map's page is shown while it is read; it is measured only after
 * the bar for the progress has taken its room.
 */
export async function buscar(pedido: Escolhas, medirPalco: () => Envio<'SCRAPPER_PALCO'>): Promise<void> {
  const { fonte, nichos, pins } = pedido
  const local = fonte === 'local'
  const comeco: ProgressoDaBusca = {
    fase: local ? 'lendo' : 'buscando',
    pin: 0,
    prontas: [],
    nicho: nichos[0] ?? '',
    feitos: 0,
    total: pins.length * nichos.length,
    achados: 0,
    detalhe: '',
  }
  procurada.mudar(pedido)
  parando.mudar(false)
  semPerderFoco(() => progresso.mudar(comeco))
  try {
    const { resumo, novos, erros } = await mivo.scrapper.buscar({
      ...pedido,
      ...(local && { palco: medirPalco() }),
    })
    const certo = novos > 0 && !erros.length
    avisar(resumo, certo ? 'ok' : parando.valor ? 'trabalho' : 'erro')
  } catch {
    avisar('a busca não pôde ser feita', 'erro')
  }
  // A search that was refused, or broke off, never came to "pronto": it has searched nowhere.
  if (estaRodando(progresso.valor)) progresso.mudar(null)
}

export function pararBusca(): void {
  semPerderFoco(() => parando.mudar(true))
  mivo.scrapper.buscaParar().catch(() => parando.mudar(false))
}

export type EstadoDoPin = 'parado' | 'buscando' | 'pronto'

const mesmaArea = (a: Pin, b: Pin) => a.lat === b.lat && a.lng === b.lng && a.raioKm === b.raioKm

/**
 * How far each area is in the search under way, or was in the last one, whose areas are `procurados`. An area
 * that was placed or moved since counts as not searched.
 */
export const estadosDosPins = (
  pins: readonly Pin[],
  procurados: readonly Pin[],
  atual: ProgressoDaBusca | null,
): EstadoDoPin[] =>
  pins.map(pin => {
    const i = procurados.findIndex(outro => mesmaArea(outro, pin))
    if (atual?.prontas.includes(i)) return 'pronto'
    const procurando = atual?.fase === 'buscando' || atual?.fase === 'lendo'
    return procurando && i === atual.pin ? 'buscando' : 'parado'
  })
