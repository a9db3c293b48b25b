// A page's text, read as a browser reads it, with the place that everything has in the text: so an edit replaces the few
// characters that it means, and every other one stays as the person or the agent wrote it.
import { defaultTreeAdapter as arvore, type DefaultTreeAdapterMap, html as nomes, type Token } from 'parse5'
import type { Elemento } from '../../shared/secoes'
import { Analisador } from './analisador'

export interface Trecho {
  readonly inicio: number
  readonly fim: number
}

/** Text as it is read on the page. Its place holds the same text as markup; what a stray tag cuts in two is two texts. */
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
  /** What stands between its tags. Null when nothing can, as in an `img`. */
  readonly conteudo: Trecho | null
  /** Whether an end tag of its own ends it. */
  readonly fechado: boolean
}

type No = DefaultTreeAdapterMap['element']

const VAZIAS = new Set([
  ...['img', 'br', 'hr', 'input', 'source', 'meta', 'link'],
  ...['area', 'base', 'col', 'embed', 'param', 'track', 'wbr'],
])

/** A line break right after their tag isn't read. */
const COM_LINHAS = new Set(['pre', 'listing', 'textarea'])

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

/** The page's body. Empty when no person can have made the page: a few careless tags can stand for millions of elements. */
export const lerPagina = (html: string): ElementoDaPagina => lembrar(html).corpo

export const lerCabeca = (html: string): ElementoDaPagina => lembrar(html).cabeca

function lerPartes(html: string): Pagina {
  try {
    // To the parser a byte-order mark would be the page's first letter, and all that follows would stand in its body.
    const pagina = Analisador.parse<DefaultTreeAdapterMap>(html.replace(/^\uFEFF/, ' '), {
      sourceCodeLocationInfo: true,
    })
    const raiz = pagina.childNodes.find(arvore.isElementNode)
    const partes = raiz?.childNodes.filter(arvore.isElementNode) ?? []
    const parte = (nome: string) => ler(html, partes.find(({ tagName }) => tagName === nome) ?? vazio(nome))
    return { cabeca: parte('head'), corpo: parte('body') }
  } catch (falha) {
    if (!(falha instanceof RangeError)) throw falha
    return { cabeca: ler(html, vazio('head')), corpo: ler(html, vazio('body')) }
  }
}

const vazio = (nome: string): No => arvore.createElement(nome, nomes.NS.HTML, [])

const trecho = (lugar: Token.Location): Trecho => ({ inicio: lugar.startOffset, fim: lugar.endOffset })

/** `inicio` is where an element without a tag stands. */
function ler(
  html: string,
  no: No,
  parentElement: ElementoDaPagina | null = null,
  inicio = 0,
): ElementoDaPagina {
  const { tagName: localName, sourceCodeLocation: lugar } = no
  const atributos: Record<string, string> = {}
  for (const { name, value } of no.attrs) atributos[name] = value
  const tag = lugar?.startTag
    ? {
        ...trecho(lugar.startTag),
        // An edit asks for those of one element.
        get atributos() {
          return Object.fromEntries(
            Object.entries(lugar.attrs ?? {}).map(([nome, onde]) => [nome, trecho(onde)]),
          )
        },
      }
    : null
  const children: ElementoDaPagina[] = []
  const textos: TextoDaPagina[] = []
  const dentro: (ElementoDaPagina | TextoDaPagina)[] = []
  const quebra = tag && COM_LINHAS.has(localName) ? /^\r?\n/.exec(html.slice(tag.fim, tag.fim + 2)) : null
  const comeco = (tag?.fim ?? inicio) + (quebra?.[0].length ?? 0)
  const conteudo = { inicio: comeco, fim: comeco }
  const elemento = {
    localName,
    parentElement,
    children,
    textos,
    dentro,
    atributos,
    tag,
    conteudo: VAZIAS.has(localName) ? null : conteudo,
    fechado: false,
    inicio: tag?.inicio ?? inicio,
    fim: 0,
  }
  for (const filho of no.childNodes) {
    let parte: ElementoDaPagina | TextoDaPagina
    if (arvore.isElementNode(filho)) {
      parte = ler(html, filho, elemento, conteudo.fim)
      children.push(parte)
    } else if (arvore.isTextNode(filho) && filho.sourceCodeLocation) {
      parte = { texto: filho.value, ...trecho(filho.sourceCodeLocation) }
      // After that line break the parser begins a text too early, or in the middle of its first reference.
      if (quebra && !dentro.length && (parte.inicio < comeco || html[comeco] === '&'))
        parte = { ...parte, inicio: comeco }
      textos.push(parte)
    } else continue
    dentro.push(parte)
    conteudo.fim = Math.max(conteudo.fim, parte.fim)
  }
  // A `form` may hold more than what stands before its end tag.
  const fechamento = lugar?.endTag && lugar.endTag.startOffset >= conteudo.fim ? lugar.endTag : null
  elemento.fechado = fechamento !== null
  conteudo.fim = fechamento?.startOffset ?? Math.max(conteudo.fim, lugar?.endOffset ?? 0)
  elemento.fim = fechamento?.endOffset ?? conteudo.fim
  return elemento
}

/** All elements in some, those further out first. */
export function todosEm(...de: ElementoDaPagina[]): ElementoDaPagina[] {
  const nos = [...de]
  for (const { children } of nos) for (const filho of children) nos.push(filho)
  return nos
}
