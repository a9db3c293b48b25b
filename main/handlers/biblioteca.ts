import type { Atendentes } from '../../shared/contrato'
import { prateleirasDeConexoes } from '../conexoes/prateleiras'
import { PRATELEIRAS_DE_SKILLS } from '../skills/embutidas'

export const biblioteca = () =>
  ({
    BIBLIOTECA_PRATELEIRAS: async () => ({
      assets: [],
      mockups: [],
      templates: [],
      conexoes: prateleirasDeConexoes(),
      skills: PRATELEIRAS_DE_SKILLS,
    }),
  }) satisfies Partial<Atendentes>
