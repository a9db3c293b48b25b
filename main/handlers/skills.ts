import type { Atendentes } from '../../shared/contrato'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { atualizarSkillsDoMivo } from '../claude/skills/ativas'
import { alternar, desinstalar, listar, semear } from '../claude/skills/biblioteca'
import { listarSkills, SKILLS } from '../claude/skills/embutidas'
import { espelharNoProjeto } from '../claude/skills/espelharNoSite'
import type { HandlerDeps } from './deps'

/** Brings along what reads a skill's header, which a start of the application can do without. */
const baixador = () => import('../claude/skills/baixar')

/** Brings all sites up to date. One that can't be reached now gets its skills when it is opened. */
async function valerEmTodos({ manifest, sites, runtimes }: HandlerDeps): Promise<void> {
  // A skill that was switched off may be used no more, however long the last site takes to hear of it.
  await atualizarSkillsDoMivo()
  for (const { id } of manifest.registros())
    try {
      await sites.naVez(id, ({ realRoot }) => espelharNoProjeto(realRoot))
      await runtimes.get(id)?.relerSkills()
    } catch {}
}

export const skills = (deps: HandlerDeps) => {
  const { sites, secrets, runtimes } = deps
  return {
    SKILLS_CATALOGO: async () => [...SKILLS],

    SKILLS_LIST: ({ projectId }) => sites.olhar(projectId, ({ realRoot }) => listarSkills(realRoot)),

    SKILLS_TOGGLE: async ({ projectId, skillId, on }) => {
      await exigeCredencial(secrets)
      await sites.olhar(projectId, semear)
      await alternar(skillId, on)
      await valerEmTodos(deps)
      await runtimes.dispose(projectId)
    },

    BIBLIOTECA_SKILLS_LISTAR: async () => {
      await semear()
      return listar()
    },

    BIBLIOTECA_SKILLS_BAIXAR: async skill => (await baixador()).baixarSkill(skill),

    BIBLIOTECA_SKILLS_ALTERNAR: async ({ id, ativa }) => {
      await alternar(id, ativa)
      await valerEmTodos(deps)
      return { ok: true }
    },

    BIBLIOTECA_SKILLS_DESINSTALAR: async ({ id }) => {
      await desinstalar(id).finally(() => valerEmTodos(deps))
      return { ok: true }
    },
  } satisfies Partial<Atendentes>
}
