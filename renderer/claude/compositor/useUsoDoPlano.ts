import { useEffect } from 'react'
import type { UsoDoPlano } from '../../../shared/registros/uso'
import { Observavel, useObservavel } from '../../base/observavel'

const INTERVALO_MS = 60_000
/** How long after a turn's end the service tells what it has consumed. */
const DEPOIS_DO_TURNO_MS = 1_200

/** Kept for all sites, since it belongs to the account: the next site that opens begins with it. */
const uso = new Observavel<UsoDoPlano | null>(null)

/** How much of the plan is used up, kept fresh while a site is open and the window is seen. */
export function useUsoDoPlano(projectId: string): UsoDoPlano | null {
  useEffect(() => {
    let aberto = true
    function ler() {
      if (!aberto || document.hidden) return
      mivo.agent.uso(projectId).then(
        lido => aberto && uso.mudar(lido),
        () => undefined, // the last reading stays
      )
    }
    const relogio = setInterval(ler, INTERVALO_MS)
    const calar = mivo.agent.onEvent(evento => {
      if (evento.type === 'resultado') setTimeout(ler, DEPOIS_DO_TURNO_MS)
    })
    document.addEventListener('visibilitychange', ler)
    ler()
    return () => {
      aberto = false
      clearInterval(relogio)
      calar()
      document.removeEventListener('visibilitychange', ler)
    }
  }, [projectId])
  return useObservavel(uso)
}
