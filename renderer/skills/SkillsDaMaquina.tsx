import { useId, useState } from 'react'
import type { SkillBaixada } from '../../shared/registros/skills'
import { Botao } from '../controles/Botao'
import { Busca } from '../controles/Campos'
import { semPerderFoco } from '../controles/foco'
import { Selo } from '../controles/Sinais'
import { Vazio } from '../controles/Vazio'
import './skills.css'

type Props = {
  skills: readonly SkillBaixada[]
  /** Something has been switched or thrown away. */
  onMudou: () => Promise<void>
  onExplorar: () => void
}

/** Those that are on come first. */
export function SkillsDaMaquina({ skills, onMudou, onExplorar }: Props) {
  const [busca, setBusca] = useState('')
  /** The one whose request began last. */
  const [ocupada, setOcupada] = useState<string | null>(null)

  const procurado = busca.trim().toLowerCase()
  const visiveis = skills
    .filter(({ nome, descricao, autor }) => `${nome} ${descricao} ${autor}`.toLowerCase().includes(procurado))
    .sort((a, b) => Number(b.ativa) - Number(a.ativa))

  async function pedir(id: string, pedido: () => Promise<unknown>) {
    setOcupada(id)
    try {
      await pedido()
      await onMudou()
    } catch {
      // The list stays as it was, which says enough.
    } finally {
      semPerderFoco(() => setOcupada(null))
    }
  }

  return (
    <>
      <div className="skills-busca">
        <Busca placeholder="buscar na biblioteca" valor={busca} onMudar={setBusca} />
      </div>
      {visiveis.length ? (
        <ul className="skills-lista" tabIndex={-1}>
          {visiveis.map(skill => (
            <Linha
              key={skill.id}
              skill={skill}
              ocupada={ocupada === skill.id}
              onAlternar={() => pedir(skill.id, () => mivo.bibliotecaSkills.alternar(skill.id, !skill.ativa))}
              onDesinstalar={() => pedir(skill.id, () => mivo.bibliotecaSkills.desinstalar(skill.id))}
            />
          ))}
        </ul>
      ) : (
        <Vazio
          titulo="nenhuma skill ativa"
          texto="skill é instrução que ensina o agente a fazer algo bem feito — acessibilidade, SEO, sistema de design. ativa vale em todos os seus sites."
        >
          <Botao onClick={onExplorar}>{skills.length ? 'ver a biblioteca' : 'procurar skills'}</Botao>
        </Vazio>
      )}
    </>
  )
}

/** Where the skills that Mivo brings along say they are from. What a stranger wrote shows its source. */
const DA_CASA = 'mivo/embutidas'

type PropsDaLinha = {
  skill: SkillBaixada
  ocupada: boolean
  onAlternar: () => void
  onDesinstalar: () => void
}

function Linha({ skill, ocupada, onAlternar, onDesinstalar }: PropsDaLinha) {
  const id = useId()
  const { nome, descricao, autor, repo, livre, licenca, ativa } = skill
  return (
    <li className="skills-cartao" data-ativa={ativa}>
      <h3 id={id}>
        {nome}
        {ativa && <Selo tom="ok">ativa</Selo>}
      </h3>
      <p>{descricao}</p>
      {repo !== DA_CASA && <p className="skills-fonte mono">{repo}</p>}
      <div className="skills-pe">
        <span className="miudo">
          {autor} · {livre ? 'livre' : licenca}
        </span>
        <Botao tom="quieto" disabled={ocupada} sobre={id} onClick={onDesinstalar}>
          desinstalar
        </Botao>
        <Botao disabled={ocupada} sobre={id} onClick={onAlternar}>
          {ativa ? 'desativar' : 'ativar'}
        </Botao>
      </div>
    </li>
  )
}
