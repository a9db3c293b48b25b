import type { Atendentes } from '../../shared/contrato'
import { ehDeConexao } from '../../shared/segredos'
import type { HandlerDeps } from './deps'

/** The page may store and remove a secret and see its hint; no request answers a value. */
export const secrets = ({ secrets, runtimes }: HandlerDeps) => {
  /** Has a connector's secret take effect: a running agent's connectors keep what they were given. */
  const valer = async (key: string) => {
    if (ehDeConexao(key)) await runtimes.disposeAll()
  }
  return {
    SECRETS_STATUS: () => secrets.status(),
    SECRETS_SET: async ({ key, value }) => {
      const modo = await secrets.set(key, value)
      await valer(key)
      return modo
    },
    SECRETS_CLEAR: async ({ key }) => {
      await secrets.clear(key)
      await valer(key)
    },
  } satisfies Partial<Atendentes>
}
