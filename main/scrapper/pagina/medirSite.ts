// What a business's site shows of itself. Whatever is held against it is told to its owner, so what only looks like a fault
// isn't one, and what can't be measured is left out.

import { aVista } from '../../aplicativo/vistas/pagina/corte'
import {
  areaDoConteudo,
  raiz,
  rolaDeLado,
  textoProprio,
  todos,
  visivel,
} from '../../aplicativo/vistas/pagina/leitura'
import { type MedidasDoSite, TEXTO_MINIMO } from '../analise/medidas'
import { calaOResto, dito, documentos, lerContato, ocultos, semTelefones } from './contatoNoSite'

const escrito = [
  ...documentos().map(({ body }) => body),
  ...ocultos().flatMap(({ children }) => [...children]),
]
  .map(dito)
  .join('\n')
  .trim()

const tem = (seletor: string) => documentos().some(onde => onde.querySelector(seletor) !== null)

/** What a meta tag says. Themes and their add-ons may each bring the same one, and some are empty. */
const conteudo = (nome: string) =>
  todos(`meta[name="${nome}" i]`)
    .map(meta => meta.getAttribute('content')?.trim())
    .find(Boolean)
    ?.slice(0, 300) ?? ''

const scripts = () => todos('script[src]').map(script => (script as HTMLScriptElement).src.toLowerCase())

/**
 * How much of the text may stick out: one address that is too long for its line keeps nobody from reading.
 */
const SOBRA = 0.05

/**
 * How far to the right there is text to read. It doesn't count what sticks out as decoration, waits beside
 * the page as a menu, or scrolls by itself as a row of cards.
 */
function alcanceDoTexto(): number {
  if (!rolaDeLado || raiz.scrollWidth <= innerWidth) return innerWidth
  const trechos = todos('body *')
    .filter(elemento => textoProprio(elemento) && visivel(elemento))
    .map(elemento => ({
      ...aVista(elemento, areaDoConteudo(elemento)),
      letras: textoProprio(elemento).length,
    }))
    .sort((a, b) => b.right - a.right)
  let sobra = SOBRA * trechos.reduce((soma, { letras }) => soma + letras, 0)
  for (const { fixo, left, right, letras } of trechos) {
    if (fixo || left > innerWidth) continue
    sobra -= letras
    if (sobra < 0) return Math.round(Math.max(innerWidth, Math.min(raiz.scrollWidth, right)))
  }
  return innerWidth
}

/**
 * The version of jQuery in a file's address. Add-ons are named after it too, with versions of their own, and
 * WordPress writes it at the end: with "-wp" if it has mended that version itself.
 */
const VERSAO =
  /(?:jquery[^a-z\d]{0,3}v?|wp-includes\/js\/jquery\/jquery(?:\.min)?\.js\?ver=)(\d+\.\d+(?:\.\d+)?)(?![\d.]*-wp)/

function jquery(): string {
  const versoes = scripts().map(src => VERSAO.exec(src)?.[1])
  return versoes.find(Boolean) ?? ''
}

/**
 * How many tables the page is laid out with. Opening hours and prices are rightly in a table, but no table is
 * rightly in another one that has most of the text.
 */
function tabelasDeLayout(): number {
  const deFora = todos('table:has(table):not(table table)')
  const dentro = deFora.reduce((soma, tabela) => soma + dito(tabela).length, 0)
  return dentro > escrito.length / 2 ? todos('table').length : 0
}

/** How heavy the pictures are. Those that come in several sizes don't count: a phone gets a smaller one. */
function imagens(): MedidasDoSite['imagens'] {
  const todas = todos('img') as HTMLImageElement[]
  const unicas = todas.filter(
    ({ srcset, parentElement }) => !srcset && parentElement?.localName !== 'picture',
  )
  const enderecos = new Set(unicas.map(({ currentSrc }) => currentSrc))
  const pesos = performance
    .getEntriesByType('resource')
    .filter(({ name }) => enderecos.has(name))
    .map(recurso => (recurso as PerformanceResourceTiming).transferSize)
  return {
    n: todas.length,
    bytes: pesos.reduce((soma, peso) => soma + peso, 0),
    maior: Math.max(0, ...pesos),
  }
}

/** Whether the site has an icon. When the page names none, browsers look for it at a fixed address. */
async function favicon(): Promise<boolean> {
  if (tem('link[rel~="icon" i]')) return true
  const { ok, status, headers } = await fetch(`${location.origin}/favicon.ico`, {
    signal: AbortSignal.timeout(5_000),
  })
  // Any other refusal may be meant for programs alone.
  if (!ok && status !== 404) throw new Error(`o servidor respondeu ${status}`)
  return ok && !/html/.test(headers.get('content-type') ?? '')
}

const DIREITOS = /.{0,60}(?:©|\(c\)|copyright|direitos reservados|all rights reserved).{0,80}/gis
/** Years that say nothing of the site: since when a business exists, or what a law is called. */
const DE_OUTRA_COISA = /(desde|since|fundad[ao] em|lei)\b[^\d]{0,12}[\d.]*\/?\d{4}/gi

