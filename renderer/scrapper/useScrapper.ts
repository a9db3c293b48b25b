import { useCallback, useEffect, useRef, useState } from 'react'
import { todasAsPartes } from '../../shared/partes'
import type { EstadoDoScrapper, GrupoDeNichos, LeadNaTela } from '../../shared/registros/scrapper'
import { semPerderFoco } from '../base/controles/foco'
import { emAnalise } from './analise/analises'
import { estaRodando, progresso } from './busca/busca'
import { apagar as apagarLead, voltas } from './leads/apagar'
import { type LeadMudado, mudado } from './lote'
import { irPara, lugar } from './lugar'

/** What has changed of leads, by their ids; null for deleted ones. */
type Mudados = ReadonlyMap<string, LeadMudado | null>

/** The leads as they are now, the best opportunities first. */
const comMudados = (leads: readonly LeadNaTela[], mudados: Mudados): readonly LeadNaTela[] =>
  leads
    .flatMap(lead => {
      const mudou = mudados.get(lead.id)
      return mudou === null ? [] : mudou ? { ...lead, ...mudou } : lead
    })
    .sort((a, b) => b.score - a.score)

/** What the main process keeps for the Scrapper. It is read again after each search, also after one begun on an earlier visit. */
export function useScrapper() {
  const [estado, setEstado] = useState<EstadoDoScrapper | null>(null)
  const [leads, setLeads] = useState<readonly LeadNaTela[] | null>(null)
  const [grupos, setGrupos] = useState<readonly GrupoDeNichos[]>([])
  /** Whether the last reading failed, at least in part. */
  const [falhou, setFalhou] = useState(false)
  const leituras = useRef(0)
  /** What has changed since the last reading began, which may still bring leads as they were. */
  const mudados = useRef(new Map<string, LeadMudado | null>())

  const recarregar = useCallback(async () => {
    const esta = ++leituras.current
    mudados.current.clear()
    const mostrar = (mudar: () => void) => esta === leituras.current && semPerderFoco(mudar)
    const { scrapper } = mivo
    try {
      // Read first, as the map waits for this alone: tens of thousands of leads take a while to get here.
      const estado = await scrapper.estado()
      mostrar(() => setEstado(estado))
      const leads = (await todasAsPartes(scrapper.leadsNaTela)).flatMap(({ leads }) => leads)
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
  const mudar = useCallback((novos: Mudados) => {
    if (!novos.size) return
    for (const [id, mudou] of novos)
      mudados.current.set(id, mudou && { ...mudados.current.get(id), ...mudou })
    semPerderFoco(() => setLeads(antes => antes && comMudados(antes, novos)))
  }, [])

  /**
   * What would move cards, as an analysis does. It waits until the pointer has left the board, or a click would meet another
   * lead, unless the person has asked for that very analysis. All else that is known of a lead shows at once.
   */
  const esperam = useRef(new Map<string, LeadMudado>())
  const arrumar = useCallback(() => {
    mudar(esperam.current)
    esperam.current = new Map()
  }, [mudar])
  useEffect(
    () =>
      mudado.ouvir(() => {
        const mudou = mudado.valor!
        const { score, temSite, ...parado } = mudou
        const { id } = mudou
        const espera =
          score !== undefined &&
          !emAnalise.valor.includes(id) &&
          document.querySelector('.leads-quadro:hover') !== null
        if (espera) esperam.current.set(id, { id, score, temSite })
        mudar(new Map([[id, espera ? parado : mudou]]))
      }),
    [mudar],
  )

  const apagar = useCallback(
    (lead: LeadNaTela) => {
      esperam.current.delete(lead.id)
      mudar(new Map([[lead.id, null]]))
      void apagarLead(lead)
    },
    [mudar],
  )

  return { estado, leads, grupos, falhou, recarregar, arrumar, apagar }
}
