// How a site's owner can be reached: the WhatsApp, the telephone, the e-mail and the map that the site's own links have.
import { readFile, stat } from 'node:fs/promises'
import { andar } from '../../base/disco/arvore'
import { textoDaPagina } from '../../base/disco/codificacao'
import { FORA } from '../projetos/paginas'
import type { ProjectRecord } from '../projetos/projeto'
import { lerSecoes } from './leitura'

/** The addresses of a site's owner, as links have them. */
export type Contatos = Partial<Record<'whatsapp' | 'telefone' | 'email' | 'mapa', string>>

const COM_LINKS = /\.(?:html?|php|[cm]?[jt]sx?|vue|svelte|astro|mdx?|json|ya?ml|njk|liquid|hbs|ejs|pug)$/i
const MAX_ARQUIVOS = 400
const MAX_BYTES = 500_000

/** How sections and pages are called in which visitors can write or call. */
export const CONTATO = /contat|contact/i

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