function anoCopyright(): number {
  const rodape = semTelefones(escrito.slice(-1_800)).replace(DE_OUTRA_COISA, ' ')
  const anos = (rodape.match(DIREITOS) ?? [])
    .flatMap(trecho => trecho.match(/\b(19|20)\d\d\b/g) ?? [])
    .map(Number)
  return Math.max(0, ...anos.filter(ano => ano >= 1995 && ano <= 2100))
}

/**
 * How long a visitor waits until there is something to see: a page may go on loading much longer, for the sake of some tracker.
 * 0 with a slow connection, where every site is slow.
 */
function msAteVer(): number {
  const { connection } = navigator as { connection?: { effectiveType: string } }
  const [pintura] = performance.getEntriesByName('first-contentful-paint')
  return connection?.effectiveType === '4g' ? Math.round(pintura?.startTime ?? 0) : 0
}

/** A page with more letters is a site, whatever it speaks of. */
const TEXTO_MAXIMO = 900
const NO_LUGAR: [MedidasDoSite['estacionado'], RegExp, letras?: number][] = [
  [
    'barreira',
    /(maior(es)?|menor(es)?) de (18|dezoito)|tem (mais de )?(18|dezoito) anos|\b(confirme|qual)\b.{0,9}\b(idade|nascimento)|(informe|digite) .{0,9}cep|(selecione|escolha) .{0,9}(cidade|loja|unidade|regi[ãa]o)|just a moment|one moment, please|verif(ying|icando) (that )?(you|se voc)|checking your browser|captcha|n[ãa]o (sou|é) um rob[ôo]|access denied|acesso negado|you have been blocked/i,
  ],
  // A firm's own site says this as well, among much else.
  ['barreira', /[áa]rea restrita|um momento|firewall/i, 2 * TEXTO_MINIMO],
  [
    'à venda',
    /domain is for sale|dom[ií]nio [àa] venda|buy this domain|domain parking|(domain|page) is parked|parked (domain|free|page)|(dom[ií]nio|site) (est[áa] )?estacionado/i,
  ],
  [
    'provisório',
    /website coming soon|(^|site|p[áa]gina|portal|loja)[^.!]{0,30}em constru[çc][ãa]o|under construction|default web page|apache2 ubuntu default|welcome to nginx|index of \//im,
  ],
]

/** What a server shows until it has a site. */
const DO_SERVIDOR = /^apache2 .+ default page|^default web ?site page/i

function estacionado(): MedidasDoSite['estacionado'] {
  if (DO_SERVIDOR.test(document.title)) return 'provisório'
  if (escrito.length >= TEXTO_MAXIMO) return ''
  const dito = `${document.title}\n${escrito}`
  // What a site keeps for those who sign in isn't seen by anybody else.
  if (tem('input[type="password"]')) return 'barreira'
  const achado = NO_LUGAR.find(
    ([, frases, letras = TEXTO_MAXIMO]) => escrito.length < letras && frases.test(dito),
  )
  return achado?.[0] ?? ''
}

type Sinais = { [S in keyof MedidasDoSite]?: () => MedidasDoSite[S] | undefined | Promise<MedidasDoSite[S]> }

const SINAIS: Sinais = {
  // With a scale and no width, a page is as wide as the phone.
  temViewport: () => /device-width|^(?!.*width).*initial-scale/i.test(conteudo('viewport')),
  scrollWidth: alcanceDoTexto,
  innerWidth: () => innerWidth,
  jquery,
  flash: () => tem(`:is(object[type*="flash" i], embed[src$=".swf" i], object[data$=".swf" i]):not(video *)`),
  frameset: () => tem('frameset, frame'),
  tabelasDeLayout,
  textoVisivel: () => (calaOResto(escrito) ? undefined : escrito.length),
  imagens,
  titulo: () => document.title.trim().slice(0, 160),
  descricao: () => conteudo('description'),
  generator: () => conteudo('generator'),
  schemaLocalBusiness: () =>
    todos('script[type="application/ld+json"]').some(({ textContent }) =>
      /localbusiness/i.test(textContent ?? ''),
    ),
  ogImage: () => tem('meta[property="og:image"]'),
  analytics: () =>
    scripts().some(src =>
      /googletagmanager\.com|google-analytics\.com|gtag\/js|plausible|fbevents|hotjar|clarity\.ms/.test(src),
    ),
  favicon,
  anoCopyright,
  msAteVer,
  estacionado,
}

/** Null for a menu in PDF and the like. */
export default async function medirSite(): Promise<Partial<MedidasDoSite> | null> {
  if (!document.contentType.includes('html')) return null
  const medidas: Record<string, unknown> = await lerContato(escrito).catch(() => ({}))
  for (const [nome, medir] of Object.entries(SINAIS)) {
    try {
      medidas[nome] = await medir()
    } catch {
      // Scripts of the page may have replaced what is used here; then this measurement is missing.
    }
  }
  return medidas
}
