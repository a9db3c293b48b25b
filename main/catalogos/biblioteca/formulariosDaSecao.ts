// The forms of a section that comes from another site. Each gets a script of ours, which needs no other and no id, and sends
// what visitors write to this site's owner. Where nobody knows how to reach that person, the section says so.
import { trocarAtributo } from '../../site/editor/atributos'
import { type ElementoDaPagina, todosEm } from '../../site/editor/leitura'
import { mudarTrecho } from '../../site/editor/trecho'
import type { Troca } from '../../site/editor/trocas'
import enviar from './enviar.html?raw'

/** The element itself, or the nearest around it, whose name is one of those. */
export const emVolta = (no: ElementoDaPagina | null, nomes: RegExp): ElementoDaPagina | null =>
  no && !nomes.test(no.localName) ? emVolta(no.parentElement, nomes) : no

/** What somebody searches for is sent to nobody. */
const ehBusca = (form: ElementoDaPagina): boolean =>
  form.atributos.role === 'search' ||
  emVolta(form, /^search$/) !== null ||
  todosEm([form]).some(
    ({ atributos }) => atributos.type === 'search' || /^(?:q|s|busca)$/.test(atributos.name ?? ''),
  )

export const ehFormulario = (no: ElementoDaPagina) => no.localName === 'form' && !ehBusca(no)

/** Whether the site's server, or a script in the form itself, takes care of what it sends. */
export const seEnvia = (form: ElementoDaPagina): boolean =>
  /^[^#]/.test(form.atributos.action ?? '') || todosEm([form]).some(({ localName }) => localName === 'script')

const AVISO =
  '<p style="padding: 0.5em 0.75em; background: Canvas; color: CanvasText">Este formulário ainda não envia. Falta <mark>[WhatsApp ou e-mail de quem recebe as mensagens]</mark></p>'

const avisar = (lugar: number): Troca => ({ inicio: lugar, fim: lugar, texto: AVISO })

/** Has the forms that `quais` chooses write to `destino`. */
export const ligar = (
  html: string,
  destino: string,
  quais: (form: ElementoDaPagina) => boolean = () => true,
): string =>
  mudarTrecho(html, (nos, texto) =>
    nos
      .filter(no => ehFormulario(no) && quais(no))
      .flatMap(form => {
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
export const avisarDosSoltos = (html: string): string =>
  mudarTrecho(html, nos => {
    const solto = nos.find(
      no =>
        (no.localName === 'textarea' || /^(?:email|tel)$/.test(no.atributos.type ?? '')) &&
        !emVolta(no, /^(?:form|search)$/),
    )
    return solto ? [avisar(solto.inicio)] : []
  })
