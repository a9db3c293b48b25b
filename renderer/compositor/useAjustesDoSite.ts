import { useEffect, useState } from 'react'
import { FORCA_PADRAO } from '../../shared/forca'
import { MODELO_PADRAO } from '../../shared/modelos'
import type { ProjectSettings } from '../../shared/registros/sites'

const INICIAIS: ProjectSettings = { model: MODELO_PADRAO, forca: FORCA_PADRAO, budgetUsd: null, gastoUsd: 0 }

export type AjustesDoSite = ReturnType<typeof useAjustesDoSite>

/** The site's own model, strength, spending cap and what it has spent. A change shows before it is stored. */
export function useAjustesDoSite(projectId: string) {
  const [atuais, setAtuais] = useState(INICIAIS)

  useEffect(() => {
    mivo.settings.get(projectId).then(setAtuais, () => undefined)
  }, [projectId])
  useEffect(
    () =>
      mivo.agent.onEvent(evento => {
        if (evento.type === 'resultado')
          setAtuais(antes => ({ ...antes, gastoUsd: antes.gastoUsd + evento.custoDoTurnoUsd }))
      }),
    [],
  )

  function mudar(mudanca: Partial<Pick<ProjectSettings, 'model' | 'forca'>>) {
    setAtuais(antes => ({ ...antes, ...mudanca }))
    mivo.settings.set(projectId, mudanca).catch(() => undefined)
  }
  return { ...atuais, mudar }
}
