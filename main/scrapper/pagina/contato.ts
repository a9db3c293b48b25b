// How a visitor reaches the business. Much of that stands on a page of its own, so that one is read too: to say that a site has
// no WhatsApp anywhere takes more than a look at its first page.
import { todos } from '../../vistas/pagina/leitura'
import type { MedidasDoSite } from '../analise/medidas'

const DE_CONTATO = /contat|contact|fale.?conosco|atendimento/i
const PRAZO_MS = 5_000
/** With less text a page is still to be filled by its script. */
const MINIMO = 200

/** The page with all that belongs to it: frames of the same site. */
export function documentos(): Document[] {
  const quadros = todos('frame, iframe').map(quadro => (quadro as HTMLIFrameElement).contentDocument)
  return [document, ...quadros.filter(quadro => quadro !== null)]
}

const links = (onde: ParentNode) => [...onde.querySelectorAll<HTMLAnchorElement>('a[href], area[href]')]

/** Null where the site has no such page, and nothing where it can't be read. */
async function paginaDeContato(): Promise<Document | null | undefined> {
  const link = links(document).find(
    ({ origin, pathname, textContent }) =>
      origin === location.origin &&
      pathname !== location.pathname &&
      DE_CONTATO.test(`${textContent} ${pathname}`),
  )
  if (!link) return null
  try {
    const resposta = await fetch(link.href, { signal: AbortSignal.timeout(PRAZO_MS) })
    const pagina = new DOMParser().parseFromString(await resposta.text(), 'text/html')
    for (const mudo of pagina.querySelectorAll('script, style, noscript')) mudo.remove()
    const escrito = (pagina.body.textContent ?? '').replace(/\s+/g, ' ')
    return resposta.ok && escrito.length > MINIMO ? pagina : undefined
  } catch {
    return undefined
  }
}

const PODE_LEVAR = 'a, area, button, [role="button"], [onclick], [class*="whats" i], [class*="joinchat"]'

/** Some buttons have no address: a script takes the visitor there. */
const levaAoWhatsapp = (onde: ParentNode) =>
  [...onde.querySelectorAll(PODE_LEVAR)].some(um => /whats|wa\.(me|link)|joinchat/i.test(um.outerHTML))

const AGENDAR = /agenda(r|mento)|agende|marcar (hor|consul)|marque sua|book now|reservar/i

const TELEFONES =
  /(\(\d\d\)|\b\d\d)\s*9?\s?\d{4}[\s.-]?\d{4}\b|\b0[38]00[\s.-]?\d{3}[\s.-]?\d{4}\b|\b(?!(19|20)\d\d\D+(19|20)\d\d\b)9?\d{4}-\d{4}\b/g

export const semTelefones = (texto: string): string => texto.replace(TELEFONES, ' ')

type Contato = Pick<MedidasDoSite, 'telClicavel' | 'whatsapp' | 'agendamento' | 'formularios' | 'formEmHttp'>

/** `escrito` is what the page says. */
export async function contato(escrito: string): Promise<Partial<Contato>> {
  const aqui = documentos()
  const outra = await paginaDeContato()
  const todas = outra ? [...aqui, outra] : aqui
  const temLink = (protocolo: string) => (pagina: Document) =>
    links(pagina).some(({ protocol }) => protocol === protocolo)
  const formularios = todas.flatMap(pagina => [...pagina.forms])
  const achado: Partial<Contato> = {
    formEmHttp: formularios.some(um => /^http:/i.test(um.getAttribute('action') ?? '')),
  }
  if (aqui.some(temLink('tel:'))) achado.telClicavel = true
  else if (semTelefones(escrito) !== escrito) achado.telClicavel = false
  // What isn't here may be on the page that couldn't be read.
  const deTodas = {
    whatsapp: todas.some(levaAoWhatsapp),
    agendamento: AGENDAR.test(escrito) || todas.some(temLink('mailto:')),
    formularios: formularios.length,
  }
  return outra === undefined ? achado : { ...achado, ...deTodas }
}
