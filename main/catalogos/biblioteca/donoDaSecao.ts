// What a section still has of the owner of the site that it comes from: addresses, and ways to send messages there. They go, or
// become examples such as Mivo's own blocks have. Of a site that somebody else made, no other code comes along either.
import { trocarAtributo } from '../../site/editor/atributos'
import type { ElementoDaPagina } from '../../site/editor/leitura'
import { mudarTrecho } from '../../site/editor/trecho'
import type { Troca } from '../../site/editor/trocas'
import { TODOS } from './blocos'
import { ehFormulario, emVolta } from './formulariosDaSecao'

/** Services and chats that bring what visitors write to an account of the old site's owner. */
const SERVICO =
  /forms\.gle|google\.com\/forms|forms\.office|typeform|jotform|tally\.so|calendly|\bcal\.com|hsforms|hubspot|rdstation|list-manage|wufoo|cognitoforms|formstack|formspree|formsubmit|emailjs|\/\/(?:m|t)\.me\//i

const WHATSAPP = /wa\.me\/[^?]|chat\.whatsapp|whatsapp[^\s"'`]*phone=/i
const ENDERECO = new RegExp(`${WHATSAPP.source}|mailto:|\\b(?:tel|sms):`, 'i')
const ENVIA = /submit|FormData|fetch\(|XMLHttpRequest|ajax|sendBeacon/i

const EMAIL = /[\w.+-]+@[\w-]+(?:\.[\w-]+)+/g
const TELEFONE = /\+\d[-\d\s().]{8,}\d|(?:\+?55\s?)?(?:\(\d\d\)\s?9?|\b\d\d\s9)\s?\d{4}[-.\s]\d{4}\b/g

/** A page's path without what some links to it leave out. */
export const nomeDaPagina = (rel: string) =>
  rel.replace(/\.(?:html?|php)$/i, '').replace(/(?:^|\/)(?:index)?$/, '')

/** The example for a link's address. Some links lead nowhere and only say one. */
function comoExemplo(href: string, dito: string, paginas: ReadonlySet<string>): string {
  const [, pagina] = /^\/(?!\/)([^?#]*)/.exec(href) ?? []
  if (pagina && !/\.(?!html?$|php$)\w+$/i.test(pagina) && !paginas.has(nomeDaPagina(pagina)))
    return /contat|contact/i.test(pagina) ? '#contato' : '#pagina'
  const [, mensagem = ''] = /[?&](text=[^&]*)/.exec(href) ?? []
  if (WHATSAPP.test(href)) return `https://wa.me/0${mensagem && `?${mensagem}`}`
  if (SERVICO.test(href)) return '#contato'
  if (!/^(?:#|javascript:)/.test(href)) return href.replace(/^sms:/i, 'tel:')
  return dito.search(EMAIL) >= 0 ? 'mailto:' : dito.search(TELEFONE) >= 0 ? 'tel:' : href
}

/** Numbers and addresses that are only read are the old owner's as well. */
const comLinks = (texto: string): string =>
  texto
    .replace(TELEFONE, '<a href="tel:0" style="color: inherit">$&</a>')
    .replace(EMAIL, '<a href="mailto:$&" style="color: inherit">$&</a>')

const semEspacos = (codigo: string) => codigo.replace(/[\s\0-\x20]+/g, '')

/** Code that came from Mivo's own blocks may go into any site. */
const ehNosso = (codigo: string) =>
  TODOS.some(({ markup }) => semEspacos(markup).includes(semEspacos(codigo)))

/** Whether an attribute runs code, by itself or when something is pressed. */
const roda = (nome: string, valor: string): boolean =>
  nome.startsWith('on') || nome === 'srcdoc' || /(?:java|vb)script:/i.test(semEspacos(valor))

/** Whether an element adds something to the page that can't be read here, and whose scripts would run as the site's own. */
const escondeCodigo = ({ localName, atributos: { src = '', shadowrootmode } }: ElementoDaPagina): boolean =>
  /^(?:object|embed)$/.test(localName) ||
  shadowrootmode !== undefined ||
  (localName === 'iframe' && !/^(?:https?:)?\/\//i.test(src))

/** Links in older drawings have their address under another name. It comes along under the usual one. */
const hrefDe = ({ atributos }: ElementoDaPagina): string => atributos.href ?? atributos['xlink:href'] ?? ''

const ditoEm = ({ textos }: ElementoDaPagina) => textos.map(({ texto }) => texto).join('')

/** `paginas` are the names of the new site's pages. `deOutros` says that somebody else made the old one. */
export const semDono = (html: string, paginas: ReadonlySet<string>, deOutros: boolean): string =>
  mudarTrecho(html, (nos, texto) => {
    const formularios = new Set(nos.filter(ehFormulario))
    const ids = new Set(nos.map(({ atributos }) => atributos.id))

    const scriptSai = (script: ElementoDaPagina, emFormulario: boolean): boolean => {
      // In a drawing, a script has its address where links have theirs.
      const endereco = (script.atributos.src ?? '') + hrefDe(script)
      const codigo = endereco + ditoEm(script)
      return (
        emFormulario ||
        SERVICO.test(codigo) ||
        ENDERECO.test(codigo) ||
        (formularios.size > 0 && ENVIA.test(codigo)) ||
        (deOutros && (endereco !== '' || !ehNosso(codigo)))
      )
    }

    const atributoSai = (no: ElementoDaPagina, emFormulario: boolean, nome: string, valor: string): boolean =>
      (nome.startsWith('on') && (emFormulario || ENDERECO.test(valor))) ||
      (deOutros && nome !== 'href' && roda(nome, valor) && !ehNosso(valor)) ||
      /^(?:formaction|xlink:href)$/.test(nome) ||
      // Some services send a copy to whoever stands in a field.
      (nome === 'value' && valor.search(EMAIL) >= 0) ||
      // It would belong to a form of the new site.
      (nome === 'form' && !ids.has(valor)) ||
      // Only their script would have let somebody press it.
      (nome === 'disabled' && emFormulario && no.localName === 'button') ||
      (nome === 'action' && formularios.has(no))

    return nos.flatMap((no): (Troca | null)[] => {
      const { localName, atributos, textos, inicio, fim } = no
      const porNoLugar = (markup: string) => [{ inicio, fim, texto: markup }]
      const form = emVolta(no, /^form$/)
      const emFormulario = form !== null && formularios.has(form)
      if (localName === 'script') return scriptSai(no, emFormulario) ? porNoLugar('') : []
      // The styles come along by themselves, kept to the section. These would be for the whole page.
      if (/^(?:style|link|base|meta)$/.test(localName)) return porNoLugar('')
      if (localName === 'iframe' && SERVICO.test(atributos.src ?? ''))
        return porNoLugar('<a href="#contato">Fale com a gente</a>')
      if (deOutros && escondeCodigo(no)) return porNoLugar('')
      if (atributos.type === 'hidden' && (emFormulario || !form)) return porNoLugar('')

      const href = hrefDe(no)
      const exemplo = comoExemplo(href, ditoEm(no), paginas)
      return [
        ...Object.entries(atributos)
          .filter(([nome, valor]) => atributoSai(no, emFormulario, nome, valor))
          .map(([nome]) => trocarAtributo(texto, no, nome, '')),
        emFormulario && localName === 'button'
          ? trocarAtributo(texto, no, 'class', (atributos.class ?? '').replace(/(^| )disabled(?= |$)/, ''))
          : null,
        href ? trocarAtributo(texto, no, 'href', deOutros && roda('href', exemplo) ? '' : exemplo) : null,
        ...(emVolta(no, /^(?:a|button|style|textarea|select|svg)$/) ? [] : textos).map(({ inicio, fim }) => ({
          inicio,
          fim,
          texto: comLinks(texto.slice(inicio, fim)),
        })),
      ]
    })
  })
