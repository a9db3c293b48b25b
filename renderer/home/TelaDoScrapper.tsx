import { type ComponentProps, useEffect, useState } from 'react'

type Modulo = typeof import('../scrapper/Scrapper')

/** It comes with the first visit, as nobody else needs its map. React's own `lazy` would keep it back for 300 ms. */
let modulo: Modulo | undefined

export function TelaDoScrapper(props: ComponentProps<Modulo['Scrapper']>) {
  const [vindo, setVindo] = useState(modulo)
  useEffect(() => {
    if (modulo) return
    void import('../scrapper/Scrapper').then(novo => {
      modulo = novo
      setVindo(novo)
    })
  }, [])
  return vindo && <vindo.Scrapper {...props} />
}
