// How a visitor reaches the business. Much of that stands on other pages of the site, so these are read too: to say that there is
// no WhatsApp anywhere takes more than a look at the first one.
import { semNomes } from '../../../shared/semNomes'
import { casa, documento, estilo, todos } from '../../aplicativo/vistas/pagina/leitura'
import { type MedidasDoSite, TEXTO_MINIMO } from '../analise/medidas'
import { servicoDe } from '../leads/siteOuPerfil'

/** How many other pages are read. Of a site that has more, nobody can say what it lacks. */
const MAX_PAGINAS = 15
const PRAZO_MS = 5_000

/** The page with all that belongs to it: frames of the same site. */
export function documentos(): Document[] {
  const quadros = todos('frame, iframe').map(quadro => (quadro as HTMLIFrameElement).contentDocument)
  return [documento, ...quadros.filter(quadro => quadro !== null).map(semNomes)]
}

/** Parts of the page that keep their contents to themselves, as many chat buttons do. */
export const ocultos = (): ShadowRoot[] => todos('*').flatMap(({ shadowRoot }) => shadowRoot ?? [])

const FIGURAS = 'img, svg, canvas, video, object, embed, frame, iframe'

/** How large the element is, if it may say something that can't be read here. */
function areaMuda(elemento: Element): number {
  const { width, height } = elemento.getBoundingClientRect()
  const muda =
    casa(elemento, FIGURAS) ||
    estilo(elemento).backgroundImage.includes('url(') ||
    // Its contents may be shut away for good.
    (elemento.localName.includes('-') && !elemento.childNodes.length)
  return muda && !(elemento as HTMLIFrameElement).contentDocument ? width * height : 0
}

/** Mivo stops a page that doesn't end loading, and whatever was still to come with it. */
const foiParada = () =>
  performance
    .getEntriesByType('navigation')
    .some(carga => (carga as PerformanceNavigationTiming).loadEventEnd === 0)

/** Whether there may be more than the page's words: a page of few may say the rest in pictures, or in a frame of another site. */
export const calaOResto = (escrito: string): boolean =>
  foiParada() ||
  // A script that draws the page may have failed for us alone.
  (!escrito && documento.scripts.length > 0) ||
  (escrito.length < TEXTO_MINIMO &&
    todos('body, body *').reduce((soma, elemento) => soma + areaMuda(elemento), 0) >
      (innerWidth * innerHeight) / 3)

/** Room enough for a phone number. */
const CABE_UM_NUMERO = 120 * 20
const temFigura = () => todos('body, body *').some(elemento => areaMuda(elemento) > CABE_UM_NUMERO)

/** The text of an element as a visitor reads it. */
// biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
export const dito = (elemento: Element | null) => (elemento as HTMLElement | null)?.innerText?.trim() ?? ''

const links = (onde: ParentNode) => [...onde.querySelectorAll<HTMLAnchorElement>('a[href], area[href]')]

const semWww = (host: string) => host.replace(/^www\./, '')

const ARQUIVO = /\.(pdf|jpe?g|png|gif|webp|svg|zip|docx?|xlsx?|mp[34])$/i

const textoDe = (pagina: Document): string => {
  const corpo = semNomes(pagina.body).cloneNode(true) as Element
  for (const mudo of corpo.querySelectorAll('script, style, noscript')) mudo.remove()
  return (corpo.textContent ?? '').replace(/\s+/g, ' ')
}

/** Undefined when the page can't be read, for instance because a script would still have to draw it. */
async function lerPagina(caminho: string): Promise<Document | undefined> {
  try {
    const resposta = await fetch(caminho, { signal: AbortSignal.timeout(PRAZO_MS) })
    const pagina = semNomes(new DOMParser().parseFromString(await resposta.text(), 'text/html'))
    return resposta.ok && textoDe(pagina).length > TEXTO_MINIMO ? pagina : undefined
  } catch {
    return undefined
  }
}

/** The site's other pages; undefined when what seems to be missing may be on one that nobody has read. */
async function outrasPaginas(): Promise<Document[] | undefined> {
  const daqui = documentos()
    .flatMap(links)
    .filter(
      ({ protocol, hostname, pathname }) =>
        protocol.startsWith('http') &&
        semWww(hostname) === semWww(location.hostname) &&
        pathname !== location.pathname &&
        !ARQUIVO.test(pathname),
    )
  // Only the path of a link: its address may be from before the site had encryption.
  const caminhos = new Set(daqui.map(({ pathname, search }) => pathname + search))
  if (caminhos.size > MAX_PAGINAS) return undefined
  const paginas = await Promise.all([...caminhos].map(lerPagina))
  const lidas = paginas.filter(pagina => pagina !== undefined)
  return lidas.length === paginas.length ? lidas : undefined
}

