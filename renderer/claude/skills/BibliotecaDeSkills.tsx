/*
 * Shows the skills of this machine and those picked in the catalog as one searchable list, where
 * each card has a single switch. The machine's skills come from the daMaquina observable and the
 * catalog's from a request made once on mounting; juntar merges them on each render. Switching on
 * a skill that isn't here yet first brings it and then enables it. While one switch is under way,
 * ocupada holds its key and the other cards can't be switched.
 */
import { useEffect, useId, useState } from 'react'
import { simples } from '../../../shared/letras'
import type { SkillBaixada, SkillDoCatalogo } from '../../../shared/registros/skills'
import { avisar } from '../../base/avisos/avisos'
import { CartaoDoCatalogo, Catalogo, Filtro } from '../../base/catalogo/Catalogo'
import { Botao } from '../../base/controles/Botao'
import { Busca } from '../../base/controles/Campos'
import { iniciais } from '../../base/controles/iniciais'
import { Selo } from '../../base/controles/Sinais'
import { useObservavel } from '../../base/observavel'
import { aCaminho, daMaquina, lerSkills, trazer } from './daMaquina'
import { ganhoDe } from './ganhos'
import { SemArquivos } from './SemArquivos'

/**
 * baixada tells which record skill is, so ativa and incompleta can be read only after checking it.
 * chave is the React key and also marks the busy card.
 */
type Item = { chave: string } & (
  | { baixada: true; skill: SkillBaixada }
  | { baixada: false; skill: SkillDoCatalogo }
)

/**
 * The skills of this machine, and chosen ones that one click brings here. A skill that has come keeps its card, and so the
 * focus.
 */
function juntar(daqui: readonly SkillBaixada[], curadas: readonly SkillDoCatalogo[]): Item[] {
  // Holds the names already on this machine. It serves to tell namesakes apart and then to leave
  // out catalog skills that are here already.
  const nomes = new Set<string>()
  const itens: Item[] = daqui.map(skill => {
    // The first skill of a name has the bare name as its key, the same that its catalog entry had,
    // so React keeps the card once the skill arrives. Two local skills called "seo", with ids a
    // and b, get the keys "seo" and "seo b".
    const chave = nomes.has(skill.nome) ? `${skill.nome} ${skill.id}` : skill.nome
    nomes.add(skill.nome)
    return { chave, baixada: true, skill }
  })
  for (const skill of curadas)
    if (!nomes.has(skill.nome)) itens.push({ chave: skill.nome, baixada: false, skill })
  return itens
}

/**
 * A skill that hasn't been brought here counts as off.
 */
const ligada = (item: Item) => item.baixada && item.skill.ativa

