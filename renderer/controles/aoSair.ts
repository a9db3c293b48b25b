import { useEffect, useEffectEvent } from 'react'

/** For what a field still holds when it goes: with another choice, another screen, or the window's end. */
export function useAoSair(guardar: () => void): void {
  const sair = useEffectEvent(guardar)
  useEffect(() => {
    window.addEventListener('beforeunload', sair)
    return () => {
      window.removeEventListener('beforeunload', sair)
      sair()
    }
  }, [])
}
