// The sections of a page file, as the visual editor numbers them, and their order.
import { decodeHTML } from 'entities'
import { secoesDe } from '../../shared/secoes'
import { type Edicao, ler, recusa } from './arquivo'
import { type ElementoDoTexto, lerElementos } from './elementos'

export interface SecaoDoArquivo {
  inicio: number
  fim: number
  tag: string
  rotulo: string
}

const MAX_ROTULO = 40

/** The section's first id, which may be of an element inside it, then its heading, its first class, its tag. */
function rotuloDe(html: string, tag: string): string {
  const id = /\sid=["']([^"']+)["']/.exec(html)?.[1]
  if (id) return `#${id}`
  const titulo = /<h[1-6](?:\s[^<>]*)?>(.*?)(?:<\/h[1-6]|$)/is
    .exec(html)?.[1]
    ?.replace(/<[^<>]*>/g, '')
    .trim()
  if (titulo) return decodeHTML(titulo).slice(0, MAX_ROTULO)
  const classe = /\sclass=["']([^"'\s]+)/.exec(html)?.[1]
  return classe ? `.${classe}` : tag
}

export const acharSecoes = (html: string): SecaoDoArquivo[] =>
  secoesDe(lerElementos(html)).map(({ inicio, fim, localName: tag }) => ({
    inicio,
    fim,
    tag,
    rotulo: rotuloDe(html.slice(inicio, fim), tag),
  }))

/** Empty for a page that can't be read. `pagina` is relative to the working copy. */
export const listarSecoes = async (realRoot: string, pagina = 'index.html'): Promise<SecaoDoArquivo[]> =>
  acharSecoes((await ler(realRoot, pagina)) ?? '')

const semFim = ({ fim, fimDoConteudo }: ElementoDoTexto) => fim === fimDoConteudo

/**
 * Takes a section to another one's place. It stays among those beside it: a section that left the `main`, or a footer
 * that got into it, would lose its looks. What stands between the sections keeps its place.
 */
export function moverSecao(html: string, de: number, para: number): Edicao {
  const secoes = secoesDe(lerElementos(html))
  const [secao, destino] = [secoes[de], secoes[para]]
  if (!secao || !destino || secao.parentElement !== destino.parentElement)
    return recusa('posicao fora da lista')
  const lugares = secoes.filter(({ parentElement }) => parentElement === secao.parentElement)
  if (lugares.some(semFim))
    return recusa('uma das seções não está fechada no arquivo — peça a mudança no chat')

  const ordem = lugares.filter(outra => outra !== secao)
  ordem.splice(lugares.indexOf(destino), 0, secao)
  let [novo, fim] = ['', 0]
  lugares.forEach((lugar, i) => {
    novo += html.slice(fim, lugar.inicio) + html.slice(ordem[i]!.inicio, ordem[i]!.fim)
    fim = lugar.fim
  })
  return { ok: true, html: novo + html.slice(fim) }
}
