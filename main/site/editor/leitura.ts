// A page's text, read as a browser reads it, with the place that everything has in the text: so an edit replaces the few
// characters that it means, and every other one stays as the person or the agent wrote it.
import { defaultTreeAdapter as arvore, type DefaultTreeAdapterMap, html as nomes, type Token } from 'parse5'
import { type Elemento, secoesDe } from '../../../shared/secoes'
import { Analisador, MAX_FUNDURA } from './analisador'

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

/** Their text is read as it is written, but for a line break right after their tag. */
export const PREFORMATADOS = new Set(['pre', 'listing', 'textarea'])

interface Pagina {
  readonly html: string
  readonly cabeca: ElementoDaPagina
  readonly corpo: ElementoDaPagina
  readonly secoes: readonly ElementoDaPagina[]
}

/** The latest two: an edit asks several times, for the page as it was and as it becomes. */
let ultimas: Pagina[] = []

function lembrar(html: string): Pagina {
  const lida = ultimas.find(pagina => pagina.html === html) ?? lerPartes(html)
  ultimas = [lida, ...ultimas.filter(pagina => pagina !== lida)].slice(0, 2)
  return lida
}

/** The page's body. Empty when no person can have made the page: a few careless tags can stand for millions of elements. */
export const lerPagina = (html: string): ElementoDaPagina => lembrar(html).corpo

export const lerCabeca = (html: string): ElementoDaPagina => lembrar(html).cabeca

/** The page's sections, in the order in which addresses count them. */
export const lerSecoes = (html: string): readonly ElementoDaPagina[] => lembrar(html).secoes

function lerPartes(html: string): Pagina {
  const partes = analisar(html)
  const parte = (nome: string) =>
    ler(html, partes.find(({ tagName }) => tagName === nome) ?? arvore.createElement(nome, nomes.NS.HTML, []))
  const corpo = parte('body')
  return { html, cabeca: parte('head'), corpo, secoes: secoesDe(corpo) }
}

function analisar(html: string): No[] {
  try {
    // To the parser a byte-order mark would be the page's first letter, and all that follows would stand in its body.
    const texto = html.replace(/^\uFEFF/, ' ')
    const pagina = Analisador.parse<DefaultTreeAdapterMap>(texto, { sourceCodeLocationInfo: true })
    return pagina.childNodes.find(arvore.isElementNode)?.childNodes.filter(arvore.isElementNode) ?? []
  } catch (falha) {
    if (falha instanceof RangeError) return []
    throw falha
  }
}

const trecho = (lugar: Token.Location): Trecho => ({ inicio: lugar.startOffset, fim: lugar.endOffset })

/** `inicio` is where an element without a tag stands. */
function ler(
  html: string,
  no: No,
  parentElement: ElementoDaPagina | null = null,
  inicio = 0,
  fundura = 0,
): ElementoDaPagina {
  const { tagName: localName, sourceCodeLocation: lugar } = no
  const atributos: Record<string, string> = {}
  for (const { prefix, name, value } of no.attrs) atributos[prefix ? `${prefix}:${name}` : name] = value
  const tag = lugar?.startTag
    ? {
        ...trecho(lugar.startTag),
        // Only when they are asked for, as an edit needs the attributes of one element alone.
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
  const quebra = tag && PREFORMATADOS.has(localName) ? /^\r?\n/.exec(html.slice(tag.fim, tag.fim + 2)) : null
  const comeco = (tag?.fim ?? inicio) + (quebra?.[0].length ?? 0)
  const conteudo = { inicio: comeco, fim: comeco }
  const elemento = {
    localName,
    classes: atributos.class?.split(/\s+/).filter(Boolean) ?? [],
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
  // Only hostile markup gets any deeper, and who reads the tree may have to go down it level by level.
  for (const filho of fundura < MAX_FUNDURA ? no.childNodes : []) {
    let parte: ElementoDaPagina | TextoDaPagina
    if (arvore.isElementNode(filho)) {
      parte = ler(html, filho, elemento, conteudo.fim, fundura + 1)
      children.push(parte)
    } else if (arvore.isTextNode(filho) && filho.sourceCodeLocation) {
      parte = { texto: filho.value, ...trecho(filho.sourceCodeLocation) }
      // After a line break right behind its tag, a text begins too early for the parser, or in its first
      // reference.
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

/** Some elements and all that are in them, in the order in which they are read. `filhos` may leave out some. */
export function todosEm(
  de: readonly ElementoDaPagina[],
  filhos = ({ children }: ElementoDaPagina): readonly ElementoDaPagina[] => children,
): ElementoDaPagina[] {
  const todos: ElementoDaPagina[] = []
  const resto = de.toReversed()
  for (let no = resto.pop(); no; no = resto.pop()) {
    todos.push(no)
    for (const filho of filhos(no).toReversed()) resto.push(filho)
  }
  return todos
}
