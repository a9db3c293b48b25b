// The changes that an element of a page can go through, however it was addressed. Careless markup can be read in another way
// once something in it moves: an element that nothing ends takes in what now follows it. So each result is read again, and a
// change that would give another page than the one that was meant is refused.
import { recusa } from '../../../shared/registros/resultado'
import { conta, filhosDe } from '../../../shared/secoes'
import { trocarAtributo } from './atributos'
import { comIds, trocarIds } from './ids'
import { type ElementoDaPagina, lerPagina, todosEm } from './leitura'
import { arrumar, type Conteudo, comoEscrito, ehQuebra, ehTexto, trocarDito } from './texto'
import { aplicar, type Edicao, quebraDe, type Troca, trocar } from './trocas'

const IRREGULAR =
  'o código desta parte da página é irregular, e a mudança daria em outra coisa — peça no chat'
const NO_MEIO = 'há um desenho ou um script no meio deste texto — peça a mudança no chat'

/** What stands in the place of each changed element afterwards. */
type Lugares = ReadonlyMap<ElementoDaPagina, Conteudo>

/** A page as one text, by which two can be compared. `lugares` makes it the page that a change should lead to. */
function forma(pagina: ElementoDaPagina, lugares?: Lugares): string {
  let lida = ''
  const resto: (Conteudo[number] | string)[] = [pagina]
  while (resto.length) {
    const parte = resto.pop()!
    if (typeof parte === 'string') lida += parte
    else if (ehTexto(parte)) lida += parte.texto
    else if (ehQuebra(parte)) lida += '\n'
    else if (conta(parte)) {
      lida += `<${parte.localName}`
      // Ids are left out, as a copy has others.
      for (const [nome, valor] of Object.entries(parte.atributos))
        lida += ` ${nome}="${comIds(nome, valor, () => '')}"`
      lida += '>'
      resto.push('</>')
      for (let i = parte.dentro.length; i--; ) {
        const dentro = parte.dentro[i]!
        const aqui = ehTexto(dentro) ? undefined : lugares?.get(dentro)
        resto.push(...(aqui?.toReversed() ?? [dentro]))
      }
    }
  }
  return lida.replace(/\s+/g, ' ').replace(/ ?([<>]) ?/g, '$1')
}

function conferir(html: string, trocas: Troca[], lugares: Lugares): Edicao {
  if (!trocas.length) return trocar()
  let [pagina] = lugares.keys()
  while (pagina?.parentElement) pagina = pagina.parentElement
  const edicao = trocar(...trocas)
  const depois = lerPagina(aplicar(html, edicao.trocas))
  return forma(depois) === forma(pagina!, lugares) ? edicao : recusa(IRREGULAR)
}

/**
 * Takes an element to another one's place among `nos`. What stands between these elements in the file stays where it is.
 */
export function reordenar(html: string, nos: readonly ElementoDaPagina[], de: number, para: number): Edicao {
  const ordem = nos.toSpliced(de, 1).toSpliced(para, 0, nos[de]!)
  const mudados = nos.map((no, i) => [no, ordem[i]!] as const).filter(([no, outro]) => no !== outro)
  return conferir(
    html,
    mudados.map(([{ inicio, fim }, outro]) => ({
      inicio,
      fim,
      texto: html.slice(outro.inicio, outro.fim),
    })),
    new Map(mudados.map(([no, outro]) => [no, [outro]])),
  )
}

export const remover = (html: string, no: ElementoDaPagina): Edicao =>
  conferir(html, [{ inicio: no.inicio, fim: no.fim, texto: '' }], new Map([[no, []]]))

/**
 * Puts a copy right after an element. It has the same marks (see `marcas.ts`) and so the same looks. Links elsewhere to ids
 * in it go on leading to the original.
 */
export function duplicar(html: string, no: ElementoDaPagina, entre: string): Edicao {
  const { trocas } = trocar(...trocarIds(html, todosEm([no]), lerPagina(html), '-copia'))
  const texto = emLinhas(html, entre) + aplicar(html.slice(0, no.fim), trocas).slice(no.inicio)
  return conferir(html, [{ inicio: no.fim, fim: no.fim, texto }], new Map([[no, [no, no]]]))
}

/** Puts markup right after an element. */
export function inserirDepois(html: string, no: ElementoDaPagina, markup: string): Edicao {
  const texto = emLinhas(html, markup)
  return conferir(html, [{ inicio: no.fim, fim: no.fim, texto }], new Map([[no, [no, ...dentroDe(texto)]]]))
}

