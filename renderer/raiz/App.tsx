// The root of the page: which screen the person sees, and what outlives a change of screen.
import { type ReactNode, useEffect } from 'react'
import { Avisos } from '../avisos/Avisos'
import { BoasVindas } from '../conta/BoasVindas'
import { Home } from '../home/Home'
import { type EstadoDaHome, useHome } from '../home/useHome'
import { useObservavel } from '../observavel'
import { Botao } from '../pecas/Botao'
import { Dicas } from '../pecas/Dicas'
import { Vazio } from '../pecas/Vazio'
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
        {desenhar(tela, home)}
        <Chegada key={tela.nome === 'home' ? home.visao : tela.nome} />
      </div>
      <Avisos />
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
          recarregar={recarregar}
          onAbrir={site => siteAberto.mudar(site)}
        />
      )
    case 'workspace':
      return (
        <Workspace
          key={tela.ativo.id}
          site={tela.ativo}
          onVoltar={() => siteAberto.mudar(null)}
          onConectado={recarregar}
        />
      )
  }
}

/** Somewhere new: whoever listens, or uses the keyboard, goes on from its title. */
function Chegada() {
  useEffect(() => {
    const titulo = document.querySelector<HTMLElement>('#aplicacao :is(h1, h2)')
    if (!titulo) return
    titulo.tabIndex = -1
    // The screen may have put the focus somewhere better by itself; beside the body lies what just covered the page.
    const { activeElement, body } = document
    if (activeElement === body || !body.contains(activeElement)) titulo.focus()
  }, [])
  return null
}
