import type { Atendentes } from '../../shared/contrato'
import { conexaoDoSegredo } from '../../shared/segredos'
import type { HandlerDeps } from './deps'

/**
 * The page may store and remove a secret and see its hint; no request answers a value. A running agent's connectors keep what
 * they were given, so a change of theirs asks for another agent.
 */
export const secrets = ({ secrets, runtimes }: HandlerDeps) =>
  ({
    SECRETS_STATUS: () => secrets.status(),
    SECRETS_SET: async ({ key, value }) => {
      const modo = await secrets.set(key, value)
      if (conexaoDoSegredo(key)) await runtimes.renovar()
      return modo
    },
    SECRETS_CLEAR: async ({ key }) => {
      await secrets.clear(key)
      const conexao = conexaoDoSegredo(key)
      if (conexao) await runtimes.tirarConexao(conexao)
    },
  }) satisfies Partial<Atendentes>
