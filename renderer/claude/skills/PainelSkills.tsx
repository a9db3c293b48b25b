import { useEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import type { SkillDoCatalogo } from '../../../shared/registros/skills'
import { avisar } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'
import { Painel } from '../../base/controles/Painel'
import { useObservavel } from '../../base/observavel'
import { CatalogoSkills } from './CatalogoSkills'
import { daMaquina, lerSkills, trazer } from './daMaquina'
import { lugarDaSkill, SkillsDaMaquina } from './SkillsDaMaquina'

const ABAS = [
  { id: 'biblioteca', texto: 'biblioteca' },
  { id: 'explorar', texto: 'explorar' },
] as const

/** The skills of this machine, which the agent of every site uses, and the public ones to take more from. */
export function PainelSkills({ onFechar }: { onFechar: () => void }) {
  const [aba, setAba] = useState<(typeof ABAS)[number]['id']>('biblioteca')
  const skills = useObservavel(daMaquina)
  /** Ids of the skills that have come since the panel was opened, the last one first. */
  const [novas, setNovas] = useState<readonly string[]>([])

  useEffect(() => void lerSkills(), [])

  async function baixar(skill: SkillDoCatalogo) {
    const botao = document.activeElement
    const nova = await trazer(skill)
    if (!nova) return
    avisar(`"${nova.nome}" está na biblioteca — ${nova.ativa ? 'já ativa' : 'ative para o agente usar'}`)
    // The focus goes to the new skill only if the person has waited for it. Who has begun something else, such as another
    // search, goes on with that.
    const esperou = document.activeElement === botao
    flushSync(() => {
      setNovas(ids => [nova.id, ...ids.filter(id => id !== nova.id)])
      if (esperou) setAba('biblioteca')
    })
    if (esperou) lugarDaSkill(nova.id)?.focus()
  }

  return (
    <Painel
      titulo="skills"
      subtitulo="ficam na máquina; ativas valem em todos os projetos"
      abas={{ abas: ABAS, atual: aba, onTrocar: setAba }}
      onFechar={onFechar}
    >
      {aba === 'biblioteca' && skills && (
        <SkillsDaMaquina
          skills={skills}
          novas={novas}
          onExplorar={() => semPerderFoco(() => setAba('explorar'))}
        />
      )}
      {aba === 'explorar' && <CatalogoSkills onBaixar={baixar} />}
    </Painel>
  )
}
