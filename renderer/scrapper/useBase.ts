import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { EstadoDoScrapper, GrupoDeNichos, Lead } from '../../shared/registros/scrapper'
import { avisar } from '../avisos/avisos'
import { semPerderFoco } from '../controles/foco'
import { estaRodando, progresso } from './busca'

/** What the main process keeps for the Scrapper. It is read again after each search, also after one begun on an earlier visit. */
export function useBase(aoAcharLeads: () => void) {
  const [estado, setEstado] = useState<EstadoDoScrapper | null>(null)
  const [leads, setLeads] = useState<readonly Lead[] | null>(null)
  const [grupos, setGrupos] = useState<readonly GrupoDeNichos[]>([])
  /** The last reading, at least in part. */
  const [falhou, setFalhou] = useState(false)
  const leituras = useRef(0)
  /** Since the last reading began: it may still bring them. */
  const apagados = useRef(new Set<string>())

  const recarregar = useCallback(async () => {
    const esta = ++leituras.current
    apagados.current.clear()
    const mostrar = (mudar: () => void) => esta === leituras.current && semPerderFoco(mudar)
    const { scrapper } = mivo
    try {
      // The map waits for this alone: tens of thousands of leads take a while to get here.
      const estado = await scrapper.estado()
      mostrar(() => setEstado(estado))
      const leads = await scrapper.leads()
      mostrar(() => {
        setLeads(leads.filter(({ id }) => !apagados.current.has(id)))
        setFalhou(false)
      })
    } catch {
      mostrar(() => setFalhou(true))
    }
  }, [])

  const achou = useEffectEvent(aoAcharLeads)
  useEffect(() => {
    void recarregar()
    mivo.scrapper.nichos().then(setGrupos, () => undefined)
    return progresso.ouvir(async () => {
      const { valor } = progresso
      if (estaRodando(valor)) return
      await recarregar()
      if (valor?.achados) achou()
    })
  }, [recarregar])

  /** The board follows at once: reading tens of thousands again takes a while. */
  async function apagar(ids: readonly string[]) {
    const fora = apagados.current
    for (const id of ids) fora.add(id)
    setLeads(antes => antes?.filter(({ id }) => !fora.has(id)) ?? null)
    try {
      await mivo.scrapper.apagar([...ids])
    } catch {
      avisar('não deu para apagar', 'erro')
      await recarregar()
    }
  }

  return { estado, leads, grupos, falhou, recarregar, apagar }
}
