// What the person looks for among the templates.
import type { Envio } from '../../../shared/contrato'
import type { EstadoDosTemplates, PaginaDeTemplates } from '../../../shared/registros/templates'
import { avisar } from '../../base/avisos/avisos'
import { comoBusca, esperaDaBusca, useResposta } from '../../base/catalogo/useResposta'
import { Observavel } from '../../base/observavel'

export const POR_PAGINA = 24

export type Aba = 'populares' | 'catalogo' | 'baixados'
export const aba = new Observavel<Aba>('populares')

type Pedido = Envio<'MERCADO_MODELOS'>
/** What is chosen beside the cards. */
export type Escolha = Pick<Pedido, 'motor' | 'nicho' | 'casa' | 'soLivres'>

export const NENHUMA_ESCOLHA = { motor: '', nicho: '', casa: '' } as const

export const comoPedido = (texto: string, onde: Aba, escolha: Escolha): Omit<Pedido, 'pagina'> => ({
  ...escolha,
  busca: comoBusca(texto),
  // Downloaded templates show whatever their licence.
  soLivres: escolha.soLivres && onde !== 'baixados',
  soBaixados: onde === 'baixados',
  soCurados: onde === 'populares',
  porPagina: POR_PAGINA,
})

/** Null until the first answer. */
export function useTemplates(pedido: Pedido, estado: EstadoDosTemplates): PaginaDeTemplates | null {
  // The search is made again when one of these changes: there may be others to find, or more is known of one.
  const colecao = [estado.guardados, estado.baixadoEm, estado.baixados]
  return useResposta(JSON.stringify([pedido, colecao]), () => mivo.mercado.modelos(pedido), {
    esperaMs: esperaDaBusca(pedido.busca),
    aoFalhar: () => avisar('não deu para buscar os modelos', 'erro'),
  })
}
