// One page of what is found. A late answer never takes the place of a newer one.
import { useEffect, useState } from 'react'
import { enxuto, formatarNumero } from '../../shared/formatos'
import type { PaginaDeBusca, PecaDaGaleria } from '../../shared/registros/mercado'
import { avisar } from '../avisos/avisos'
import { semPerderFoco } from '../controles/foco'

export const POR_PAGINA = 48
const ESPERA_DA_BUSCA_MS = 180
/** Who asks for more gets no answer. */
const MAX_BUSCA = 120

type Pedido = {
  texto: string
  tipo: string
  /** From 0. */
  pagina: number
  /** When the collection came: what was found before may be gone. */
  baixadoEm: string | null
}

/** Null until the first answer. What shows stays until the next one. */
export function usePecas({ texto, tipo, pagina, baixadoEm }: Pedido): PaginaDeBusca<PecaDaGaleria> | null {
  const [achadas, setAchadas] = useState<PaginaDeBusca<PecaDaGaleria> | null>(null)
  const busca = texto.trim().slice(0, MAX_BUSCA)
  // biome-ignore lint/correctness/useExhaustiveDependencies: again after a download
  useEffect(() => {
    let atual = true
    const perguntar = () =>
      mivo.mercado.assets({ busca, tipo, pagina, porPagina: POR_PAGINA }).then(
        lidas => atual && semPerderFoco(() => setAchadas(lidas)),
        () => atual && avisar('não deu para buscar as peças', 'erro'),
      )
    const espera = setTimeout(perguntar, busca ? ESPERA_DA_BUSCA_MS : 0)
    return () => {
      atual = false
      clearTimeout(espera)
    }
  }, [busca, tipo, pagina, baixadoEm])
  return achadas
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
