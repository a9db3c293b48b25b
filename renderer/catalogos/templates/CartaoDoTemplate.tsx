/*
 * Draws one template as a card, with its cover, its credit and what can be done with it. The texts
 * come from the template in the props, while the cover comes from useAutor, which asks for it
 * while the card is in sight. The cover and the demo button both call onAbrir; the last button
 * downloads the template, or begins a project when it's already there.
 */
import { memo, useId, useRef } from 'react'
import { enxuto, formatarNumero } from '../../../shared/formatos'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { mostrarInteiro } from '../../base/catalogo/Catalogo'
import { Botao } from '../../base/controles/Botao'
import { IconeJanela } from '../../base/controles/icones'
import { Selo } from '../../base/controles/Sinais'
import { CreditoDoAutor, useAutor } from './Autor'
import { nomeDe } from './autores'
import { baixarTemplate } from './baixados'
import { SelosDoTemplate } from './SelosDoTemplate'

type Props = {
  template: TemplateDeSite
  /** The template has been downloaded. */
  baixado: boolean
  /** It is being downloaded. */
  vindo: boolean
  /** A site is being made of it. */
  criando: boolean
  /** A site is being made: nobody begins another one. */
  parado: boolean
  /**
   * Has to stay the same function from one drawing of the list to the next: memo compares by
   * reference, and a new one would redraw the card.
   */
  onAbrir: (template: TemplateDeSite) => void
  onNovoProjeto: (template: TemplateDeSite) => void
}

/** Drawn once, whatever is typed in the search. Its picture comes late, and moves nothing. */
export const CartaoDoTemplate = memo((props: Props) => {
  const { template, baixado, vindo, criando, parado, onAbrir, onNovoProjeto } = props
  const id = useId()
  const lugar = useRef<HTMLElement>(null)
  // Null until the author is known: the cover stays empty until then, and shows an icon if no
  // picture comes with the answer.
  const autor = useAutor(lugar, template.id)
  const nome = nomeDe(template)
  // Of repo only what follows the first slash is shown: dona/site becomes site. Without a slash
  // indexOf gives -1, and the whole text stays.
  const { resumo, estrelas, linguagem, demo, repo } = template
  const noGithub = `${formatarNumero(estrelas)} ${estrelas === 1 ? 'estrela' : 'estrelas'} no GitHub`
  // While another site is being made, a downloaded card can't begin one, but others can still be
  // downloaded. If vindo and criando are both true, the label of the download wins.
  return (
    <article ref={lugar} className="ilustrado" data-minha={baixado} aria-labelledby={id} tabIndex={-1}>
      <button
        type="button"
        className="ilustrado-capa"
        aria-label={`prévia de ${nome}`}
        onClick={() => onAbrir(template)}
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
      <p className="recorte template-resumo" onPointerEnter={mostrarInteiro}>
        {resumo || 'sem descrição no repositório.'}
      </p>
      <SelosDoTemplate template={template}>{linguagem && <Selo>{linguagem}</Selo>}</SelosDoTemplate>
      <div className="template-origem">
        <CreditoDoAutor template={template} autor={autor} />
        <span className="mono uma-linha" title={repo}>
          {repo.slice(repo.indexOf('/') + 1)}
        </span>
      </div>
      <div className="ilustrado-pe">
        {demo && (
          <Botao tom="quieto" sobre={id} onClick={() => onAbrir(template)}>
            ver o site
          </Botao>
        )}
        <Botao
          ocupado={(vindo && 'baixando…') || (criando && 'criando…')}
          disabled={baixado && parado && !criando}
          sobre={id}
          onClick={() => (baixado ? onNovoProjeto(template) : baixarTemplate(template))}
        >
          {baixado ? '+ novo projeto' : 'baixar'}
        </Botao>
      </div>
    </article>
  )
})
