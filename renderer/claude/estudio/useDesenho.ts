import { useObservavel } from '../../base/observavel'
import type { Conversa } from '../chat/conversa'

/** What the agent was asked to draw last, and whether it's at it. */
export function useDesenho(conversa: Conversa) {
  const trabalhando = useObservavel(conversa.trabalhando)
  const desenho = useObservavel(conversa.desenho)
  const acabou = !!desenho && Number.isFinite(desenho.ate)
  return { desenho, acabou, desenhando: trabalhando && !!desenho && !acabou }
}
