import { useId, useState } from 'react'
import { simples } from '../../../shared/letras'
import { DA_CASA, type SkillBaixada } from '../../../shared/registros/skills'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Busca } from '../../base/controles/Campos'
import { Confirmar } from '../../base/controles/Confirmar'
import { Selo } from '../../base/controles/Sinais'
import { Vazio } from '../../base/controles/Vazio'
import { lerSkills } from './daMaquina'
import { SemArquivos } from './SemArquivos'
import './skills.css'

const idDoCartao = (id: string) => `skill-${id}`

/** The card of a skill, if it is listed. */
export const lugarDaSkill = (id: string) => document.getElementById(idDoCartao(id))

type Props = {
  skills: readonly SkillBaixada[]
  /** Ids of the skills that are listed first, in this order. */
  novas: readonly string[]
  onExplorar: () => void
}

export function SkillsDaMaquina({ skills, novas, onExplorar }: Props) {
  const [busca, setBusca] = useState('')
  /** Skills that were on when the list was opened come before the rest. To switch one moves nothing from under the pointer. */
  const [ligadas] = useState(() => new Set(skills.filter(({ ativa }) => ativa).map(({ id }) => id)))

  if (!skills.length)
    return (
      <Vazio
        titulo="nenhuma skill ativa"
        texto="skill é instrução que ensina o agente a fazer algo bem feito — acessibilidade, SEO, sistema de design. ativa vale em todos os seus sites."
      >
        <Botao onClick={onExplorar}>procurar skills</Botao>
      </Vazio>
    )

  const procurado = simples(busca.trim())
  const lugar = ({ id }: SkillBaixada) =>
    novas.includes(id) ? novas.indexOf(id) - novas.length : Number(!ligadas.has(id))
  const visiveis = skills
    .filter(({ nome, descricao, autor }) => simples(`${nome} ${descricao} ${autor}`).includes(procurado))
    .sort((a, b) => lugar(a) - lugar(b))

  return (
    <>
      <div className="painel-faixa skills-busca">
        <Busca placeholder="buscar na biblioteca" valor={busca} onMudar={setBusca} />
      </div>
      <ul className="painel-faixa skills-lista" tabIndex={-1}>
        {visiveis.map(skill => (
          <CartaoDaMaquina key={skill.id} skill={skill} />
        ))}
      </ul>
      <p role="status" className="skills-nota">
        {!visiveis.length && 'nenhuma skill com esse nome.'}
      </p>
    </>
  )
}

function CartaoDaMaquina({ skill }: { skill: SkillBaixada }) {
  const idDoNome = useId()
  const [fazendo, setFazendo] = useState<'troca' | 'saida' | null>(null)
  const [perguntando, setPerguntando] = useState(false)
  const { id, nome, descricao, autor, repo, livre, licenca, ativa, incompleta } = skill
  const daCasa = repo === DA_CASA

  async function fazer(oQue: 'troca' | 'saida', pedido: Promise<unknown>, falha: string) {
    setFazendo(oQue)
    await pedido.catch(() => avisar(falha, 'erro'))
    // Read again even after a failure, which may have come halfway.
    await lerSkills()
    setFazendo(null)
  }
  const alternar = () =>
    fazer('troca', mivo.bibliotecaSkills.alternar(id, !ativa), `não deu para mudar "${nome}"`)

  function desinstalar() {
    const saida = mivo.bibliotecaSkills.desinstalar(id).then(() => avisar(`"${nome}" desinstalada`))
    return fazer('saida', saida, `não deu para desinstalar "${nome}"`)
  }

  return (
    <li id={idDoCartao(id)} className="skills-cartao" data-ativa={ativa} tabIndex={-1}>
      <h3 id={idDoNome}>
        {nome}
        {ativa && <Selo tom="ok">ativa</Selo>}
      </h3>
      <p className="recorte skills-descricao">{descricao}</p>
      {incompleta && <SemArquivos />}
      {!daCasa && <p className="skills-fonte mono">{repo}</p>}
      <div className="skills-pe">
        <span className="miudo uma-linha">
          {autor} · {livre ? 'livre' : licenca}
        </span>
        <Botao
          tom="quieto"
          ocupado={fazendo === 'saida'}
          disabled={fazendo === 'troca'}
          sobre={idDoNome}
          // The person is asked first only for a skill of Mivo's own: it is in no catalog, and wouldn't come back.
          onClick={daCasa ? () => setPerguntando(true) : desinstalar}
        >
          desinstalar
        </Botao>
        <Botao
          ocupado={fazendo === 'troca'}
          disabled={fazendo === 'saida'}
          sobre={idDoNome}
          onClick={alternar}
        >
          {ativa ? 'desativar' : 'ativar'}
        </Botao>
      </div>
      {perguntando && (
        <Confirmar
          noPainel
          titulo={`Desinstalar “${nome}”?`}
          texto="É uma skill do próprio Mivo e não volta depois. Desativada, ela já sai de todos os sites."
          acao="desinstalar"
          onConfirmar={desinstalar}
          onFechar={() => setPerguntando(false)}
        />
      )}
    </li>
  )
}
