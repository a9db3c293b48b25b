// What a saved section becomes on its way into a site. Its links and forms led to the owner of the site that it comes from;
// here they lead to this site's owner, or say that an address is missing. Nothing of how the old site sent its messages
// comes along: each form gets a script of ours, which needs no other and no id.
import type { BlocoSalvo } from '../../../shared/registros/biblioteca'
import { trocarAtributo } from '../../site/editor/atributos'
import { acharContato, comDestinos, contatosDoSite, marcadosEm, partesDe } from '../../site/editor/contatos'
import { type ElementoDaPagina, todosEm } from '../../site/editor/leitura'
import { mudarTrecho } from '../../site/editor/trecho'
import type { Troca } from '../../site/editor/trocas'
import { acharHtml } from '../../site/projetos/paginas'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { TODOS } from './blocos'
import enviar from './enviar.html?raw'

type Trocas = (Troca | null)[]

export const comClasse = (html: string, classe: string): string =>
  mudarTrecho(html, ([secao], texto) => [
    secao ? trocarAtributo(texto, secao, 'class', `${secao.atributos.class ?? ''} ${classe}`.trim()) : null,
  ])

/** Services and chats that bring what visitors write to an account of the old site's owner. */
const SERVICO =
  /forms\.gle|google\.com\/forms|forms\.office|typeform|jotform|tally\.so|calendly|\bcal\.com|hsforms|hubspot|rdstation|list-manage|wufoo|cognitoforms|formstack|formspree|formsubmit|emailjs|\/\/(?:m|t)\.me\//i

