// Where the links of what is put into a page lead: to the site's owner, and to the site's own sections. What the site lacks
// becomes a marker, which the person sees and Claude knows from other pages.
import { trocarAtributo } from './atributos'
import { CONTATO, type Contatos } from './contatos'
import { type ElementoDaPagina, lerPagina, lerSecoes, todosEm } from './leitura'
import { mudarTrecho } from './trecho'
import type { Troca } from './trocas'

/** A page's elements, its sections in front: a field in one may have the same name. */
export const partesDe = (html: string): ElementoDaPagina[] => [
  ...lerSecoes(html),
  ...todosEm([lerPagina(html)]),
]

/** The page's section for something, or else where its own links for that lead. */
function acharParte(nos: readonly ElementoDaPagina[], nome: RegExp): string | undefined {
  const parte = nos.find(({ atributos: { id } }) => id && nome.test(id))
  if (parte) return `#${parte.atributos.id}`
  return nos
    .filter(({ localName }) => localName === 'a')
    .map(({ atributos: { href = '' } }) => href)
    .find(href => !href.startsWith('#') && nome.test(href))
}

/** Where the page's visitors can write or call: its section for that, or else an address of the owner's. */
export const acharContato = (
  nos: readonly ElementoDaPagina[],
  { whatsapp, telefone, email }: Contatos,
): string | undefined => acharParte(nos, CONTATO) ?? whatsapp ?? telefone ?? email

interface Destinos extends Contatos {
  /** Where to write or call, in whatever way. */
  contato?: string | undefined
}

type Destino = (destinos: Destinos, nos: readonly ElementoDaPagina[]) => string | undefined

/** What sections and pages of a site are called. Others' pages have such names too. */
const PARTES = {
  precos: /^(?!\w+:).*(?:pre[cç]o|pric|plano)/i,
  servicos: /^(?!\w+:).*(?:servi|produt|product|portf[oó]lio)/i,
  sobre: /^(?!\w+:).*(?:\bsobre\b|about|quem|equipe|\bteam)/i,
  privacidade: /^(?!\w+:).*priva/i,
}

/**
 * The examples in blocks, what the site has in the place of each, and what its marker says. Without one, the link stays as
 * it is: the section that it's for may still come.
 */
const EXEMPLOS: readonly [exemplo: RegExp, destino: Destino, falta?: string][] = [
  [/^https:\/\/wa\.me\/\d/, ({ whatsapp }) => whatsapp, 'número do WhatsApp'],
  [/^tel:/, ({ telefone }) => telefone, 'telefone'],
  [/^mailto:/, ({ email }) => email, 'e-mail'],
  [/^https:\/\/www\.google\.com\/maps/, ({ mapa }) => mapa, 'endereço'],
  [/CODIGO-AQUI$/, () => undefined, 'endereço do vídeo'],
  [/^#contato$/, ({ contato }) => contato, 'contato'],
  // Who finds no prices can ask for them.
  [/^#precos$/, ({ contato }, nos) => acharParte(nos, PARTES.precos) ?? contato],
  [/^#servicos$/, (_, nos) => acharParte(nos, PARTES.servicos)],
  [/^#sobre$/, (_, nos) => acharParte(nos, PARTES.sobre)],
  [/^#emails$/, () => undefined, 'serviço que guarda os e-mails'],
  [/^#pagina$/, () => undefined, 'página'],
  [/^#privacidade$/, (_, nos) => acharParte(nos, PARTES.privacidade), 'política de privacidade'],
]

/** A block's markup, its links leading to where those of the site and of the page with these elements do. */
export const comDestinos = (markup: string, nos: readonly ElementoDaPagina[], destinos: Destinos): string =>
  mudarTrecho(markup, (seus, texto) =>
    seus.flatMap(no => {
      const { action = '', href = action } = no.atributos
      const [, achar, falta] = EXEMPLOS.find(([exemplo]) => exemplo.test(href)) ?? []
      const destino = achar?.(destinos, nos)
      if (!destino) return falta ? [semEndereco(texto, no), marcar(texto, no, falta)] : []
      // The message that a conversation begins with stays.
      const mensagem = /me\/\d+$/.test(destino) ? (/\?.*/.exec(href)?.[0] ?? '') : ''
      return [trocarAtributo(texto, no, 'href', destino + mensagem), comoSeLe(no, destino)]
    }),
  )

/** Some frameworks give a link without an address other colours, unless it can have the focus. */
function semEndereco(markup: string, no: ElementoDaPagina): Troca | null {
  const href = no.tag?.atributos.href
  return href ? { ...href, texto: 'tabindex="0"' } : trocarAtributo(markup, no, 'action', '')
}

/** A number or an address that people read, and no mere "24 h". */
const ENDERECO_DITO = /@|(?:\d\D{0,3}){8}/

/** Where a link's text is the example's number or address, it becomes that of the site. */
function comoSeLe({ conteudo, textos }: ElementoDaPagina, destino: string): Troca | null {
  const [, endereco] = /^(?:tel|mailto):(.*)/.exec(destino) ?? []
  if (!endereco || !conteudo || !textos.some(({ texto }) => ENDERECO_DITO.test(texto))) return null
  const [, ddd, inicio, fim] = /^(?:\+?55)?(\d\d)(\d{4,5})(\d{4})$/.exec(endereco) ?? []
  return { ...conteudo, texto: ddd ? `(${ddd}) ${inicio}-${fim}` : endereco.replace('@', '<wbr>@') }
}

/** Says behind a link's last words what it lacks, or in their place where they are an example of just that. */
function marcar(markup: string, no: ElementoDaPagina, falta: string): Troca | null {
  const marca = `<mark>[${falta}]</mark>`
  const dito = todosEm([no])
    .flatMap(({ localName, textos }) => (localName === 'script' ? [] : textos))
    .findLast(({ texto }) => texto.trim())
  if (!dito || !no.conteudo) return null
  if (ENDERECO_DITO.test(dito.texto)) return { ...no.conteudo, texto: marca }
  const fim = markup.slice(0, dito.fim).trimEnd().length
  return { inicio: fim, fim, texto: ` ${marca}` }
}

/** What the markers in a block ask for, each once. */
export const marcadosEm = (markup: string): string[] => [
  ...new Set(Array.from(markup.matchAll(/<mark>\[([^\]]+)/g), ([, falta]) => falta!)),
]
