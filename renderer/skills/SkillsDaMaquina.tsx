/*
 * Shows the skills on this machine as a searchable list of cards, each with buttons to switch the
 * skill and to uninstall it. The list comes in as a prop and isn't altered here: an action calls
 * `mivo.bibliotecaSkills` and then awaits `onMudou`, through which the parent reads the skills
 * again and passes them down. A skill from `DA_CASA` goes through a dialog before it is
 * uninstalled, others are uninstalled at once. The search text, the order taken at opening and the
 * open dialog are local state, so they start afresh when the list is mounted again.
 */
import { useId, useRef, useState } from 'react'
import type { SkillBaixada } from '../../shared/registros/skills'
import { avisar } from '../avisos/avisos'
import { Botao } from '../controles/Botao'
import { Busca } from '../controles/Campos'
import { BotoesDoDialogo, Dialogo } from '../controles/Dialogo'
import { respirar } from '../controles/respirar'
import { Selo } from '../controles/Sinais'
import { Vazio } from '../controles/Vazio'
import './skills.css'

/** Where the skills that Mivo brings along say they are from. */
const DA_CASA = 'mivo/embutidas'

type Props = {
  skills: readonly SkillBaixada[]
  /** The id of one that has just come: it is the first, and has the focus. */
  nova: string | null
  /** Something has been switched or thrown away. */
  onMudou: () => Promise<void>
  onExplorar: () => void
}

export function SkillsDaMaquina({ skills, nova, onMudou, onExplorar }: Props) {
  const [busca, setBusca] = useState('')
  /** What was on when the list was opened comes first. A switch moves nothing from under the pointer. */
  const [ligadas] = useState(() => new Set(skills.filter(({ ativa }) => ativa).map(({ id }) => id)))
  // The skill that the dialog asks about, or null while there is no dialog.
  const [tirando, setTirando] = useState<SkillBaixada | null>(null)
  const lista = useRef<HTMLUListElement>(null)

  // This return has to stay below the hooks: React needs the same ones on each render, and the
  // list can become empty while it is open, when the last skill is uninstalled.
  if (!skills.length)
    return (
      <Vazio
        titulo="nenhuma skill ativa"
        texto="skill é instrução que ensina o agente a fazer algo bem feito — acessibilidade, SEO, sistema de design. ativa vale em todos os seus sites."
      >
        <Botao onClick={onExplorar}>procurar skills</Botao>
      </Vazio>
    )

  // An empty or blank search becomes '', which each text includes, so the whole list is shown.
  const procurado = busca.trim().toLowerCase()
  // Lower comes first. With `a` off, `b` on at opening and `c` just downloaded, the ranks are 2, 1
  // and 0, and the order is c, b, a. Switching `a` on leaves it at 2, as `ligadas` isn't updated.
  const lugar = ({ id }: SkillBaixada) => (id === nova ? 0 : ligadas.has(id) ? 1 : 2)
  // `filter` makes a new array, so the sort in place doesn't touch the prop. The sort is stable:
  // skills of equal rank keep the order they came in.
  const visiveis = skills
    .filter(({ nome, descricao, autor }) => `${nome} ${descricao} ${autor}`.toLowerCase().includes(procurado))
    .sort((a, b) => lugar(a) - lugar(b))

  // Reached from the card directly or from the dialog, which closes before the call is made.
  // `respirar` gets the list while the card is still in it, since the card goes only after
  // `onMudou` has brought new props.
  async function desinstalar({ id, nome }: SkillBaixada) {
    setTirando(null)
    try {
      await mivo.bibliotecaSkills.desinstalar(id)
      respirar(lista.current)
      await onMudou()
    } catch {
      avisar(`não deu para desinstalar "${nome}"`, 'erro')
    }
  }

  return (
    <>
      <div className="skills-busca">
        <Busca placeholder="buscar na biblioteca" valor={busca} onMudar={setBusca} />
      </div>
      <ul ref={lista} className="skills-lista" tabIndex={-1}>
        {visiveis.map(skill => (
          <CartaoDaMaquina
            key={skill.id}
            skill={skill}
            nova={skill.id === nova}
            onMudou={onMudou}
            // What Mivo brings along is in no catalog: thrown away, it doesn't come back.
            onDesinstalar={() => (skill.repo === DA_CASA ? setTirando(skill) : desinstalar(skill))}
          />
        ))}
      </ul>
      <p role="status" className="skills-nota">
        {!visiveis.length && 'nenhuma skill com esse nome.'}
      </p>
      {tirando && (
        <Dialogo
          noPainel
          titulo={`Desinstalar “${tirando.nome}”?`}
          texto="É uma skill do próprio Mivo e não volta depois. Desativada, ela já sai de todos os sites."
          onFechar={() => setTirando(null)}
        >
          <BotoesDoDialogo>
            <Botao tom="perigo" tamanho="grande" onClick={() => desinstalar(tirando)}>
              desinstalar
            </Botao>
            <Botao tamanho="grande" onClick={() => setTirando(null)}>
              cancelar
            </Botao>
          </BotoesDoDialogo>
        </Dialogo>
      )}
    </>
  )
}

type PropsDoCartao = {
  skill: SkillBaixada
  nova: boolean
  onMudou: () => Promise<void>
  onDesinstalar: () => void
}

function CartaoDaMaquina({ skill, nova, onMudou, onDesinstalar }: PropsDoCartao) {
  const id = useId()
  // True from the click until the list has been read again. The buttons are held back for that
  // time, as `ativa` still has its old value.
  const [trocando, setTrocando] = useState(false)
  const { nome, descricao, autor, repo, livre, licenca, ativa } = skill

  // Asks for the opposite of what is shown: with `ativa` false it sends true. The card doesn't
  // flip by itself but waits for the new props, so a refused switch leaves it as it was.
  async function alternar() {
    setTrocando(true)
    try {
      await mivo.bibliotecaSkills.alternar(skill.id, !ativa)
      await onMudou()
    } catch {
      avisar(`não deu para mudar "${nome}"`, 'erro')
    } finally {
      setTrocando(false)
    }
  }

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
        <Botao tom="quieto" disabled={trocando} sobre={id} onClick={onDesinstalar}>
          desinstalar
        </Botao>
        <Botao ocupado={trocando} autoFocus={nova} sobre={id} onClick={alternar}>
          {ativa ? 'desativar' : 'ativar'}
        </Botao>
      </div>
    </li>
  )
}
