import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { EstadoDoScrapper, GrupoDeNichos, Lead } from '../../shared/registros/scrapper'
import { semPerderFoco } from '../base/controles/foco'
import { emAnalise } from './analise/analises'
import { estaRodando, progresso } from './busca/busca'
import { apagar as apagarLead, voltas } from './leads/apagar'
import { mudado } from './lote'
import { irPara, lugar } from './lugar'

/** The leads with those that have changed, the best opportunities first. */
const comMudados = (leads: readonly Lead[], mudados: ReadonlyMap<string, Lead | null>): readonly Lead[] =>
  leads
    .flatMap(lead => mudados.get(lead.id) ?? (mudados.has(lead.id) ? [] : lead))
    .sort((a, b) => b.score - a.score)

/** What the main process keeps for the Scrapper. It is read again after each search, also after one begun on an earlier visit. */
export function useScrapper() {
  const [estado, setEstado] = useState<EstadoDoScrapper | null>(null)
  const [leads, setLeads] = useState<readonly Lead[] | null>(null)
  const [grupos, setGrupos] = useState<readonly GrupoDeNichos[]>([])
  /** Whether the last reading failed, at least in part. */
  const [falhou, setFalhou] = useState(false)
  const leituras = useRef(0)
  /**
   * Leads that have changed since the last reading began, which may still bring them as they were; null for
   * deleted ones.
   */
  const mudados = useRef(new Map<string, Lead | null>())

  const recarregar = useCallback(async () => {
    const esta = ++leituras.current
    mudados.current.clear()
    const mostrar = (mudar: () => void) => esta === leituras.current && semPerderFoco(mudar)
    const { scrapper } = mivo
    try {
      // Read first, as the map waits for this alone: tens of thousands of leads take a while to get here.
      const estado = await scrapper.estado()
      mostrar(() => setEstado(estado))
      const leads = await scrapper.leads()
      mostrar(() => {
        setLeads(comMudados(leads, mudados.current))
        setFalhou(false)
      })
    } catch {
      mostrar(() => setFalhou(true))
    }
  }, [])

  useEffect(() => {
    void recarregar()
    mivo.scrapper.nichos().then(setGrupos, () => undefined)
    return progresso.ouvir(async () => {
      const { valor } = progresso
      if (estaRodando(valor)) return
      await recarregar()
      // Whoever has gone on to the messages meanwhile is left there.
      if (valor?.achados && lugar.valor.aba === 'buscar') semPerderFoco(() => irPara('leads'))
    })
  }, [recarregar])
  useEffect(() => voltas.ouvir(recarregar), [recarregar])

  /** Shows a change on the board at once, without reading tens of thousands of leads again. */
  const mudar = useCallback((novos: readonly (readonly [string, Lead | null])[]) => {
    if (!novos.length) return
    for (const [id, lead] of novos) mudados.current.set(id, lead)
    const agora = new Map(novos)
    semPerderFoco(() => setLeads(antes => antes && comMudados(antes, agora)))
  }, [])

  /**
   * Analysed leads whose cards will move. They wait until the pointer has left the board, or a click would meet another
   * lead, unless the person has asked for that very analysis.
   */
  const esperam = useRef<Lead[]>([])
  const mostrarAnalisados = useCallback(
    () => mudar(esperam.current.splice(0).map(lead => [lead.id, lead])),
    [mudar],
  )
  const aoMudar = useEffectEvent((lead: Lead) => {
    const move = leads?.find(({ id }) => id === lead.id)?.score !== lead.score
    if (move && !emAnalise.valor.includes(lead.id) && document.querySelector('.leads-quadro:hover'))
      esperam.current.push(lead)
    else mudar([[lead.id, lead]])
  })
  useEffect(() => mudado.ouvir(() => aoMudar(mudado.valor!)), [])

  const apagar = useCallback(
    (lead: Lead) => {
      mudar([[lead.id, null]])
      void apagarLead(lead)
    },
    [mudar],
  )

  return { estado, leads, grupos, falhou, recarregar, mostrarAnalisados, apagar }
}
