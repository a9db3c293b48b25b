/*
 * Reads and sets chatW; the reply to a set is what layout.set resolves to.
 */
import type { Atendentes } from '../../shared/contrato'
import type { HandlerDeps } from './deps'

export const layout = ({ layout }: HandlerDeps) =>
  ({
    LAYOUT_GET: () => ({ chatW: layout.chatW }),
    LAYOUT_SET: async ({ chatW }) => ({ chatW: await layout.set(chatW) }),
  }) satisfies Partial<Atendentes>
