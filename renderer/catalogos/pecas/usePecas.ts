// Searches the pieces, page by page.
import { formatarNumero } from '../../../shared/formatos'
import type { PaginaDeBusca } from '../../../shared/registros/catalogo'
import type { PecaDaGaleria } from '../../../shared/registros/pecas'
import { avisar } from '../../base/avisos/avisos'
import { comoBusca, esperaDaBusca, useResposta } from '../../base/catalogo/useResposta'

export const POR_PAGINA = 48

type Pedido = {
  texto: string
  tipo: string
  /** Counted from 0. */
  pagina: number
  /** When the collection came: what was found before may be gone. */
  baixadoEm: string | null
}

/** Null until the first answer. */
export function usePecas({ texto, tipo, pagina, baixadoEm }: Pedido): PaginaDeBusca<PecaDaGaleria> | null {
  const pedido = { busca: comoBusca(texto), tipo, pagina, porPagina: POR_PAGINA }
  return useResposta(JSON.stringify([pedido, baixadoEm]), () => mivo.mercado.assets(pedido), {
    esperaMs: esperaDaBusca(pedido.busca),
    aoFalhar: () => avisar('não deu para buscar as peças', 'erro'),
  })
}

/** Told beside the number of all pieces: how many were left out. */
export const deFora = (semCss: number): string =>
  semCss ? ` · ${formatarNumero(semCss)} de Tailwind ficaram de fora (precisam do Tailwind no site)` : ''
