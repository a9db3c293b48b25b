import { useObservavel } from '../../base/observavel'
import type { Conversa } from '../chat/conversa'

/** What the Studio last asked the agent to draw, and whether the agent is at it. */
export function useDesenho(conversa: Conversa) {
  const trabalhando = useObservavel(conversa.trabalhando)
  const desenho = useObservavel(conversa.desenho)
  const acabou = !!desenho && Number.isFinite(desenho.ate)
  return { desenho, acabou, desenhando: trabalhando && !!desenho && !acabou }
}
