// Where to look when nothing is typed: families of shelves, the same as long as the application runs.
import type { FamiliaDe3D } from '../../../shared/registros/tresd'
import { Observavel } from '../../base/observavel'

/** Empty until they have been read. */
export const familias = new Observavel<readonly FamiliaDe3D[]>([])

export async function lerFamilias(): Promise<void> {
  if (!familias.valor.length) familias.mudar(await mivo.tresd.prateleiras().catch(() => []))
}

export const quantasPrateleiras = (todas: readonly FamiliaDe3D[]): number =>
  todas.reduce((soma, { subs }) => soma + subs.length, 0)