const WHATSAPP = /wa\.me\/[^?]|chat\.whatsapp|whatsapp[^\s"'`]*phone=/i
const ENDERECO = new RegExp(`${WHATSAPP.source}|mailto:|\\b(?:tel|sms):`, 'i')
const ENVIA = /submit|FormData|fetch\(|XMLHttpRequest|ajax|sendBeacon/i

const EMAIL = /[\w.+-]+@[\w-]+(?:\.[\w-]+)+/g
const TELEFONE = /\+\d[-\d\s().]{8,}\d|(?:\+?55\s?)?(?:\(\d\d\)\s?9?|\b\d\d\s9)\s?\d{4}[-.\s]\d{4}\b/g

const estaEm = (no: ElementoDaPagina | null, onde: RegExp): boolean =>
  no !== null && (onde.test(no.localName) || estaEm(no.parentElement, onde))

/** What somebody searches for is sent to nobody. */
const ehBusca = (form: ElementoDaPagina): boolean =>
  form.atributos.role === 'search' ||
  estaEm(form, /^search$/) ||
  todosEm([form]).some(
    ({ atributos }) => atributos.type === 'search' || /^(?:q|s|busca)$/.test(atributos.name ?? ''),
  )

const ehFormulario = (no: ElementoDaPagina) => no.localName === 'form' && !ehBusca(no)

/** A page's path without what some links to it leave out. */
const nomeDaPagina = (rel: string) => rel.replace(/\.(?:html?|php)$/i, '').replace(/(?:^|\/)(?:index)?$/, '')

/**
 * A link as Mivo's blocks have it: the address in it is only an example. Some lead nowhere and only say one. `paginas` are
 * the names of the new site's pages.
 */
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

const semEspacos = (codigo: string) => codigo.replace(/[\s\0-\x20]+/g, '')

/** Code that came from Mivo's own blocks may go into any site. */
const ehNosso = (codigo: string) =>
  TODOS.some(({ markup }) => semEspacos(markup).includes(semEspacos(codigo)))

/** Whether an attribute runs code, by itself or when something is pressed. */
const roda = (nome: string, valor: string): boolean =>
  nome.startsWith('on') || nome === 'srcdoc' || /(?:java|vb)script:/i.test(semEspacos(valor))

/**
 * Takes out how the old site sent messages, and makes examples of its owner's addresses. Of a site that somebody else made,
 * no other code comes along either.
 */
const semDono = (html: string, paginas: ReadonlySet<string>, deOutros: boolean): string =>
  mudarTrecho(html, (nos, texto) => {
    const temFormulario = nos.some(ehFormulario)
    const ids = nos.map(({ atributos }) => atributos.id)
    return nos.flatMap((no): Trocas => {
      const { localName, atributos, textos, inicio, fim } = no
      const { src = '', href = '', type } = atributos
      const emFormulario = temFormulario && estaEm(no, /^form$/)
      if (localName === 'script') {
        const dito = src + textos.map(({ texto }) => texto).join('')
        const sai =
          emFormulario ||
          SERVICO.test(dito) ||
          ENDERECO.test(dito) ||
          (temFormulario && ENVIA.test(dito)) ||
          (deOutros && (src !== '' || !ehNosso(dito)))
        return sai ? [{ inicio, fim, texto: '' }] : []
      }
      // The styles come along by themselves, kept to the section. These would be for the whole page.
      if (/^(?:style|link|base|meta)$/.test(localName)) return [{ inicio, fim, texto: '' }]
      if (localName === 'iframe' && SERVICO.test(src))
        return [{ inicio, fim, texto: '<a href="#contato">Fale com a gente</a>' }]
      if (type === 'hidden' && (emFormulario || !estaEm(no, /^form$/))) return [{ inicio, fim, texto: '' }]

      const saem = Object.keys(atributos).filter(
        nome =>
          (nome.startsWith('on') && (emFormulario || ENDERECO.test(atributos[nome]!))) ||
          (deOutros && nome !== 'href' && roda(nome, atributos[nome]!) && !ehNosso(atributos[nome]!)) ||
          nome === 'formaction' ||
          // Some services send a copy to whoever stands in a field.
          (nome === 'value' && atributos[nome]!.search(EMAIL) >= 0) ||
          // It would belong to a form of the new site.
          (nome === 'form' && !ids.includes(atributos[nome])) ||
          // Only their script would have let somebody press it.
          (nome === 'disabled' && emFormulario && localName === 'button') ||
          (nome === 'action' && ehFormulario(no)),
      )
      const exemplo = comoExemplo(href, textos.map(({ texto }) => texto).join(''), paginas)
      const semLinks = estaEm(no, /^(?:a|button|style|textarea|select|svg)$/)
      return [
        ...saem.map(nome => trocarAtributo(texto, no, nome, '')),
        emFormulario && localName === 'button'
          ? trocarAtributo(texto, no, 'class', (atributos.class ?? '').replace(/(^| )disabled(?= |$)/, ''))
          : null,
        href ? trocarAtributo(texto, no, 'href', deOutros && roda('href', exemplo) ? '' : exemplo) : null,
        ...(semLinks
          ? []
          : textos.map(({ inicio, fim }) => ({ inicio, fim, texto: comLinks(texto.slice(inicio, fim)) }))),
      ]
    })
  })

/** Numbers and addresses that are only read belong to the old site's owner as well. */
const comLinks = (texto: string): string =>
  texto
    .replace(TELEFONE, '<a href="tel:0" style="color: inherit">$&</a>')
    .replace(EMAIL, '<a href="mailto:$&" style="color: inherit">$&</a>')

const AVISO =
  '<p style="padding: 0.5em 0.75em; background: Canvas; color: CanvasText">Este formulário ainda não envia. Falta <mark>[WhatsApp ou e-mail de quem recebe as mensagens]</mark></p>'

const avisar = (lugar: number): Troca => ({ inicio: lugar, fim: lugar, texto: AVISO })

/** Has the forms that `quais` chooses write to `destino`. */
const ligar = (html: string, destino: string, quais: (form: ElementoDaPagina) => boolean): string =>
  mudarTrecho(html, (nos, texto) =>
    nos
      .filter(no => ehFormulario(no) && quais(no))
      .flatMap((form): Trocas => {
        const { inicio, fim } = form.conteudo!
        const novos = { method: '', target: '', hidden: '', onsubmit: '', action: destino }
        // The form that new sites begin with is hidden from visitors while it has none.
        const todos = 'data-endpoint' in form.atributos ? { ...novos, 'data-endpoint': destino } : novos
        return [
          ...Object.entries(todos).map(([nome, valor]) => trocarAtributo(texto, form, nome, valor)),
          destino ? null : avisar(inicio),
          { inicio: fim, fim, texto: enviar.trim() },
        ]
      }),
  )

/** Fields without a form around them: nobody can tell what sent them. */
const avisarDosSoltos = (html: string): string =>
  mudarTrecho(html, nos => {
    const solto = nos.find(
      no =>
        (no.localName === 'textarea' || /^(?:email|tel)$/.test(no.atributos.type ?? '')) &&
        !estaEm(no, /^(?:form|search)$/),
    )
    return solto ? [avisar(solto.inicio)] : []
  })

/** Whether the site's server, or a script in the form itself, takes care of what it sends. */
const seEnvia = (form: ElementoDaPagina): boolean =>
  /^[^#]/.test(form.atributos.action ?? '') || todosEm([form]).some(({ localName }) => localName === 'script')

/**
 * Makes a saved section fit for a page of the site, by that page's text. `faltam` names what nobody could tell of this site's
 * owner.
 */
export async function levarSecao(
  site: ProjectRecord,
  { html, site: origem, deOutros = false }: Pick<BlocoSalvo, 'html' | 'site' | 'deOutros'>,
) {
  const contatos = await contatosDoSite(site)
  const paginas = new Set(['', ...(await acharHtml(site.realRoot)).map(nomeDaPagina)])
  return (pagina: string): { html: string; faltam: string[] } => {
    const nos = partesDe(pagina)
    const servico = nos
      .map(({ atributos }) => atributos['data-endpoint'] ?? '')
      .find(um => /^https:/.test(um))
    // A link to WhatsApp that has no number takes no text along.
    const whatsapp = /\d$/.test(contatos.whatsapp ?? '') ? contatos.whatsapp : undefined
    const destino = servico ?? whatsapp ?? contatos.email ?? ''
    const levar = () => {
      if (origem === site.id) return ligar(html, destino, form => !seEnvia(form))
      const livre = semDono(html, paginas, deOutros)
      const contato = acharContato([...nos, ...partesDe(`<body>${livre}`)], contatos)
      const seus = comDestinos(livre, nos, { ...contatos, contato })
      return avisarDosSoltos(ligar(seus, destino, () => true))
    }
    const [deAntes, levada] = [marcadosEm(html), levar()]
    return { html: levada, faltam: marcadosEm(levada).filter(falta => !deAntes.includes(falta)) }
  }
}

/** Asks the agent for what a section lacks in the site that it was put into. */
export const pedidoPara = (nome: string, faltam: readonly string[]): string =>
  faltam.length
    ? `Complete a seção "${nome}", no fim da página inicial. Ela veio de outro site, e aqui falta: ${faltam.join(', ')}. Pergunte o que não souber. Cada falta é um <mark>; o endereço de um formulário vai em action (https://wa.me/ com o número, mailto: com o e-mail, ou o de um serviço que receba formulários).`
    : ''
