import type { Atendentes } from '../../shared/contrato'
import { abrirPastaDoApp } from '../maquina/pastas'

/** Models in three dimensions: so far only their pictures, and the folder in which the downloaded ones will lie. */
export const tresd = () =>
  ({
    TRESD_THUMB: async ({ url }) => (await import('../catalogo/logos')).capaDe(url),
    TRESD_ABRIR_PASTA: async () => ({ ok: await abrirPastaDoApp('tresd') }),
  }) satisfies Partial<Atendentes>
