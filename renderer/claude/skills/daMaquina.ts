// The skills of this machine, for the home screen and a site's panel. What was begun in one of the two goes on when it is
// closed.
import type { SkillBaixada, SkillDoCatalogo } from '../../../shared/registros/skills'
import { avisar } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'
import { Observavel } from '../../base/observavel'

/** Null until they have been read for the first time. */
export const daMaquina = new Observavel<readonly SkillBaixada[] | null>(null)
/** Ids of the catalog's skills that are being downloaded. */
export const aCaminho = new Observavel<readonly string[]>([])

export async function lerSkills(): Promise<void> {
  const lidas = await mivo.bibliotecaSkills.listar().catch(() => null)
  if (lidas) semPerderFoco(() => daMaquina.mudar(lidas))
  else avisar('não deu para ler as skills', 'erro')
}

/** Downloads a skill, and answers it once it is in the list. If that fails, the person is told. */
export async function trazer(skill: SkillDoCatalogo): Promise<SkillBaixada | undefined> {
  if (aCaminho.valor.includes(skill.id)) return
  aCaminho.mudar([...aCaminho.valor, skill.id])
  try {
    const feito = await mivo.bibliotecaSkills.baixar(skill)
    if (!feito.ok) return void avisar(feito.motivo || 'não deu para baixar', 'erro')
    await lerSkills()
    return daMaquina.valor?.find(({ id }) => id === feito.id)
  } catch {
    avisar('não deu para baixar', 'erro')
  } finally {
    aCaminho.mudar(aCaminho.valor.filter(id => id !== skill.id))
  }
}