/** Puts markup into an element, as the last thing in it. */
export function inserirNoFim(html: string, no: ElementoDaPagina, markup: string): Edicao {
  const texto = emLinhas(html, markup)
  const lugar = no.conteudo?.fim ?? no.fim
  const cheio = { ...no, dentro: [...no.dentro, ...dentroDe(texto)] }
  return conferir(html, [{ inicio: lugar, fim: lugar, texto }], new Map([[no, [cheio]]]))
}

/** Puts markup into an element, as the first thing in it, after the white space that was there. */
export function inserirNoComeco(html: string, no: ElementoDaPagina, markup: string): Edicao {
  if (!no.conteudo) return recusa(IRREGULAR)
  const { inicio } = no.conteudo
  const texto = /^\s*/.exec(html.slice(inicio))![0] + markup
  const cheio = { ...no, dentro: [...dentroDe(texto), ...no.dentro] }
  return conferir(html, [{ inicio, fim: inicio, texto }], new Map([[no, [cheio]]]))
}

const dentroDe = (markup: string): Conteudo => lerPagina(`<body>${markup}`).dentro

const emLinhas = (html: string, texto: string) => texto.replaceAll('\n', quebraDe(html))

/** Whether an element holds nothing but text; line breaks are a part of it. */
export const soTemTexto = (no: ElementoDaPagina): boolean => filhosDe(no).every(ehQuebra)

export const escreverTexto = (html: string, no: ElementoDaPagina, novo: string): Edicao =>
  soTemTexto(no)
    ? escreverTrecho(html, no, no.dentro, novo)
    : recusa('este elemento tem outros dentro — selecione o de dentro para editar o texto')

/** Writes another text in the place of `trecho`, a run of the element's content. All else in the element stays. */
export function escreverTrecho(html: string, no: ElementoDaPagina, trecho: Conteudo, novo: string): Edicao {
  if (!no.conteudo) return recusa('elemento sem conteúdo de texto')
  const escrito = comoEscrito(no)
  const texto = arrumar(novo, escrito)
  const troca = trocarDito(html, trecho, texto, escrito, no.conteudo.inicio)
  if (!troca) return recusa(NO_MEIO)
  if (html.slice(troca.inicio, troca.fim) === troca.texto) return trocar()
  // The white space around the text stays.
  const antes = trecho.map(parte => (ehTexto(parte) ? parte.texto : '')).join('')
  const depois = { ...troca, texto: antes.replace(antes.trim(), () => texto) }
  const dentro = no.dentro.toSpliced(Math.max(0, no.dentro.indexOf(trecho[0]!)), trecho.length, depois)
  return conferir(html, [troca], new Map([[no, [{ ...no, dentro }]]]))
}

type Atributos = Readonly<Record<string, string>>

/**
 * Attributes with the picture in other sizes, which browsers prefer, or for a script that shows it once it comes into view.
 */
const OUTRA_FORMA = /^(?:srcset|sizes|data-(?:lazy|original|.*src).*)$/

const semOutraForma = ({ atributos }: ElementoDaPagina): Atributos =>
  Object.fromEntries(
    Object.keys(atributos)
      .filter(nome => OUTRA_FORMA.test(nome))
      .map(nome => [nome, '']),
  )

/** Gives an element new values for some attributes. A blank value takes its attribute away. */
export function escreverAtributos(html: string, no: ElementoDaPagina, novos: Atributos): Edicao {
  const mudancas = new Map([[no, novos]])
  // The old picture's other sizes and formats go: browsers would prefer them to the new picture.
  if (novos.src && no.localName === 'img') {
    mudancas.set(no, { ...semOutraForma(no), ...novos })
    const irmaos = no.parentElement?.localName === 'picture' ? filhosDe(no.parentElement) : []
    for (const irmao of irmaos) if (irmao.localName === 'source') mudancas.set(irmao, semOutraForma(irmao))
  }
  const trocas: Troca[] = []
  const lugares = new Map<ElementoDaPagina, Conteudo>()
  for (const [no, valores] of mudancas) {
    if (!no.tag) return recusa(IRREGULAR)
    const atributos = { ...no.atributos }
    for (const [nome, valor] of Object.entries(valores)) {
      const troca = trocarAtributo(html, no, nome, valor)
      if (troca) trocas.push(troca)
      if (valor.trim()) atributos[nome] = valor
      else delete atributos[nome]
    }
    lugares.set(no, [{ ...no, atributos }])
  }
  return conferir(html, trocas, lugares)
}
