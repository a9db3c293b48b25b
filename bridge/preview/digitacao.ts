// Typing into a text of the site, where it stands. It holds plain text and line breaks, nothing else.
import { LIMITES } from '../../shared/limites'
import type { Lugar } from './enderecos'
import { enviar, enviarTextos, guardarTexto } from './mensagens'

let aberta: (Lugar & { elemento: HTMLElement; antes: string }) | null = null

/** The button is down: a click on the next text may come of it. */
let apertado = false

/** The application keeps the page as it is for as long as the person types. */
let digitando = false

export const estaAberta = (elemento: Element): boolean => aberta?.elemento === elemento

export function abrir(lugar: Lugar): void {
  const { elemento } = lugar
  if (!(elemento instanceof HTMLElement) || [...elemento.children].some(filho => !ehQuebra(filho))) return
  const antes = textoDe(elemento)
  aberta = { ...lugar, elemento, antes }
  // Until it is closed, the text keeps its white space (see the style sheet), so that a new line shows at once.
  elemento.textContent = antes
  elemento.contentEditable = 'plaintext-only'
  elemento.focus({ preventScroll: true })
  getSelection()?.selectAllChildren(elemento)
  digitando = true
  enviar({ acao: 'abrir' })
}

/** What was typed goes to the page's file. A text can't be deleted like this: an empty one comes back. */
export function fechar(): void {
  if (!aberta) return
  const { elemento, secao, caminho, antes } = aberta
  aberta = null
  const novo = (elemento.textContent ?? '')
    .replace(/[^\S\n]+/g, ' ')
    .trim()
    .slice(0, LIMITES.texto)
  elemento.contentEditable = 'inherit'
  elemento.blur()
  elemento.replaceChildren(...comQuebras(novo || antes))
  if (novo && novo !== antes)
    guardarTexto({
      acao: 'texto',
      tipo: 'elemento',
      secao,
      indice: caminho[0] ?? 0,
      caminho,
      tag: elemento.localName.slice(0, LIMITES.tag),
      texto: novo,
      antes: antes.slice(0, LIMITES.texto),
    })
  if (!apertado) terminar()
}

/** The application may load the site again from here on. */
export function terminar(): void {
  enviarTextos()
  if (digitando) enviar({ acao: 'fechar' })
  digitando = false
}

export function apertar(): void {
  apertado = true
}

/** To be called after the click, if there was one. */
export function soltar(): void {
  apertado = false
  if (!aberta) terminar()
}

export function teclar(evento: KeyboardEvent): void {
  if (!aberta || evento.isComposing) return
  const { elemento, antes } = aberta
  // The site's own shortcuts aren't meant.
  evento.stopImmediatePropagation()
  const termina = evento.key === 'Escape' || (evento.key === 'Enter' && elemento.localName !== 'p')
  // A button takes the blank as a press.
  const espaco = evento.key === ' ' && elemento.localName === 'button'
  if (termina || espaco) evento.preventDefault()
  if (espaco) document.execCommand('insertText', false, ' ')
  if (evento.key === 'Escape') elemento.textContent = antes
  if (termina) fechar()
}

const ehQuebra = ({ nodeName }: Node) => nodeName === 'BR'

/** As it is read on the page, where other white space in the markup is only a blank. */
const textoDe = ({ childNodes }: Element) =>
  [...childNodes]
    .map(no => (ehQuebra(no) ? '\n' : no instanceof Text ? no.data.replace(/\s+/g, ' ') : ''))
    .join('')
    .trim()

const comQuebras = (texto: string) =>
  texto.split('\n').flatMap((linha, i) => (i ? [document.createElement('br'), linha] : [linha]))
