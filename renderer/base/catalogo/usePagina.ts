import { useState } from 'react'

/** The page that shows, from 0, and how to turn it. Another search, told by its key, begins at its first one. */
export function usePagina(chave: string) {
  const [virada, setVirada] = useState({ chave, pagina: 0 })
  const pagina = virada.chave === chave ? virada.pagina : 0
  return [pagina, (para: number) => setVirada({ chave, pagina: para })] as const
}
