// Which of this machine's skills are switched on. The agent uses those without asking, so a skill that merely came with a
// site never counts as one, even if it has the name of one that was here before.
import { listar } from './biblioteca'

let ativas: ReadonlySet<string> = new Set()
let vez = 0

/** The ids of the skills that are on, as `atualizarSkillsDoMivo` last found them. */
export const skillsDoMivo = (): ReadonlySet<string> => ativas

export async function atualizarSkillsDoMivo(): Promise<void> {
  const minha = ++vez
  const skills = await listar()
  // When two calls overlap, the later one has read the newer state.
  if (minha === vez) ativas = new Set(skills.filter(({ ativa }) => ativa).map(({ id }) => id))
}
