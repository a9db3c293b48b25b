import { useEffectEvent, useLayoutEffect } from 'react'

/** Keeps what a field still holds when it goes: with another choice, another screen, the window's end. */
export function useAoSair(guardar: () => void): void {
  const sair = useEffectEvent(guardar)
  // With a whole screen the other effects end from the outside in, and what the field belongs to would be gone.
  useLayoutEffect(() => {
    window.addEventListener('beforeunload', sair)
    return () => {
      window.removeEventListener('beforeunload', sair)
      sair()
    }
  }, [])
}
