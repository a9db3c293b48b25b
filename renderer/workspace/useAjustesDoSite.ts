import { useEffect, useState } from 'react'
import { FORCA_PADRAO } from '../../shared/forca'
import { MODELO_PADRAO } from '../../shared/modelos'
import type { ProjectSettings } from '../../shared/registros/sites'

const INICIAIS: ProjectSettings = { model: MODELO_PADRAO, forca: FORCA_PADRAO, budgetUsd: null, gastoUsd: 0 }

/** The site's own model, strength, spending cap and what it has spent. A change shows before it is stored. */
export function useAjustesDoSite(id: string) {
  const [atuais, setAtuais] = useState(INICIAIS)
  useEffect(() => {
    mivo.settings.get(id).then(setAtuais, () => undefined)
  }, [id])

  return {
    atuais,
    mudar(mudanca: Partial<Pick<ProjectSettings, 'model' | 'forca'>>) {
      setAtuais(antes => ({ ...antes, ...mudanca }))
      mivo.settings.set(id, mudanca).catch(() => undefined)
    },
    somarGasto: (usd: number) => setAtuais(antes => ({ ...antes, gastoUsd: antes.gastoUsd + usd })),
  }
}
