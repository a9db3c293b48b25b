// The root of the page: which screen the person sees, and what outlives a change of screen.
import { type ReactNode, useEffect } from 'react'
import { FaixaDeAtualizacao } from '../../aplicativo/atualizacao/FaixaDeAtualizacao'
import { BoasVindas } from '../../aplicativo/conta/BoasVindas'
import { dados, recarregar, siteAberto } from '../../aplicativo/estado'
import { ListaDeAvisos } from '../../base/avisos/ListaDeAvisos'
import { Botao } from '../../base/controles/Botao'
import { Dicas } from '../../base/controles/Dicas'
import { Vazio } from '../../base/controles/Vazio'
import { useObservavel } from '../../base/observavel'
import { Home } from '../home/Home'
import { type EstadoDaHome, useHome } from '../home/useHome'
import { useAtalhos } from './atalhos'
import { Chegada } from './Chegada'
import { Tardia, Tardio } from './Tardia'
import { escolherTela, type Tela } from './tela'
import './raiz.css'

const WORKSPACE = new Tardio(async () => (await import('../workspace/Workspace')).Workspace)
const DEPOIS_DA_PRIMEIRA_MS = 500

/** While a dialog is open, `#aplicacao` is out of reach. Notices and tooltips lie beside it, and stay alive. */
export function App() {
  const home = useHome()
  const tela = escolherTela(useObservavel(dados), useObservavel(siteAberto))
  useAtalhos(home)
  // Loads the screen of a site before the person opens one, but not while the first words are still on their way.
  useEffect(() => void setTimeout(() => requestIdleCallback(WORKSPACE.trazer), DEPOIS_DA_PRIMEIRA_MS), [])
  return (
    <>
      <div id="aplicacao">
        <FaixaDeAtualizacao />
        {desenhar(tela, home)}
        <Chegada key={tela.nome === 'home' ? home.visao : tela.nome} />
      </div>
      <ListaDeAvisos />
      <Dicas />
    </>
  )
}

function desenhar(tela: Tela, home: EstadoDaHome): ReactNode {
  switch (tela.nome) {
    case 'carregando':
      return <p className="carregando">carregando</p>
    case 'falhou':
      return (
        <Vazio
          titulo="não deu para começar"
          texto="o Mivo não conseguiu ler sua conta do Claude nem a lista de sites."
        >
          <Botao tom="principal" tamanho="grande" onClick={recarregar}>
            tentar de novo
          </Botao>
        </Vazio>
      )
    case 'boas-vindas':
      return <BoasVindas onConectado={recarregar} />
    case 'home':
      return (
        <Home
          home={home}
          cred={tela.cred}
          projetos={tela.projetos}
          onAbrir={site => siteAberto.mudar(site)}
        />
      )
    case 'workspace':
      return (
        <Tardia de={WORKSPACE}>
          {Workspace => (
            <Workspace
              key={tela.ativo.id}
              site={tela.ativo}
              onVoltar={() => {
                // This may be another site than the one that was opened here, as the Studio can go on to a new one.
                home.deVolta.current = tela.ativo.id
                siteAberto.mudar(null)
              }}
            />
          )}
        </Tardia>
      )
  }
}
