// One page of what is found.
import { enxuto, formatarNumero } from '../../shared/formatos'
import type { PaginaDeBusca, PecaDaGaleria } from '../../shared/registros/mercado'
import { avisar } from '../avisos/avisos'
import { comoBusca, useResposta } from '../catalogo/useResposta'

export const POR_PAGINA = 48
const ESPERA_DA_BUSCA_MS = 180

type Pedido = {
  texto: string
  tipo: string
  /** From 0. */
  pagina: number
  /** When the collection came: what was found before may be gone. */
  baixadoEm: string | null
}

/** Null until the first answer. */
export function usePecas({ texto, tipo, pagina, baixadoEm }: Pedido): PaginaDeBusca<PecaDaGaleria> | null {
  const pedido = { busca: comoBusca(texto), tipo, pagina, porPagina: POR_PAGINA }
  return useResposta(JSON.stringify([pedido, baixadoEm]), () => mivo.mercado.assets(pedido), {
    esperaMs: pedido.busca ? ESPERA_DA_BUSCA_MS : 0,
    aoFalhar: () => avisar('não deu para buscar as peças', 'erro'),
  })
}

/** What there is, and which part of it shows. */
export function contagem({ total, pagina, paginas }: Omit<PaginaDeBusca<unknown>, 'itens'>): string {
  const todas = `${enxuto(total)} ${total === 1 ? 'peça' : 'peças'}`
  if (paginas < 2) return todas
  const antes = pagina * POR_PAGINA
  return `${todas} · mostrando ${antes + 1}–${Math.min(antes + POR_PAGINA, total)}`
}

/** Said where everything is listed. */
export const deFora = (semCss: number): string =>
  semCss ? ` · ${formatarNumero(semCss)} de Tailwind ficaram de fora (precisam do Tailwind no site)` : ''
