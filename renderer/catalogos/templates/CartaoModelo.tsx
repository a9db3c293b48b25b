/*
 * Shows one model as a card that changes with the state its parent passes in. The ref of the
 * article goes to useAutor, which watches the card's place and answers with the cover once it's
 * known. Opening is left to onAbrir; the last button goes by baixado, calling onNovoProjeto for a
 * model whose files are here and baixarModelo for one whose files aren't.
 */
import { memo, useId, useRef } from 'react'
import { enxuto, formatarNumero } from '../../../shared/formatos'
import type { ModeloDeSite } from '../../../shared/registros/mercado'
import { mostrarInteiro } from '../../base/catalogo/Catalogo'
import { Botao } from '../../base/controles/Botao'
import { IconeJanela } from '../../base/controles/icones'
import { Selo } from '../../base/controles/Sinais'
import { CreditoDoAutor, useAutor } from './Autor'
import { nomeDe } from './autores'
import { baixarModelo } from './baixados'
import { SelosDoModelo } from './SelosDoModelo'

type Props = {
  modelo: ModeloDeSite
  /** Its files are on this machine. */
  baixado: boolean
  /** They are on their way. */
  vindo: boolean
  /** A site is being made of it. */
  criando: boolean
  /** A site is being made: nobody begins another one. */
  parado: boolean
  onAbrir: (modelo: ModeloDeSite) => void
  /**
   * Like onAbrir, it must keep its identity between drawings of the parent, or memo finds changed
   * props and draws the card again.
   */
  onNovoProjeto: (modelo: ModeloDeSite) => void
}

/** Drawn once, whatever is typed in the search. Its picture comes late, and moves nothing. */
export const CartaoModelo = memo((props: Props) => {
  const { modelo, baixado, vindo, criando, parado, onAbrir, onNovoProjeto } = props
  // Names the article by its heading and is handed to the lower buttons as sobre, so each card on
  // the page needs its own.
  const id = useId()
  const lugar = useRef<HTMLElement>(null)
  // The ref is still null in the first call; useAutor reads it in an effect, when the article is
  // in the page.
  const autor = useAutor(lugar, modelo.id)
  const nome = nomeDe(modelo)
  const { resumo, estrelas, linguagem, demo, repo } = modelo
  const noGithub = `${formatarNumero(estrelas)} ${estrelas === 1 ? 'estrela' : 'estrelas'} no GitHub`
  // The last button is disabled only for a model that is here while a site is made of another one;
  // a model that isn't here can still be fetched meanwhile.
  return (
    <article ref={lugar} className="modelo" data-minha={baixado} aria-labelledby={id} tabIndex={-1}>
      <button
        type="button"
        className="modelo-capa"
        aria-label={`prévia de ${nome}`}
        onClick={() => onAbrir(modelo)}
      >
        {autor?.capa ? <img src={autor.capa} alt={`prévia de ${nome}`} /> : autor && <IconeJanela />}
      </button>
      <h2>
        <span id={id} className="uma-linha" onPointerEnter={mostrarInteiro}>
          {nome}
        </span>
        {estrelas > 0 && (
          <small role="img" aria-label={noGithub} data-dica={noGithub}>
            ★ {enxuto(estrelas)}
          </small>
        )}
      </h2>
      <p className="recorte modelo-resumo" onPointerEnter={mostrarInteiro}>
        {resumo || 'sem descrição no repositório.'}
      </p>
      <SelosDoModelo modelo={modelo}>{linguagem && <Selo>{linguagem}</Selo>}</SelosDoModelo>
      <div className="modelo-origem">
        <CreditoDoAutor modelo={modelo} autor={autor} />
        <span className="mono uma-linha" title={repo}>
          {repo.slice(repo.indexOf('/') + 1)}
        </span>
      </div>
      <div className="modelo-pe">
        {demo && (
          <Botao tom="quieto" sobre={id} onClick={() => onAbrir(modelo)}>
            ver o site
          </Botao>
        )}
        <Botao
          ocupado={(vindo && 'baixando…') || (criando && 'criando…')}
          disabled={baixado && parado && !criando}
          sobre={id}
          onClick={() => (baixado ? onNovoProjeto(modelo) : baixarModelo(modelo))}
        >
          {baixado ? '+ novo projeto' : 'baixar'}
        </Botao>
      </div>
    </article>
  )
})
