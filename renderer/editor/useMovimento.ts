import { type FocusEvent, useRef } from 'react'

const PAUSA_MS = 400

/**
 * The pointer ends a movement when it lets go. Keys go step by step: a run of them, or one that is held, is one movement,
 * and ends when they rest.
 */
export function useMovimento(soltar: () => void) {
  const pausa = useRef(0)
  const tecla = useRef(false)
  const agora = () => {
    clearTimeout(pausa.current)
    soltar()
  }
  return {
    /** Whether a key is down. */
    tecla,
    eventos: {
      onPointerUp: agora,
      onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
        if (!currentTarget.contains(relatedTarget)) agora()
      },
      onKeyDown: () => {
        clearTimeout(pausa.current)
        tecla.current = true
      },
      onKeyUp: () => {
        clearTimeout(pausa.current)
        tecla.current = false
        pausa.current = window.setTimeout(soltar, PAUSA_MS)
      },
    },
  }
}
