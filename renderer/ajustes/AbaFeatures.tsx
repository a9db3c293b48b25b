/*
 * Returns null whichever features it is handed, so nothing is drawn.
 */
import type { Ajustes } from '../../shared/registros/aplicacao'

export const AbaFeatures = (_: { ligadas: Ajustes['features'] }) => null
