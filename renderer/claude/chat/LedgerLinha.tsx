import { memo } from 'react'
import type { LedgerEntry } from '../../../shared/registros/agente'
import './ledger.css'

/** One step of the agent: what it did, to what, and the checkpoint that it led to. */
export const LedgerLinha = memo(({ entry }: { entry: LedgerEntry }) => (
  <div className={`ledger-linha ledger-${entry.severity}`}>
    <span className="ledger-verbo">{entry.verb}</span>{' '}
    <span className="ledger-alvo">
      {entry.target}
      {entry.downstreamOfExternal && (
        <>
          {' '}
          <span className="ledger-externo" data-dica="depois de conteúdo externo entrar no contexto">
            externo
          </span>
        </>
      )}
    </span>{' '}
    {entry.checkpoint && <span className="ledger-ponto">{entry.checkpoint}</span>}
  </div>
))
