import { useEffect, useState } from 'react'
import type { SkillBaixada, SkillDoCatalogo } from '../../shared/registros/skills'
import { avisar } from '../avisos/avisos'
import { Painel } from '../controles/Painel'
import { CatalogoSkills } from './CatalogoSkills'
import { SkillsDaMaquina } from './SkillsDaMaquina'

const ABAS = [
  { id: 'biblioteca', texto: 'biblioteca' },
  { id: 'explorar', texto: 'explorar' },
] as const

/** The skills of this machine, which the agent of every site uses, and the public ones to take more from. */
export function PainelSkills({ onFechar }: { onFechar: () => void }) {
  const [aba, setAba] = useState<(typeof ABAS)[number]['id']>('biblioteca')
  const [skills, setSkills] = useState<SkillBaixada[] | null>(null)

  const ler = async () => setSkills(await mivo.bibliotecaSkills.listar())
  useEffect(() => {
    mivo.bibliotecaSkills.listar().then(setSkills, () => setSkills([]))
  }, [])

  async function baixar(skill: SkillDoCatalogo) {
    const feito = await mivo.bibliotecaSkills.baixar(skill)
    if (!feito.ok) return avisar(feito.motivo || 'não deu para baixar', 'erro')
    avisar(`"${skill.nome}" está na biblioteca — ative para o agente usar`)
    await ler()
    setAba('biblioteca')
  }

  return (
    <Painel
      titulo="skills"
      subtitulo="ficam na máquina; ativas valem em todos os projetos"
      abas={{ abas: ABAS, atual: aba, onTrocar: setAba }}
      onFechar={onFechar}
    >
      {aba === 'biblioteca' && skills && (
        <SkillsDaMaquina skills={skills} onMudou={ler} onExplorar={() => setAba('explorar')} />
      )}
      {aba === 'explorar' && <CatalogoSkills onBaixar={baixar} />}
    </Painel>
  )
}
