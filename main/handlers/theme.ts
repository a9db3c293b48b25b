import type { Atendentes } from '../../shared/contrato'
import type { HandlerDeps } from './deps'

/** The page learns of a new look from the system's own event, whoever asked for it. */
export const theme = ({ theme }: HandlerDeps) =>
  ({
    THEME_GET: () => ({ preference: theme.preference, resolved: theme.resolved }),
    THEME_SET: ({ preference }) => theme.set(preference),
  }) satisfies Partial<Atendentes>
