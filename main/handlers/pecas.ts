/*
 * Passes requests about UI pieces on to the gallery module, which is imported by the first request
 * that needs it. Later requests get the same loaded module, so whatever state it holds is shared
 * among them.
 */
import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../base/eventos'
import type { HandlerDeps } from './deps'

const galeria = () => import('../catalogos/pecas/pecas')

/** Requests about UI pieces. Those about site templates are in `templates.ts`. */
export const pecas = ({ mainWindow }: HandlerDeps) =>
  ({
    MERCADO_ESTADO: async () => (await galeria()).estado(),
    MERCADO_SINCRONIZAR: async () =>
      (await galeria()).sincronizar(progresso => enviar(mainWindow(), 'MERCADO_PROGRESSO', progresso)),
    MERCADO_ASSETS: async pedido => (await galeria()).buscar(pedido),
    MERCADO_PECA: async ({ id }) => (await galeria()).acharPeca(id),
  }) satisfies Partial<Atendentes>
