import type { Atendentes } from '../../shared/contrato'
import type { HandlerDeps } from './deps'

/** The page may store and remove a secret and see its hint; no request answers a value. */
export const secrets = ({ secrets, runtimes }: HandlerDeps) =>
  ({
    SECRETS_STATUS: () => secrets.status(),
    SECRETS_SET: ({ key, value }) => secrets.set(key, value),
    SECRETS_CLEAR: async ({ key }) => {
      await secrets.clear(key)
      // A connector keeps what it was given as long as the agent runs.
      if (key.startsWith('mcp.')) await runtimes.disposeAll()
    },
  }) satisfies Partial<Atendentes>
