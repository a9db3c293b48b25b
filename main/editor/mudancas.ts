// The changes that an element of a page can go through, however it was addressed. Careless markup can be read in another way
// once something in it moves: an element that nothing ends takes in what now follows it. So each result is read again, and a
// change that would give another page than the one that was meant is refused.
import { conta, filhosDe } from '../../shared/secoes'
import { recusa } from './arquivo'
import { type ElementoDaPagina, lerPagina } from './leitura'
import { arrumar, type Conteudo, comoEscrito, ehQuebra, ehTexto, quebraDe, trocarDito } from './texto'
import { aplicar, type Edicao, type Troca, trocar } from './trocas'

const IRREGULAR =
  'o código desta parte da página é irregular, e a mudança daria em outra coisa — peça no chat'
const NO_MEIO = 'há um desenho ou um script no meio deste texto — peça a mudança no chat'

/** What stands in an element's place afterwards. */
type Lugares = ReadonlyMap<ElementoDaPagina, Conteudo>

/** A copy differs from its element in these. */
const SO_DE_UM = ['id', 'data-mivo']

/** What the person sees of a page, in one text. */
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
      for (const [nome, valor] of Object.entries(parte.atributos))
        if (!SO_DE_UM.includes(nome)) lida += ` ${nome}="${valor}"`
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

/** Takes an element to another one's place. What stands between them all keeps its own. */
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

/** `renomeado` is the element whose id the copy can't share. */
export function duplicar(
  html: string,
  no: ElementoDaPagina,
  entre: string,
  renomeado?: ElementoDaPagina,
): Edicao {
  const { trocas } = trocar(
    ...[semAtributo(html, no, 'data-mivo'), renomeado && outroId(html, renomeado)].filter(
      troca => troca !== undefined,
    ),
  )
  const copia = aplicar(html.slice(0, no.fim), trocas).slice(no.inicio)
  const texto = emLinhas(html, entre) + copia
  return conferir(html, [{ inicio: no.fim, fim: no.fim, texto }], new Map([[no, [no, no]]]))
}

/** Right after an element. */
export function inserirDepois(html: string, no: ElementoDaPagina, markup: string): Edicao {
  const texto = emLinhas(html, markup)
  return conferir(html, [{ inicio: no.fim, fim: no.fim, texto }], new Map([[no, [no, ...dentroDe(texto)]]]))
}

/** As the last thing in an element. */
export function inserirNoFim(html: string, no: ElementoDaPagina, markup: string): Edicao {
  const texto = emLinhas(html, markup)
  const lugar = no.conteudo?.fim ?? no.fim
  const cheio = { ...no, dentro: [...no.dentro, ...dentroDe(texto)] }
  return conferir(html, [{ inicio: lugar, fim: lugar, texto }], new Map([[no, [cheio]]]))
}

const dentroDe = (markup: string): Conteudo => lerPagina(`<body>${markup}`).dentro

const emLinhas = (html: string, texto: string) => texto.replaceAll('\n', quebraDe(html))

/** A line break belongs to the text that it breaks. */
export const soTemTexto = (no: ElementoDaPagina): boolean => filhosDe(no).every(ehQuebra)

export const escreverTexto = (html: string, no: ElementoDaPagina, novo: string): Edicao =>
  soTemTexto(no)
    ? escreverTrecho(html, no, no.dentro, novo)
    : recusa('este elemento tem outros dentro — selecione o de dentro para editar o texto')

/** `trecho` is a run of the element's content. All else in there stays. */
export function escreverTrecho(html: string, no: ElementoDaPagina, trecho: Conteudo, novo: string): Edicao {
  if (!no.conteudo) return recusa('elemento sem conteúdo de texto')
  const escrito = comoEscrito(no)
  const texto = arrumar(novo, escrito)
  const troca = trocarDito(html, trecho, texto, escrito, no.conteudo.inicio)
  if (!troca) return recusa(NO_MEIO)
  if (html.slice(troca.inicio, troca.fim) === troca.texto) return trocar()
  // The white space around it stays.
  const antes = trecho.map(parte => (ehTexto(parte) ? parte.texto : '')).join('')
  const depois = { ...troca, texto: antes.replace(antes.trim(), () => texto) }
  const dentro = no.dentro.toSpliced(Math.max(0, no.dentro.indexOf(trecho[0]!)), trecho.length, depois)
  return conferir(html, [troca], new Map([[no, [{ ...no, dentro }]]]))
}

/** A browser reads past blanks and control characters in the scheme. */
export const ehProibido = (atributo: string, valor: string): boolean =>
  ['href', 'src'].includes(atributo) &&
  /^(?:javascript|data|vbscript):/i.test(valor.replace(/[\s\0-\x20]/g, ''))

/** Without a value, the attribute goes. */
export function escreverAtributo(html: string, no: ElementoDaPagina, nome: string, valor: string): Edicao {
  if (!no.tag) return recusa(IRREGULAR)
  const { [nome]: antes, ...outros } = no.atributos
  const vazio = !valor.trim()
  if (vazio ? antes === undefined : valor === antes) return trocar()
  const lugar = no.tag.atributos[nome]
  const escrito = `${nome}="${valor.replaceAll('&', '&amp;').replaceAll('"', '&quot;')}"`
  // Behind the last attribute, as a "/" at the end of the tag may belong to its value.
  const fim = Math.max(
    no.tag.inicio + 1 + no.localName.length,
    ...Object.values(no.tag.atributos).map(atributo => atributo.fim),
  )
  const troca = vazio
    ? semAtributo(html, no, nome)!
    : lugar
      ? { ...lugar, texto: escrito }
      : { inicio: fim, fim, texto: ` ${escrito}` }
  const atributos = vazio ? outros : { ...no.atributos, [nome]: valor }
  return conferir(html, [troca], new Map([[no, [{ ...no, atributos }]]]))
}

/** The attribute goes with the white space before it, unless what follows needs some: a "/" could join the value before. */
function semAtributo(html: string, { tag }: ElementoDaPagina, nome: string): Troca | undefined {
  const lugar = tag?.atributos[nome]
  if (!lugar) return undefined
  let { inicio } = lugar
  while (/\s/.test(html[inicio - 1]!)) inicio--
  return { inicio, fim: lugar.fim, texto: /[\s>]/.test(html[lugar.fim]!) ? '' : ' ' }
}

function outroId(html: string, { tag, atributos }: ElementoDaPagina): Troca | undefined {
  const lugar = tag?.atributos.id
  if (!lugar) return undefined
  let novo = '-copia'
  for (let n = 2; html.includes(atributos.id + novo); n++) novo = `-copia-${n}`
  const fim = /["']/.test(html[lugar.fim - 1]!) ? lugar.fim - 1 : lugar.fim
  return { inicio: fim, fim, texto: novo }
}
