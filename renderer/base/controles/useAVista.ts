import { useLayoutEffect, useRef } from 'react'

/** Brings into sight what has just come, which may be below what shows of the panel. */
export function useAVista<T extends HTMLElement>() {
  const elemento = useRef<T>(null)
  useLayoutEffect(() => {
    elemento.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  return elemento
}
