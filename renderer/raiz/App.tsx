// The root of the page: which screen the person sees, and what outlives a change of screen.
import { type ReactNode, useEffect } from 'react'
import { FaixaDeAtualizacao } from '../atualizacao/FaixaDeAtualizacao'
import { ListaDeAvisos } from '../avisos/ListaDeAvisos'
import { BoasVindas } from '../conta/BoasVindas'
import { Botao } from '../controles/Botao'
import { Dicas } from '../controles/Dicas'
import { focarTitulo } from '../controles/foco'
import { Vazio } from '../controles/Vazio'
import { Home } from '../home/Home'
import { type EstadoDaHome, useHome } from '../home/useHome'
import { useObservavel } from '../observavel'
import { Workspace } from '../workspace/Workspace'
import { useAtalhos } from './atalhos'
import { dados, recarregar, siteAberto } from './estado'
import { escolherTela, type Tela } from './tela'
import './raiz.css'

/** Dialogs put `#aplicacao` out of reach; what lies beside it stays alive. */
export function App() {
  const home = useHome()
  const tela = escolherTela(useObservavel(dados), useObservavel(siteAberto))
  useAtalhos(home)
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
        <Workspace
          key={tela.ativo.id}
          site={tela.ativo}
          onVoltar={() => {
            // The Studio may have gone on to another one.
            home.deVolta.current = tela.ativo.id
            siteAberto.mudar(null)
          }}
        />
      )
  }
}

/** Somewhere new: the focus goes to its title. */
function Chegada() {
  useEffect(() => {
    // The screen may have put the focus somewhere better by itself. The view of a site that was left lies beside the body.
    const { activeElement, body } = document
    if (activeElement === body || !body.contains(activeElement)) focarTitulo()
  }, [])
  return null
}
