import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../eventos'
import type { HandlerDeps } from './deps'

export const theme = ({ theme, mainWindow }: HandlerDeps) =>
  ({
    THEME_GET: () => ({ preference: theme.preference, resolved: theme.resolved }),
    THEME_SET: async ({ preference }) => {
      const resolved = await theme.set(preference)
      enviar(mainWindow(), 'THEME_CHANGED', resolved)
      return resolved
    },
  }) satisfies Partial<Atendentes>
