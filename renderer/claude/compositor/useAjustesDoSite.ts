/*
 * Reads a site's settings through `mivo.settings` and keeps them in component state, beside how
 * far that reading has got. An edit goes to the state first and to the store after; one that the
 * store refuses is undone by reading the stored values again.
 */
import { useCallback, useEffect, useState } from 'react'
import { FORCA_PADRAO } from '../../../shared/forca'
import { MODELO_PADRAO } from '../../../shared/modelos'
import type { ProjectSettings } from '../../../shared/registros/sites'
import { naoGuardou } from '../../aplicativo/ajustes/ajustes'
import { avisar } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'

const INICIAIS: ProjectSettings = { model: MODELO_PADRAO, forca: FORCA_PADRAO, budgetUsd: null, gastoUsd: 0 }

export type AjustesDoSite = ReturnType<typeof useAjustesDoSite>

/** The site's own model, strength, spending cap and what it has spent. A change shows before it is stored. */
export function useAjustesDoSite(projectId: string) {
  const [atuais, setAtuais] = useState(INICIAIS)
  const [leitura, setLeitura] = useState<'lendo' | 'lidos' | 'falhou'>('lendo')

  const ler = useCallback(async () => {
    const lidos = await mivo.settings.get(projectId).catch(() => null)
    semPerderFoco(() => {
      // A failed reading leaves the values as they were, at first the defaults, so only `leitura`
      // tells them from stored ones.
      if (lidos) setAtuais(lidos)
      setLeitura(lidos ? 'lidos' : 'falhou')
    })
  }, [projectId])
  useEffect(() => void ler(), [ler])
  useEffect(
    () =>
      mivo.agent.onEvent(evento => {
        if (evento.type === 'resultado')
          setAtuais(antes => ({ ...antes, gastoUsd: antes.gastoUsd + evento.custoDoTurnoUsd }))
      }),
    [],
  )

  async function mudar(mudanca: Partial<Omit<ProjectSettings, 'gastoUsd'>>) {
    // Starts from the latest state, so a cost that was added since the last render isn't lost.
    setAtuais(antes => ({ ...antes, ...mudanca }))
    try {
      await mivo.settings.set(projectId, mudanca)
    } catch (erro) {
      // The cap is the only setting that the person can put out of bounds.
      if ((erro as Error).message === 'E_SCHEMA') avisar('o teto vai até 10.000 dólares', 'erro')
      else naoGuardou()
      // The state already holds the refused value, and this replaces it with the stored one.
      await ler()
    }
  }
  return { ...atuais, leitura, ler, mudar }
}
