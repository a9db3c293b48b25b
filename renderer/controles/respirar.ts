import { type RefObject, useLayoutEffect } from 'react'

const RESPIRO_MS = 400

/**
 * For what opens, or changes when an answer comes. The second click of a double one is meant for what was there, not for what
 * has just come under the pointer.
 */
export function useRespiro(caixa: RefObject<Element | null>, conteudo?: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: again with each content
  useLayoutEffect(() => {
    caixa.current?.animate([{ pointerEvents: 'none' }, { pointerEvents: 'none' }], RESPIRO_MS)
  }, [caixa, conteudo])
}