/**
 * Whatever may lead to WhatsApp. Scripts are among it, as some bring the button late, or once the visitor
 * moves.
 */
const PODE_LEVAR =
  'a, area, button, script, iframe, [role="button"], [onclick], [class*="whats" i], [class*="joinchat"]'

/** Some buttons have no address: a script takes the visitor there. Others hide it behind a short one. */
const levaAoWhatsapp = (onde: ParentNode) =>
  [...onde.querySelectorAll(PODE_LEVAR)].some(um =>
    /whats|\bzap\b|wa\.(me|link)|w\.app|joinchat|contate\.me|bit\.ly|tinyurl|cutt\.ly|encurta/i.test(
      um.outerHTML,
    ),
  )

/** Many forms are a service's, in a frame that can't be read. */
const FORMULARIOS =
  'form, textarea, input[type="email"], input[type="tel"], iframe[src*="form" i], iframe[src*="calend" i]'

/** Signs of another way to ask for an appointment or an answer: a calendar, e-mail, a chat. */
const OUTRO_JEITO =
  /agenda(r|mento)|agende|marcar (hor|consul)|marque sua|book now|reservar|\w@[\w-]+\.\w|mailto:|\bchat\b|forms\.gle|calendly/i

/** Phone numbers, as long as something parts their digits: in one piece they may be any other number. */
const TELEFONES =
  /(\(\d\d\)\s*9?\s?\d{4}[\s.-]?|\b\d\d[\s.-]?9?\s?\d{4}[\s.-])\d{4}\b|\b0[38]00[\s.-]?\d{3}[\s.-]?\d{4}\b|\b(?!(19|20)\d\d\D+(19|20)\d\d\b)9?\d{4}-\d{4}\b/g
/** What may be a phone number, of whatever country. */
const TALVEZ_TELEFONE = /\d(?:[\s().-]{0,2}\d){7,}/

export const semTelefones = (texto: string): string => texto.replace(TELEFONES, ' ')
const temTelefone = (texto: string) => semTelefones(texto) !== texto

/** Links, buttons, and whatever else shows a hand to the mouse: a script may call the number. */
const clicavel = (elemento: Element) =>
  elemento.closest('a[href], button, [role="button"], [onclick]') !== null ||
  getComputedStyle(elemento).cursor === 'pointer'

type Contato = Pick<MedidasDoSite, 'telClicavel' | 'whatsapp' | 'agendamento' | 'formularios' | 'formEmHttp'>

/** `escrito` is what the page says. */
export async function lerContato(escrito: string): Promise<Partial<Contato>> {
  const aqui = documentos()
  const outras = await outrasPaginas()
  const todas = [...aqui, ...ocultos(), ...(outras ?? [])]
  const enderecos = todas.flatMap(links)
  const achado: Partial<Contato> = { formEmHttp: await mandaSemCifra(todas) }
  // A number that can be clicked, whether that calls it or opens WhatsApp.
  const comNumero = aqui.flatMap(({ body }) =>
    [...(body?.querySelectorAll('*') ?? [])].filter(
      ({ children, textContent }) => children.length < 5 && temTelefone(textContent ?? ''),
    ),
  )
  if (enderecos.some(({ protocol }) => protocol === 'tel:') || comNumero.some(clicavel))
    achado.telClicavel = true
  else if (temTelefone(escrito)) achado.telClicavel = false
  // What seems to be missing may be where it can't be read, so nothing is said of it.
  if (!outras || calaOResto(escrito)) return achado
  const dito = [escrito, ...outras.map(textoDe)].join('\n')
  return {
    ...achado,
    whatsapp: todas.some(levaAoWhatsapp),
    agendamento:
      OUTRO_JEITO.test(dito) ||
      TALVEZ_TELEFONE.test(dito) ||
      enderecos.some(({ href }) => OUTRO_JEITO.test(href) || servicoDe(href)) ||
      temFigura(),
    formularios: todas.flatMap(pagina => [...pagina.querySelectorAll(FORMULARIOS)]).length,
  }
}

/** Browsers encrypt what a form sends after all where the site asks for that with each of its answers. */
async function mandaSemCifra(onde: readonly ParentNode[]): Promise<boolean> {
  const formulario = 'form[action^="http:" i]:has(input[type="email"], input[type="tel"], textarea)'
  if (!onde.some(pagina => pagina.querySelector(formulario))) return false
  if (documento.querySelector('meta[content*="upgrade-insecure-requests" i]')) return false
  const { headers } = await fetch(location.href, { signal: AbortSignal.timeout(PRAZO_MS) })
  const politica = headers.get('content-security-policy') ?? ''
  return !headers.has('strict-transport-security') && !politica.includes('upgrade-insecure-requests')
}
