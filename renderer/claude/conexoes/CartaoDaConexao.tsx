import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { formatarTokens } from '../../../shared/formatos'
import type { ConexaoNoCatalogo } from '../../../shared/registros/conexoes'
import { CartaoDoCatalogo } from '../../base/catalogo/Catalogo'
import { Botao } from '../../base/controles/Botao'
import { Confirmar } from '../../base/controles/Confirmar'
import { Selo } from '../../base/controles/Sinais'
import { Chaves } from './Chaves'
import { removerDaqui } from './daMaquina'
import { LogoMcp } from './marcas/LogoMcp'

const idDoNome = (id: string) => `conexao-${id}`

/** The card of a connector, if it is listed. */
export const lugarDaConexao = (id: string) => document.getElementById(idDoNome(id))?.closest('article')

type Props = {
  conexao: ConexaoNoCatalogo
  ligada: boolean
  /** The switch holds for every site, in a list where most switches hold for one. */
  emTodos: boolean
  /** This connector is being switched on or off. */
  ocupada: boolean
  /** Another connector is being switched on or off, so this one can't be. */
  parada: boolean
  /** Its keys are asked for, in place of its buttons. */
  aberta: boolean
  onAbrir: () => void
  onFechar: () => void
  onAlternar: () => void
  onAbrirTela?: () => void
}

export function CartaoDaConexao(props: Props) {
  const { conexao, ligada, emTodos, ocupada, parada, aberta, onAbrir, onFechar, onAlternar, onAbrirTela } =
    props
  const { id, nome, grupo, resumo, oficial, sensivel, autorizaNoNavegador, requisito } = conexao
  const { pedeCredencial, campos, configurado, tokens } = conexao
  const nomeado = idDoNome(id)
  // From the click on, the card looks like that of a connector that is on: a change when the switching ends, perhaps a
  // minute later, would push the cards below away.
  const emUso = ligada || ocupada
  const falta = emUso && !configurado
  const temChave = campos.some(({ guardado }) => guardado)
  const botaoDaChave = useRef<HTMLButtonElement>(null)
  const [perguntando, setPerguntando] = useState(false)
  const [removendo, setRemovendo] = useState(false)

  async function remover() {
    setRemovendo(true)
    await removerDaqui(conexao)
    setRemovendo(false)
  }

  /** Closes the keys. If the focus is still in the card, it goes to the button that has opened them. */
  function fechar() {
    const dentro = lugarDaConexao(id)?.contains(document.activeElement)
    flushSync(onFechar)
    if (dentro) botaoDaChave.current?.focus()
  }

  return (
    <CartaoDoCatalogo
      id={nomeado}
      nome={nome}
      autor={oficial && 'oficial'}
      texto={resumo}
      ligada={ligada}
      figura={<LogoMcp id={id} nome={nome} />}
      corpo={
        <>
          {ocupada && !ligada && (
            <p role="status" className="conexoes-primeira-vez">
              isso só demora na primeira vez.
            </p>
          )}
          <div className="catalogo-selos">
            {autorizaNoNavegador && <Selo>autoriza no navegador</Selo>}
            {pedeCredencial && (configurado ? <Selo tom="ok">chave guardada</Selo> : <Selo>pede chave</Selo>)}
            {sensivel && <Selo tom="ambar">confirma cada uso</Selo>}
            {emTodos && ligada && <Selo>em todos os sites</Selo>}
            {!!tokens && <Selo tom="ia">{formatarTokens(tokens)} tokens/volta</Selo>}
          </div>
          {requisito && (aberta || !temChave) && <p className="conexoes-requisito">{requisito}</p>}
          {falta && !aberta && (
            <p className="conexoes-falta">falta a chave — sem ela o servidor sobe e recusa tudo.</p>
          )}
          {emUso && autorizaNoNavegador && configurado && !aberta && (
            <p>na primeira vez que o agente usar, o navegador abre no site do {nome} para você autorizar.</p>
          )}
        </>
      }
    >
      {aberta ? (
        <Chaves conexao={conexao} onFechar={fechar} />
      ) : (
        <>
          <div className="conexoes-acoes">
            {ligada && onAbrirTela && (
              <Botao tom="quieto" sobre={nomeado} onClick={onAbrirTela}>
                abrir a tela
              </Botao>
            )}
            {campos.length > 0 && (
              <Botao
                ref={botaoDaChave}
                tom={falta ? 'principal' : 'quieto'}
                sobre={nomeado}
                onClick={onAbrir}
              >
                {temChave && configurado ? 'trocar chave' : 'colar a chave'}
              </Botao>
            )}
            {/* In the list of one site, nobody would expect this button to remove a connector from all. */}
            {grupo === 'registro' && !emUso && !emTodos && (
              <Botao
                tom="quieto"
                ocupado={removendo}
                sobre={nomeado}
                onClick={temChave ? () => setPerguntando(true) : remover}
              >
                remover
              </Botao>
            )}
          </div>
          <Botao
            tom={ligada ? 'quieto' : 'simples'}
            ocupado={ocupada && (ligada ? 'desligando' : 'instalando')}
            disabled={parada}
            sobre={nomeado}
            onClick={onAlternar}
          >
            {ligada ? 'desligar' : 'ligar'}
            {emTodos && ' em todos'}
          </Botao>
          {perguntando && (
            <Confirmar
              titulo={`Remover “${nome}”?`}
              texto="O Mivo esquece também a chave guardada. Para usar esta conexão de novo, você vai precisar dela."
              acao="remover a conexão"
              onConfirmar={remover}
              onFechar={() => setPerguntando(false)}
            />
          )}
        </>
      )}
    </CartaoDoCatalogo>
  )
}
