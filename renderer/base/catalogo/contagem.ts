/*
 * Puts the size of a search result into words, and adds the stretch on show once there is more
 * than one page.
 */
import { enxuto } from '../../../shared/formatos'
import type { PaginaDeBusca } from '../../../shared/registros/catalogo'

/** "3.4k peças" */
export const quantos = (n: number, singular: string, plural: string): string =>
  `${enxuto(n)} ${n === 1 ? singular : plural}`

type Achados = Omit<PaginaDeBusca<unknown>, 'itens'>

/** What there is, and which part of it shows. */
export function contagem(
  { total, pagina, paginas }: Achados,
  porPagina: number,
  singular: string,
  plural: string,
): string {
  const todos = quantos(total, singular, plural)
  if (paginas < 2) return todos
  const antes = pagina * porPagina
  // Page 20, from 0, starts at 961; the total cuts its end from 1008 to 1000.
  return `${todos} · mostrando ${antes + 1}–${Math.min(antes + porPagina, total)}`
}
