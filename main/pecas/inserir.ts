// How a piece of the public collection gets into a site. Its author may have called its classes and animations like those of
// the site, or have meant every button of a page: so its styles get a name of their own around them, and hold only there.
import type { Root } from 'postcss'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import { inserirMarkup } from '../biblioteca/inserir'
import { emTexto, lerCss } from '../editor/css'
import type { ProjectRecord } from '../projetos/projeto'

/** In the middle of the page, as the gallery shows it. */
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
  cercar(lida.raiz, nome)
  return inserirMarkup(site, `  <section class="${nome}">\n${markup}\n  </section>`, folha =>
    folha.includes(`.${nome} {`) ? '' : `${lugarDe(nome)}\n${emTexto(lida.raiz)}`,
  )
}

function cercar(raiz: Root, nome: string): void {
  const animacoes = new Set<string>()
  raiz.walkAtRules(/keyframes$/, animacao => {
    animacoes.add(animacao.params)
    animacao.params = `${nome}-${animacao.params}`
  })
  raiz.walkDecls(/^(-webkit-)?animation(-name)?$/, declaracao => {
    declaracao.value = declaracao.value.replace(/[-\w]+/g, palavra =>
      animacoes.has(palavra) ? `${nome}-${palavra}` : palavra,
    )
  })
  raiz.walkRules(regra => {
    const { parent } = regra
    if (parent?.type === 'rule' || (parent?.type === 'atrule' && /keyframes$/.test(parent.name))) return
    regra.selectors = regra.selectors.map(seletor => {
      // An id that the page has already is another one in the piece, such as "busca-2".
      const comIds = seletor.replace(/\[[^\]]*\]|#((?:\\.|[-\w\u0080-\uffff])+)/g, (parte, id?: string) =>
        id ? `:is(${parte}, [id|="${id}"])` : parte,
      )
      return /^:root(?![-\w])/.test(comIds) ? comIds.replace(':root', `.${nome}`) : `.${nome} ${comIds}`
    })
  })
}
