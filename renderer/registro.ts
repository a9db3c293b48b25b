// Lines of the activity ledger, kept from the moment the page loads: the application sends what happened before that
// only once, whichever screen is showing.
import { useSyncExternalStore } from 'react'
import type { LedgerEntry } from '../shared/registros/agente'

const MAX_LINHAS = 5_000

let linhas: readonly LedgerEntry[] = []
const ouvintes = new Set<() => void>()

export function acompanharRegistro(): void {
  mivo.agent.onLedger(linha => {
    linhas = [...linhas.slice(1 - MAX_LINHAS), linha]
    for (const avisar of ouvintes) avisar()
  })
}

export const useRegistro = () =>
  useSyncExternalStore(
    ouvinte => {
      ouvintes.add(ouvinte)
      return () => ouvintes.delete(ouvinte)
    },
    () => linhas,
  )
