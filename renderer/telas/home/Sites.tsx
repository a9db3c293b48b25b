import { memo, useDeferredValue } from 'react'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Caminho } from '../../base/controles/Caminho'
import { Busca } from '../../base/controles/Campos'
import { IconeFechar } from '../../base/controles/icones'
import { Porta } from '../../base/controles/Porta'
import { Giro, Selo } from '../../base/controles/Sinais'
import { useObservavel } from '../../base/observavel'
import { aprovacoes } from '../../claude/aprovacoes'
import type { Modo } from './criar'
import { quando, sitesVisiveis } from './lista'
import type { EstadoDaHome } from './useHome'
import './sites.css'

type Props = {
  home: EstadoDaHome
  projetos: readonly ProjectSummary[]
  onAbrir: (site: ProjectSummary) => void
  onTirar: (site: ProjectSummary) => void
}

/** The person's sites, drawn as a street of doors with room for one more at its end. */
export function Sites({ home, projetos, onAbrir, onTirar }: Props) {
  const filtro = useObservavel(home.filtro)
  // The typed letter shows at once. The cards, which may be many, are filtered right after it.
  const visiveis = sitesVisiveis(projetos, useDeferredValue(filtro))
  return (
    <>
      <div className="sites-busca">
        <Busca
          placeholder="buscar nos seus sites"
          valor={filtro}
          onMudar={texto => home.filtro.mudar(texto)}
        />
      </div>
      <ul className="sites">
        {visiveis.map(site => (
          <CartaoDeSite key={site.id} site={site} onAbrir={onAbrir} onTirar={onTirar} />
        ))}
        <CartaoNovo modo="criar" marca="+" nome="novo site" nota="pasta vazia, o Mivo monta" home={home} />
        <CartaoNovo
          modo="abrir"
          marca="↥"
          nome="abrir site"
          nota="pasta de deploy ou uma página"
          home={home}
        />
      </ul>
      <p role="status" className="sites-nenhum">
        {projetos.length > 0 && visiveis.length === 0 && 'nenhum projeto com esse nome.'}
      </p>
      {projetos.length === 0 && (
        <p className="sites-comeco">
          comece por “novo site”: você dá um nome, conta ao Claude o que quer, e ele faz o site ao lado da
          conversa. cada checkpoint é um ponto para onde dá para voltar.
        </p>
      )}
    </>
  )
}

export const idDoCartao = (site: string) => `site-${site}`

/** To be called before a card disappears: if the focus is in it, it goes to the next one. */
export function focarVizinho(site: string): void {
  const cartao = document.getElementById(idDoCartao(site))
  if (cartao?.contains(document.activeElement)) cartao.nextElementSibling?.querySelector('button')?.focus()
}

type PropsDoCartao = { site: ProjectSummary } & Pick<Props, 'onAbrir' | 'onTirar'>

/** Memoized, as each letter typed in the search draws the list anew. */
const CartaoDeSite = memo(({ site, onAbrir, onTirar }: PropsDoCartao) => {
  const id = idDoCartao(site.id)
  const espera = useObservavel(aprovacoes).some(({ projectId }) => projectId === site.id)
  return (
    <li id={id} className="site">
      <button type="button" className="site-cartao" onClick={() => onAbrir(site)}>
        <span className="site-chao">
          <Porta nome={site.name} logo={site.logo} largura={46} noChao />
        </span>
        <strong title={site.name}>{site.name}</strong>
        <Caminho texto={site.displayPath} />
        <span className="site-pe miudo">
          <span>{quando(site.createdAt)}</span>
          {espera && <Selo tom="ambar">espera você</Selo>}
          {!espera && site.tipo === 'estatico' && <Selo>site existente</Selo>}
          <span className="site-ir">abrir →</span>
        </span>
      </button>
      <button
        type="button"
        className="site-tirar"
        title="tirar do Mivo"
        aria-label={`tirar do Mivo — ${site.name}`}
        onClick={() => onTirar(site)}
      >
        <IconeFechar />
      </button>
    </li>
  )
})

type PropsDoNovo = { modo: Modo; marca: string; nome: string; nota: string; home: EstadoDaHome }

/** The card that makes a site or brings one in. It isn't disabled while busy, since that would drop the focus. */
const CartaoNovo = ({ modo, marca, nome, nota, home: { ocupado, setNovo } }: PropsDoNovo) => (
  <li className="site">
    <button
      type="button"
      className="site-cartao site-novo"
      aria-disabled={ocupado !== null}
      onClick={() => ocupado || setNovo(modo)}
    >
      <span className="site-chao">
        <Porta nome={nome} largura={46} noChao tracejada>
          {ocupado === modo ? <Giro /> : marca}
        </Porta>
      </span>
      <strong>{nome}</strong>
      <span className="miudo">{nota}</span>
    </button>
  </li>
)
