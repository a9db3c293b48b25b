// What an element says, and how another text gets in its place. Only the words that change are written anew: the icon in a
// button, a blank that doesn't break and the lines into which a paragraph is broken in the file outlive it.
import { decodeHTML } from 'entities'
import { conta } from '../../../shared/secoes'
import { type ElementoDaPagina, PREFORMATADOS, type TextoDaPagina, type Trecho } from './leitura'
import { quebraDe, type Troca } from './trocas'

/** What lies in an element, or a run of it. */
export type Conteudo = readonly (ElementoDaPagina | TextoDaPagina)[]

export const ehTexto = (parte: Conteudo[number]): parte is TextoDaPagina => 'texto' in parte
export const ehQuebra = (parte: Conteudo[number]): boolean => !ehTexto(parte) && parte.localName === 'br'

/** Whether line ends and blanks in an element count as they are written, as in a `pre`. */
export function comoEscrito(no: ElementoDaPagina | null): boolean {
  for (let este = no; este; este = este.parentElement) if (PREFORMATADOS.has(este.localName)) return true
  return false
}

/** As a text is read: white space is one blank, and a line ends only where it was meant to. */
export const arrumar = (texto: string, escrito = false): string =>
  escrito
    ? texto.replace(/\r\n?/g, '\n').trim()
    : texto
        .replace(/[^\S\n]+/g, ' ')
        .replace(/ ?\n ?/g, '\n')
        .trim()

/** The text of some content, without that of the elements in it; each of those leaves a blank. */
export const lerTexto = (conteudo: Conteudo, escrito = false): string =>
  arrumar(
    conteudo
      .map(parte => {
        if (ehTexto(parte)) return escrito ? parte.texto : parte.texto.replace(/\s+/g, ' ')
        if (ehQuebra(parte)) return '\n'
        return conta(parte) ? ' ' : ''
      })
      .join(''),
    escrito,
  )

/** All that is read in an element, on one line, or as much of it as makes `maximo` characters. */
export function lerTudo(no: ElementoDaPagina, entre: string, maximo = Number.POSITIVE_INFINITY): string {
  let lido = ''
  const resto: Conteudo[number][] = [no]
  while (resto.length && lido.length < maximo) {
    const parte = resto.pop()!
    if (ehTexto(parte) || ehQuebra(parte)) {
      const dito = ehTexto(parte) ? (entre + parte.texto).replace(/\s+/g, ' ') : ' '
      lido += !lido || lido.endsWith(' ') ? dito.trimStart() : dito
    } else if (conta(parte)) for (let i = parte.dentro.length; i--; ) resto.push(parte.dentro[i]!)
  }
  return lido.trim()
}

/** A word, a blank or a line end, with its place in the page's file. */
interface Pedaco extends Trecho {
  dito: string
}

const PEDACOS = /<\/?[a-z][^>]*>|\s+|&#?\w+;?|[^\s&<]+|[&<]/gi

/** The pieces of some content, without the white space around all of it and without what isn't read. */
function pedacosDe(html: string, conteudo: Conteudo, escrito: boolean): Pedaco[] {
  const pedacos: Pedaco[] = []
  const branco = (pedaco?: Pedaco) => !pedaco?.dito.trim()
  const por = (pedaco: Pedaco) => {
    const anterior = pedacos.at(-1)
    if (branco(pedaco) && (!anterior || (!escrito && pedaco.dito === ' ' && branco(anterior)))) return
    if (!escrito && pedaco.dito === '\n' && anterior?.dito === ' ') pedacos.pop()
    pedacos.push(pedaco)
  }
  for (const parte of conteudo)
    if (ehQuebra(parte)) por({ inicio: parte.inicio, fim: parte.fim, dito: '\n' })
    else if (ehTexto(parte)) {
      let fim = parte.inicio
      for (const codigo of html.slice(parte.inicio, parte.fim).match(PEDACOS) ?? []) {
        const inicio = fim
        fim += codigo.length
        // A tag without an effect, such as an end tag that ends nothing, isn't read. In a `textarea` it is.
        if (codigo.length > 1 && codigo.startsWith('<') && !parte.texto.includes(codigo)) continue
        const dito = decodeHTML(codigo)
        por({ inicio, fim, dito: escrito ? dito.replace(/\r\n?/g, '\n') : dito.replace(/\s+/g, ' ') })
      }
    }
  while (pedacos.length && branco(pedacos.at(-1))) pedacos.pop()
  return pedacos
}

/**
 * What has to be replaced for `conteudo` to say `novo`, a text that `arrumar` has put in order. Null when an icon would go
 * with it. `vazio` is the place of a text where there is nothing yet.
 */
export function trocarDito(
  html: string,
  conteudo: Conteudo,
  novo: string,
  escrito: boolean,
  vazio: number,
): Troca | null {
  const pedacos = pedacosDe(html, conteudo, escrito)
  let [de, inicio] = [0, 0]
  for (let dito = pedacos[de]?.dito; dito && novo.startsWith(dito, inicio); dito = pedacos[de]?.dito) {
    inicio += dito.length
    de++
  }
  let [ate, fim] = [pedacos.length, novo.length]
  for (; ate > de; ate--) {
    const { dito } = pedacos[ate - 1]!
    if (fim - dito.length < inicio || !novo.startsWith(dito, fim - dito.length)) break
    fim -= dito.length
  }
  const texto = emHtml(novo.slice(inicio, fim), escrito ? quebraDe(html) : '<br>')
  if (de < ate) {
    const troca = { inicio: pedacos[de]!.inicio, fim: pedacos[ate - 1]!.fim, texto }
    const perde = conteudo.some(
      parte => !ehTexto(parte) && !ehQuebra(parte) && troca.inicio < parte.inicio && parte.fim < troca.fim,
    )
    return perde ? null : troca
  }
  const lugar = pedacos[de - 1]?.fim ?? pedacos[0]?.inicio ?? conteudo.at(-1)?.fim ?? vazio
  return { inicio: lugar, fim: lugar, texto }
}

const emHtml = (texto: string, quebra: string) =>
  texto.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('\n', quebra)
