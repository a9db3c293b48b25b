import { type FocusEvent, useRef, useState } from 'react'
import { useAoSair } from './aoSair'

/** What a control shows, and what it does with another value. */
export interface Ligacao {
  valor: string
  /** Answers whether the value was taken. */
  onMudar: (valor: string) => Promise<boolean>
}

const PAUSA_MS = 400

/**
 * While the person moves a control, step by step, it alone shows that; `onMudar` gets where it comes to rest. The pointer ends
 * a movement when it lets go. Keys go step by step: a run of them, or one that is held, is one movement, and ends when they
 * rest.
 */
export function useMovimento({ valor, onMudar }: Ligacao) {
  /** The value that shows until it has been taken, or refused. */
  const [movido, setMovido] = useState<string | null>(null)
  const aDizer = useRef<string | null>(null)
  const pausa = useRef(0)
  const tecla = useRef(false)

  function mover(novo: string): void {
    setMovido(novo)
    aDizer.current = novo
  }
  async function soltar(): Promise<void> {
    clearTimeout(pausa.current)
    const { current: novo } = aDizer
    if (novo === null) return
    aDizer.current = null
    await onMudar(novo)
    setMovido(atual => (atual === novo ? null : atual))
  }
  useAoSair(soltar)

  return {
    visto: movido ?? valor,
    mover,
    soltar,
    /** For a change that needs no movement: with a key down it's a step of one all the same. */
    escolher: (novo: string) => {
      mover(novo)
      if (!tecla.current) void soltar()
    },
    eventos: {
      onPointerUp: soltar,
      onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
        if (currentTarget.contains(relatedTarget)) return
        // A key that leads elsewhere is let go there.
        tecla.current = false
        void soltar()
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
