import { useState } from 'react'
import { flushSync } from 'react-dom'
import type { ConexaoNoCatalogo } from '../../../shared/registros/conexoes'
import { Catalogo, Filtro } from '../../base/catalogo/Catalogo'
import { comoBusca } from '../../base/catalogo/useResposta'
import { Botao } from '../../base/controles/Botao'
import { Busca } from '../../base/controles/Campos'
import { semPerderFoco } from '../../base/controles/foco'
import { useObservavel } from '../../base/observavel'
import { CartaoDaConexao, lugarDaConexao } from './CartaoDaConexao'
import { DoRegistro } from './DoRegistro'
import { daMaquina, trocando } from './daMaquina'
import { type Escolha, escolher, gruposDe } from './escolha'
import './conexoes.css'

type Props = {
  /** Ids of the connectors that are on here; missing until that is known. */
  ligadas?: readonly string[]
  /** Ids of the connectors that are on for every site, in a list where the others are on for one. */
  emTodos?: readonly string[]
  onLer: () => void
  onAlternar: (conexao: ConexaoNoCatalogo, ligar: boolean) => void
  /** Shows the web page of a connector that has one. */
  onAbrirTela?: (id: string) => void
}

/** Every connector that the agent can have: ours, those that the person has added, and the way to more. */
export function Conectores({ ligadas, emTodos, onLer, onAlternar, onAbrirTela }: Props) {
  const lidas = useObservavel(daMaquina)
  const ocupada = useObservavel(trocando)
  const [escolha, setEscolha] = useState<Escolha>({ filtro: null, busca: '', novas: [] })
  /** The id of the connector whose keys are open. */
  const [aberta, setAberta] = useState<string | null>(null)

  const conexoes = (ligadas && lidas?.conexoes) ?? []
  const estaLigada = ({ id }: ConexaoNoCatalogo) => !!ligadas?.includes(id)
  const { filtro, busca } = escolha
  const termo = comoBusca(busca)
  const visiveis = escolher(conexoes, estaLigada, escolha)
  const filtrar = (novo: Escolha['filtro']) =>
    setEscolha({ busca, filtro: novo === filtro ? null : novo, novas: [] })

  /**
   * Shows a connector that has just come, even if it isn't what the person is searching for. With `ir`, the focus goes
   * there.
   */
  function mostrar(id: string, ir: boolean) {
    flushSync(() => setEscolha(atual => ({ ...atual, novas: [...atual.novas, id] })))
    if (ir) lugarDaConexao(id)?.focus()
  }

  /** What stands in place of the cards when there are none. */
  function recado() {
    if (!ligadas || !lidas) return <span className="so-se-demorar">carregando as conexões…</span>
    if (!conexoes.length)
      return (
        <>
          não deu para ler as conexões.{' '}
          <Botao tom="elo" onClick={onLer}>
            tentar de novo
          </Botao>
        </>
      )
    if (visiveis.length) return null
    const haForaDoFiltro = escolher(conexoes, estaLigada, { ...escolha, filtro: null }).length > 0
    return (
      <>
        {termo ? 'nenhuma conexão com esse nome.' : 'nenhuma conexão ligada.'}{' '}
        {haForaDoFiltro && (
          <Botao tom="elo" onClick={() => semPerderFoco(() => filtrar(null))}>
            procurar em todas
          </Botao>
        )}
      </>
    )
  }

  return (
    <Catalogo
      largos
      lado={
        <>
          <Busca
            placeholder="buscar conexão"
            valor={busca}
            onMudar={texto => setEscolha({ filtro, busca: texto, novas: [] })}
          />
          <Filtro
            nome="Ligadas"
            quantos={conexoes.filter(estaLigada).length}
            atual={filtro === 'ligadas'}
            onEscolher={() => filtrar('ligadas')}
          />
          <Filtro
            nome="Todas"
            quantos={conexoes.length}
            atual={filtro === null}
            onEscolher={() => filtrar(null)}
          />
          <h2 className="miudo">Categorias</h2>
          {gruposDe(conexoes).map(([grupo, { nome, quantas }]) => (
            <Filtro
              key={grupo}
              nome={nome}
              quantos={quantas}
              atual={filtro === grupo}
              onEscolher={() => filtrar(grupo)}
            />
          ))}
          <p className="miudo">
            tudo roda na sua máquina. a chave vai para o cofre do sistema e nunca aparece de novo.
          </p>
        </>
      }
    >
      <p role="status">{recado()}</p>
      {termo && <DoRegistro key={termo} termo={termo} onVeio={mostrar} />}
      {visiveis.map(conexao => {
        const { id } = conexao
        const ligada = estaLigada(conexao)
        return (
          <CartaoDaConexao
            key={id}
            conexao={conexao}
            ligada={ligada}
            // One that the person has added is on for all sites or for none.
            emTodos={!!emTodos && (emTodos.includes(id) || conexao.grupo === 'registro')}
            ocupada={ocupada === id}
            parada={ocupada !== null && ocupada !== id}
            aberta={aberta === id}
            onAbrir={() => setAberta(id)}
            onFechar={() => setAberta(atual => (atual === id ? null : atual))}
            onAlternar={() => onAlternar(conexao, !ligada)}
            onAbrirTela={onAbrirTela && lidas?.comTela.includes(id) ? () => onAbrirTela(id) : undefined}
          />
        )
      })}
    </Catalogo>
  )
}
