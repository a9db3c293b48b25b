// Where the links of what is put into a site lead: to the telephone, the WhatsApp, the e-mail and the map that the site's own links
// have, and to its own sections. What the site lacks becomes a marker, which the person sees and Claude knows from other pages.
import { readFile, stat } from 'node:fs/promises'
import { andar } from '../../base/disco/arvore'
import { textoDaPagina } from '../../base/disco/codificacao'
import { FORA } from '../projetos/paginas'
import type { ProjectRecord } from '../projetos/projeto'
import { trocarAtributo } from './atributos'
import { type ElementoDaPagina, lerPagina, lerSecoes, todosEm } from './leitura'
import { mudarTrecho } from './trecho'
import type { Troca } from './trocas'

/** The addresses of a site's owner, as links have them. */
export type Contatos = Partial<Record<'whatsapp' | 'telefone' | 'email' | 'mapa', string>>

const COM_LINKS = /\.(?:html?|php|[cm]?[jt]sx?|vue|svelte|astro|mdx?|json|ya?ml|njk|liquid|hbs|ejs|pug)$/i
const MAX_ARQUIVOS = 400
const MAX_BYTES = 500_000

const CONTATO = /contat|contact/i

const NUMERO = String.raw`(?:\+|%2B)?(?:[\d ().-]|%20){8,}`

/** How links name each channel, and the address that others can use from what was found there; empty when it's no real one. */
const NOS_LINKS: readonly [canal: keyof Contatos, achar: RegExp, enderecoDe: (achado: string) => string][] = [
  [
    'whatsapp',
    new RegExp(
      `(?:wa\\.me/|whatsapp(?:\\.com/|://)send/?\\?(?:[^\\s"'\`<>]*&)?phone=)(message/\\w+|${NUMERO})`,
      'gi',
    ),
    achado => comNumero('https://wa.me/', achado.startsWith('message/') ? achado : digitosDe(achado)),
  ],
  [
    'telefone',
    new RegExp(`\\btel:(${NUMERO})`, 'gi'),
    achado => comNumero(/^ *(?:\+|%2B)/i.test(achado) ? 'tel:+' : 'tel:', digitosDe(achado)),
  ],
  [
    'email',
    /\bmailto:([\w.+-]+@[\w-]+(?:\.[\w-]+)+)/gi,
    achado => (/@(?:exemplo|example|seu|your)/i.test(achado) ? '' : `mailto:${achado}`),
  ],
  [
    'mapa',
    /(https:\/\/(?:(?:www\.)?google\.[a-z.]+\/maps|maps\.google\.[a-z.]+|maps\.app\.goo\.gl|goo\.gl\/maps|(?:www\.|ul\.)?waze\.com)[/?][^\s"'`<>]+)/gi,
    achado => (/exemplo/i.test(achado) || !URL.canParse(achado) ? '' : mapaParaAbrir(new URL(achado))),
  ],
]

const digitosDe = (numero: string) => numero.replace(/%2[0B]|\D/gi, '')

/** Templates, and our own blocks, have numbers such as 00000-0000 until somebody fills them in. */
const comNumero = (antes: string, numero: string) => (/(\d)\1{7}|1234567/.test(numero) ? '' : antes + numero)

/** The address of a map as a page of its own. One that is made for a frame shows nothing outside of it. */
function mapaParaAbrir({ href, pathname, searchParams }: URL): string {
  if (/\/api\/js/.test(pathname)) return ''
  if (!/\/embed/.test(pathname) && searchParams.get('output') !== 'embed') return href
  const pb = searchParams.get('pb') ?? ''
  const [, longitude, latitude] = /!2d([-\d.]+)!3d([-\d.]+)/.exec(pb) ?? []
  const lugar =
    searchParams.get('q') || /!1s0x[^!]*!2s([^!]+)/.exec(pb)?.[1] || (latitude && `${latitude},${longitude}`)
  return lugar ? `https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(lugar)}` : ''
}

/** The texts of the site that may have links, its first page in front. What can't be read is passed over. */
async function lerTextos({ realRoot, entrada = 'index.html' }: ProjectRecord): Promise<string[]> {
  const textos: string[] = []
  for await (const { rel, caminho, tipo } of andar(realRoot, { pular: FORA, fundo: 8 })) {
    if (tipo !== 'arquivo' || !COM_LINKS.test(rel)) continue
    const bytes = await stat(caminho).then(
      ({ size }) => (size > MAX_BYTES ? null : readFile(caminho)),
      () => null,
    )
    const texto = bytes && textoDaPagina(bytes)
    if (texto && rel === entrada) textos.unshift(...secaoDeContato(texto), texto)
    else if (texto) textos.push(texto)
    if (textos.length > MAX_ARQUIVOS) break
  }
  return textos
}

/** Its links count twice. */
function secaoDeContato(html: string): string[] {
  const secao = lerSecoes(html).find(({ atributos: { id = '' } }) => CONTATO.test(id))
  return secao ? [html.slice(secao.inicio, secao.fim)] : []
}

/** Components often keep a number under a name, and put their links together from it. */
function comValores(textos: readonly string[]): string[] {
  const valores = new Map<string, string>()
  for (const texto of textos)
    for (const [, nome, valor] of texto.matchAll(/\b(\w+)["']?\s*[:=]\s*["'`]([^"'`\n$]+)["'`]/g))
      valores.set(nome!, valor!)
  return textos.map(texto =>
    texto
      .replaceAll('&amp;', '&')
      .replace(/\$?\{\s*(?:\w+\.)*(\w+)\s*\}/g, (tudo, nome) => valores.get(nome) ?? tudo),
  )
}

/** Of several addresses of a kind, the one that the site's links have most often. */
export async function contatosDoSite(site: ProjectRecord): Promise<Contatos> {
  const textos = comValores(await lerTextos(site))
  const contatos: Contatos = {}
  for (const [canal, achar, enderecoDe] of NOS_LINKS) {
    const vezes = new Map<string, number>()
    for (const [, achado] of textos.flatMap(texto => [...texto.matchAll(achar)])) {
      const endereco = enderecoDe(achado!)
      if (endereco) vezes.set(endereco, (vezes.get(endereco) ?? 0) + 1)
    }
    const [mais] = [...vezes].sort(([, a], [, b]) => b - a)
    if (mais) contatos[canal] = mais[0]
  }
  // Who answers the WhatsApp can be called at the same number.
  const [, numero] = /me\/(\d+)$/.exec(contatos.whatsapp ?? '') ?? []
  if (numero) contatos.telefone ??= `tel:+${numero}`
  return contatos
}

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
