import { useEffect, useState } from 'react'
import type { SkillBaixada, SkillDoCatalogo } from '../../shared/registros/skills'
import { avisar } from '../avisos/avisos'
import { semPerderFoco } from '../controles/foco'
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
  /** The id of the one that was downloaded last. */
  const [nova, setNova] = useState<string | null>(null)

  useEffect(() => {
    mivo.bibliotecaSkills.listar().then(setSkills, () => {
      avisar('não deu para ler as skills', 'erro')
      setSkills([])
    })
  }, [])
  async function reler() {
    const lidas = await mivo.bibliotecaSkills.listar()
    semPerderFoco(() => setSkills(lidas))
  }

  async function baixar(skill: SkillDoCatalogo) {
    const botao = document.activeElement
    const feito = await mivo.bibliotecaSkills.baixar(skill)
    if (!feito.ok) return avisar(feito.motivo || 'não deu para baixar', 'erro')
    avisar(`"${skill.nome}" está na biblioteca — ative para o agente usar`)
    await reler()
    setNova(feito.id)
    // Who has begun something else meanwhile, such as another search, goes on with it.
    if (document.activeElement === botao) setAba('biblioteca')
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
          nova={nova}
          onMudou={reler}
          onExplorar={() => semPerderFoco(() => setAba('explorar'))}
        />
      )}
      {aba === 'explorar' && <CatalogoSkills onBaixar={baixar} />}
    </Painel>
  )
}
