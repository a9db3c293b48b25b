import type { PaginaDeBusca } from '../../../shared/registros/catalogo'

/** One page of what a search has found. A page beyond the last one is the last one. */
export function paginar<Item>(
  achados: readonly Item[],
  { pagina, porPagina }: { pagina: number; porPagina: number },
): PaginaDeBusca<Item> {
  const paginas = Math.max(1, Math.ceil(achados.length / porPagina))
  const esta = Math.min(pagina, paginas - 1)
  const itens = achados.slice(esta * porPagina, (esta + 1) * porPagina)
  return { total: achados.length, pagina: esta, paginas, itens }
}
