import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../eventos'
import type { HandlerDeps } from './deps'

const pecas = () => import('../pecas/pecas')

export const mercado = ({ mainWindow }: HandlerDeps) =>
  ({
    MERCADO_ESTADO: async () => (await pecas()).estado(),
    MERCADO_SINCRONIZAR: async () =>
      (await pecas()).sincronizar(progresso => enviar(mainWindow(), 'MERCADO_PROGRESSO', progresso)),
    MERCADO_ASSETS: async pedido => (await pecas()).buscar(pedido),
    MERCADO_PECA: async ({ id }) => (await pecas()).acharPeca(id),
  }) satisfies Partial<Atendentes>
