// How a piece of the public collection gets into a site.
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { emTexto, lerCss } from '../../site/editor/css'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { inserirMarkup } from '../biblioteca/inserir'
import { isolarCss } from '../biblioteca/isolarCss'

/** Centres the piece, as the gallery does. */
const lugarDe = (nome: string) => `.${nome} {
  display: grid;
  place-items: center;
  padding: 3rem 1.25rem;
}
.${nome} *,
.${nome} ::before,
.${nome} ::after {
  box-sizing: border-box;
}`

/** To be called as a step of the site's queue, with markup that has been cleaned. */
export async function inserirPeca(
  site: ProjectRecord,
  { id, css }: { id: string; css: string },
  markup: string,
): Promise<Resultado> {
  const lida = lerCss('', css)
  if (!lida.ok) return recusa('os estilos desta peça têm um erro, e ela estragaria os do site')
  const nome = `peca-${id.replaceAll('.', '-')}`
  isolarCss(lida.raiz, nome)
  return inserirMarkup(site, `  <section class="${nome}">\n${markup}\n  </section>`, folha =>
    folha.includes(`.${nome} {`) ? '' : `${lugarDe(nome)}\n${emTexto(lida.raiz)}`,
  )
}
