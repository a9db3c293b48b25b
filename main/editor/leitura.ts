// A page's text, read as a browser reads it, with the place that everything has in the text: so an edit replaces the few
// characters that it means, and every other one stays as the person or the agent wrote it.
import { defaultTreeAdapter as arvore, type DefaultTreeAdapterTypes, html as nomes, parse } from 'parse5'
import type { Elemento } from '../../shared/secoes'

export interface Trecho {
  readonly inicio: number
  readonly fim: number
}

/** Text as it is read on the page. Its place holds the same text as markup. */
export interface TextoDaPagina extends Trecho {
  readonly texto: string
}

export interface ElementoDaPagina extends Elemento<ElementoDaPagina>, Trecho {
  readonly parentElement: ElementoDaPagina | null
  readonly children: readonly ElementoDaPagina[]
  /** Its own texts, those between its children. */
  readonly textos: readonly TextoDaPagina[]
  /** Children and texts, in the order in which they are read. */
  readonly dentro: readonly (ElementoDaPagina | TextoDaPagina)[]
  readonly atributos: Readonly<Record<string, string>>
  /** Null for what no tag stands for: the browser adds a `tbody`, or goes on with a `b` that wasn't closed. */
  readonly tag: (Trecho & { readonly atributos: Readonly<Record<string, Trecho>> }) | null
  /** From its start tag to its end. Null when it has no content, as an `img`. */
  readonly conteudo: Trecho | null
  /** Whether an end tag of its own ends it. */
  readonly fechado: boolean
}

type No = DefaultTreeAdapterTypes.Element

const VAZIAS = new Set([
  ...['img', 'br', 'hr', 'input', 'source', 'meta', 'link'],
  ...['area', 'base', 'col', 'embed', 'param', 'track', 'wbr'],
])

interface Pagina {
  cabeca: ElementoDaPagina
  corpo: ElementoDaPagina
}

/** An edit asks several times, for the page as it was and as it becomes. */
let ultimas: (Pagina & { html: string })[] = []

function lembrar(html: string): Pagina {
  const lida = ultimas.find(pagina => pagina.html === html) ?? { html, ...lerPartes(html) }
  ultimas = [lida, ...ultimas.filter(pagina => pagina !== lida)].slice(0, 2)
  return lida
}

/** The page's body. */
export const lerPagina = (html: string): ElementoDaPagina => lembrar(html).corpo

export const lerCabeca = (html: string): ElementoDaPagina => lembrar(html).cabeca

function lerPartes(html: string): Pagina {
  // To the parser a byte-order mark would be the page's first letter, and all that follows would stand in its body.
  const marca = html.startsWith('\uFEFF') ? 1 : 0
  const pagina = parse(html.slice(marca), { sourceCodeLocationInfo: true })
  const raiz = pagina.childNodes.find(arvore.isElementNode)
  const parte = (nome: string) =>
    ler(
      raiz?.childNodes.filter(arvore.isElementNode).find(({ tagName }) => tagName === nome) ??
        arvore.createElement(nome, nomes.NS.HTML, []),
      null,
      marca,
    )
  return { cabeca: parte('head'), corpo: parte('body') }
}

function ler(no: No, parentElement: ElementoDaPagina | null, marca: number): ElementoDaPagina {
  const lugar = no.sourceCodeLocation
  const trecho = (de: { startOffset: number; endOffset: number }): Trecho => ({
    inicio: de.startOffset + marca,
    fim: de.endOffset + marca,
  })
  const tag = lugar?.startTag ?? null
  const fim = lugar?.endTag?.startOffset ?? lugar?.endOffset ?? 0
  const temConteudo = tag && !VAZIAS.has(no.tagName)
  const children: ElementoDaPagina[] = []
  const textos: TextoDaPagina[] = []
  const dentro: (ElementoDaPagina | TextoDaPagina)[] = []
  const elemento: ElementoDaPagina = {
    localName: no.tagName,
    parentElement,
    children,
    textos,
    dentro,
    atributos: Object.fromEntries(no.attrs.map(({ name, value }) => [name, value])),
    tag: tag && {
      ...trecho(tag),
      atributos: Object.fromEntries(
        Object.entries(lugar?.attrs ?? {}).map(([nome, atributo]) => [nome, trecho(atributo)]),
      ),
    },
    conteudo: temConteudo ? trecho({ startOffset: tag.endOffset, endOffset: fim }) : null,
    fechado: Boolean(lugar?.endTag),
    ...(lugar ? trecho(lugar) : { inicio: -1, fim: -1 }),
  }
  for (const filho of no.childNodes)
    if (arvore.isElementNode(filho)) {
      children.push(ler(filho, elemento, marca))
      dentro.push(children.at(-1)!)
    } else if (arvore.isTextNode(filho) && filho.sourceCodeLocation) {
      textos.push({ texto: filho.value, ...trecho(filho.sourceCodeLocation) })
      dentro.push(textos.at(-1)!)
    }
  return elemento
}

/** All elements in some, those further out first. */
export function todosEm(...de: ElementoDaPagina[]): ElementoDaPagina[] {
  const nos = [...de]
  for (const { children } of nos) for (const filho of children) nos.push(filho)
  return nos
}
