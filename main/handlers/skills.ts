import type { Atendentes } from '../../shared/contrato'
import { listarSkills } from '../skills/embutidas'
import type { HandlerDeps } from './deps'

export const skills = ({ manifest }: HandlerDeps) =>
  ({
    SKILLS_LIST: async ({ projectId }) => listarSkills((await manifest.verify(projectId)).realRoot),
  }) satisfies Partial<Atendentes>
