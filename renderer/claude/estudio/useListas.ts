import { useCallback, useEffect, useRef, useState } from 'react'
import type { Estudo, EstudoGuardado, ReferenciaDoEstudio } from '../../../shared/registros/estudio'
import { semPerderFoco } from '../../base/controles/foco'

interface Listas {
  /** Null until they have been read. */
  estudos: readonly Estudo[] | null
  referencias: readonly ReferenciaDoEstudio[]
  guardados: readonly EstudoGuardado[]
  falhou: boolean
}

const NADA: Listas = { estudos: null, referencias: [], guardados: [], falhou: false }

const ou = <T>(lista: Promise<T>) => lista.catch(() => null)

/** What the Studio has of the site and of this machine. A list that can't be read leaves the last one on the screen. */
export function useListas(projectId: string, trabalhando: boolean) {
  const [listas, setListas] = useState(NADA)
  const leituras = useRef(0)

  const recarregar = useCallback(async () => {
    const esta = ++leituras.current
    const { estudio } = mivo
    const [estudos, referencias, guardados] = await Promise.all([
      ou(estudio.estudos(projectId)),
      ou(estudio.referencias(projectId)),
      ou(estudio.modelos()),
    ])
    if (esta !== leituras.current) return
    semPerderFoco(() =>
      setListas(antes => ({
        estudos: estudos ?? antes.estudos,
        referencias: referencias ?? antes.referencias,
        guardados: guardados ?? antes.guardados,
        falhou: !estudos,
      })),
    )
  }, [projectId])

  // When a turn ends, there may be new studies.
  // biome-ignore lint/correctness/useExhaustiveDependencies: that is when
  useEffect(() => void recarregar(), [recarregar, trabalhando])
  return { ...listas, recarregar }
}
