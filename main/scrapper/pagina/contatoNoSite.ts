// How a visitor reaches the business. Much of that stands on a page of its own, so that one is read too: to say that a site has
// no WhatsApp anywhere takes more than a look at its first page.
import { semNomes } from '../../../shared/semNomes'
import { documento, todos } from '../../aplicativo/vistas/pagina/leitura'
import { type MedidasDoSite, TEXTO_MINIMO } from '../analise/medidas'

const DE_CONTATO = /contat|contact|fale.?conosco|atendimento/i
const PRAZO_MS = 5_000

/** The page with all that belongs to it: frames of the same site. */
export function documentos(): Document[] {
  const quadros = todos('frame, iframe').map(quadro => (quadro as HTMLIFrameElement).contentDocument)
  return [documento, ...quadros.filter(quadro => quadro !== null).map(semNomes)]
}

/** A page of few words may say the rest in a picture, or in a frame of another site. */
export const calaOResto = (escrito: string): boolean =>
  escrito.length < TEXTO_MINIMO &&
  todos('img, frame, iframe').some(elemento => {
    const { width, height } = elemento.getBoundingClientRect()
    return width * height > (innerWidth * innerHeight) / 3 && !(elemento as HTMLIFrameElement).contentDocument
  })

const links = (onde: ParentNode) => [...onde.querySelectorAll<HTMLAnchorElement>('a[href], area[href]')]

const semWww = (host: string) => host.replace(/^www\./, '')

/** The site's page with its contacts: null where there is none, undefined where it can't be read. */
async function paginaDeContato(): Promise<Document | null | undefined> {
  const link = links(documento).find(
    ({ hostname, pathname, textContent }) =>
      semWww(hostname) === semWww(location.hostname) &&
      pathname !== location.pathname &&
      DE_CONTATO.test(`${textContent} ${pathname}`),
  )
  if (!link) return null
  try {
    // Only the path of the link: its address may be from before the site had encryption.
    const resposta = await fetch(link.pathname + link.search, { signal: AbortSignal.timeout(PRAZO_MS) })
    const pagina = semNomes(new DOMParser().parseFromString(await resposta.text(), 'text/html'))
    for (const mudo of pagina.querySelectorAll('script, style, noscript')) mudo.remove()
    const escrito = (pagina.body.textContent ?? '').replace(/\s+/g, ' ')
    return resposta.ok && escrito.length > TEXTO_MINIMO ? pagina : undefined
  } catch {
    return undefined
  }
}

/**
 * Whatever may lead to WhatsApp. Scripts are among it, as some bring the button late, or once the visitor
 * moves.
 */
const PODE_LEVAR =
  'a, area, button, script, [role="button"], [onclick], [class*="whats" i], [class*="joinchat"]'

/** Some buttons have no address: a script takes the visitor there. */
const levaAoWhatsapp = (onde: ParentNode) =>
  [...onde.querySelectorAll(PODE_LEVAR)].some(um => /whats|wa\.(me|link)|joinchat/i.test(um.outerHTML))

/** Many forms are a service's, in a frame that can't be read. */
const FORMULARIOS = 'form, textarea, iframe[src*="form" i], iframe[src*="calend" i]'

/**
 * Signs of another way to ask for an appointment or an answer: a calendar, e-mail, profiles that take
 * messages.
 */
const OUTRO_JEITO =
  /agenda(r|mento)|agende|marcar (hor|consul)|marque sua|book now|reservar|\w@[\w-]+\.\w|(instagram|facebook)\.com/i

/** Phone numbers, as long as something parts their digits: in one piece they may be any other number. */
const TELEFONES =
  /(\(\d\d\)\s*9?\s?\d{4}[\s.-]?|\b\d\d[\s.-]?9?\s?\d{4}[\s.-])\d{4}\b|\b0[38]00[\s.-]?\d{3}[\s.-]?\d{4}\b|\b(?!(19|20)\d\d\D+(19|20)\d\d\b)9?\d{4}-\d{4}\b/g

export const semTelefones = (texto: string): string => texto.replace(TELEFONES, ' ')
const temTelefone = (texto: string) => semTelefones(texto) !== texto

type Contato = Pick<MedidasDoSite, 'telClicavel' | 'whatsapp' | 'agendamento' | 'formularios' | 'formEmHttp'>

/** `escrito` is what the page says. */
export async function lerContato(escrito: string): Promise<Partial<Contato>> {
  const aqui = documentos()
  const outra = await paginaDeContato()
  const todas = outra ? [...aqui, outra] : aqui
  const achado: Partial<Contato> = {
    formEmHttp: todas.some(pagina => pagina.querySelector('form[action^="http:" i]')),
  }
  // A number with a link can be clicked, whether that calls it or opens WhatsApp.
  if (
    aqui.flatMap(links).some(({ protocol, textContent }) => protocol === 'tel:' || temTelefone(textContent))
  )
    achado.telClicavel = true
  else if (temTelefone(escrito)) achado.telClicavel = false
  // What seems to be missing may be where it can't be read, so nothing is said of it.
  if (outra === undefined || calaOResto(escrito)) return achado
  const dito = [escrito, outra?.body.textContent, ...todas.flatMap(links).map(({ href }) => href)].join('\n')
  return {
    ...achado,
    whatsapp: todas.some(levaAoWhatsapp),
    agendamento: OUTRO_JEITO.test(dito) || temTelefone(dito),
    formularios: todas.flatMap(pagina => [...pagina.querySelectorAll(FORMULARIOS)]).length,
  }
}