/** Every skill that the agents can have, on the home screen. A switch holds for all sites. */
export function BibliotecaDeSkills() {
  const daqui = useObservavel(daMaquina)
  const vindo = useObservavel(aCaminho)
  const [curadas, setCuradas] = useState<SkillDoCatalogo[] | null>(null)
  const [busca, setBusca] = useState('')
  const [soLigadas, setSoLigadas] = useState(false)
  /** The key of the skill that is being switched on or off. */
  const [ocupada, setOcupada] = useState<string | null>(null)

  useEffect(() => {
    // A failed catalog is told and becomes an empty list, so the machine's own skills can still be
    // shown.
    const doCatalogo = mivo.catalogo.skills({}).catch(() => {
      avisar('não deu para ler as skills do catálogo', 'erro')
      return { itens: [] }
    })
    // Both lists are shown together, so that no card moves away from under the pointer.
    Promise.all([doCatalogo, lerSkills()]).then(([{ itens }]) => setCuradas(itens))
  }, [])

  async function alternar(item: Item) {
    const { nome } = item.skill
    // Set before the first await, so that the other cards are disabled for the whole of the
    // bringing and enabling.
    setOcupada(item.chave)
    try {
      if (item.baixada) {
        const { id, ativa } = item.skill
        await mivo.bibliotecaSkills.alternar(id, !ativa)
        avisar(`"${nome}" ${ativa ? 'desligada' : 'ligada em todos os sites'}`, 'ok', 'skills')
      } else {
        const nova = await trazer(item.skill)
        // Without a skill there is nothing to enable. The finally below still runs on this return
        // and frees the cards.
        if (!nova) return
        await mivo.bibliotecaSkills.alternar(nova.id, true)
        avisar(`"${nome}" ligada — vale em todos os seus sites`, 'ok', 'skills')
      }
      // Reads the skills again after the change, since ativa isn't altered here by hand.
      await lerSkills()
    } catch {
      avisar(`não deu para mudar "${nome}"`, 'erro')
    } finally {
      setOcupada(null)
    }
  }

  // Stays empty until the catalog's answer is in, even if daqui already has skills; the status
  // line then says that they are loading.
  const itens = curadas ? juntar(daqui ?? [], curadas) : []
  const procurado = simples(busca.trim())
  // Both sides of the comparison go through simples, so they must keep being treated alike. The
  // word may be in the name or the description. The numbers beside the filters are taken from
  // itens, so they don't change while the person types.
  const visiveis = itens.filter(item => {
    const { nome, descricao } = item.skill
    return (!soLigadas || ligada(item)) && simples(`${nome} ${descricao}`).includes(procurado)
  })

  return (
    <Catalogo
      lado={
        <>
          <Busca placeholder="buscar skill" valor={busca} onMudar={setBusca} />
          <Filtro
            nome="Ligadas"
            quantos={itens.filter(ligada).length}
            atual={soLigadas}
            onEscolher={() => setSoLigadas(true)}
          />
          <Filtro
            nome="Todas"
            quantos={itens.length}
            atual={!soLigadas}
            onEscolher={() => setSoLigadas(false)}
          />
          <p className="miudo">
            skill é instrução que ensina o agente a fazer algo bem feito. ligada, vale em todo site que você
            abrir.
          </p>
        </>
      }
    >
      <p role="status">
        {!itens.length && 'carregando as skills…'}
        {itens.length > 0 && !visiveis.length && 'nenhuma skill com esse nome.'}
      </p>
      {visiveis.map(item => (
        <CartaoDaSkill
          key={item.chave}
          item={item}
          ocupada={ocupada === item.chave || vindo.includes(item.skill.id)}
          parada={ocupada !== null}
          onAlternar={() => alternar(item)}
        />
      ))}
    </Catalogo>
  )
}

type PropsDoCartao = {
  item: Item
  ocupada: boolean
  /** Another skill is being switched on or off, so this one can't be. */
  parada: boolean
  onAlternar: () => void
}

/**
 * The button is disabled only when parada holds without ocupada: if A is being switched, A shows
 * that it is busy and B is disabled. The text from ganhoDe, where there is one, takes the place of
 * the description, but the search still looks in the description.
 */
function CartaoDaSkill({ item, ocupada, parada, onAlternar }: PropsDoCartao) {
  const id = useId()
  const { nome, descricao, autor, livre, licenca } = item.skill
  return (
    <CartaoDoCatalogo
      id={id}
      nome={nome}
      autor={autor}
      texto={ganhoDe(nome) ?? descricao}
      corpo={item.baixada && item.skill.incompleta && <SemArquivos />}
      ligada={ligada(item)}
      figura={iniciais(nome)}
      selos={
        <>
          <Selo tom={livre ? 'ok' : 'ambar'}>{livre ? 'livre' : licenca}</Selo>
          {!item.baixada && <Selo>baixa ao ligar</Selo>}
        </>
      }
    >
      <Botao
        tom={ligada(item) ? 'quieto' : 'simples'}
        ocupado={ocupada && 'um instante'}
        disabled={parada && !ocupada}
        sobre={id}
        onClick={onAlternar}
      >
        {ligada(item) ? 'desligar' : 'ligar'}
      </Botao>
    </CartaoDoCatalogo>
  )
}
