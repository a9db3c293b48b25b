import type { Atendentes } from '../../shared/contrato'
import type { HandlerDeps } from './deps'

/** The page may store and remove a secret and see its hint; no request answers a value. */
export const secrets = ({ secrets }: HandlerDeps) =>
  ({
    SECRETS_STATUS: () => secrets.status(),
    SECRETS_SET: ({ key, value }) => secrets.set(key, value),
    SECRETS_CLEAR: ({ key }) => secrets.clear(key),
  }) satisfies Partial<Atendentes>
