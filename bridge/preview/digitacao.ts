// Typing into a text of the site, where it stands. A text is on its way to the page's file as soon as it's left. Only the
// page, which would load again with each change of its file, waits until nobody types in it any more.
import { LIMITES } from '../../shared/limites'
import { semNomes } from '../../shared/semNomes'
import type { Campo } from './campo'
import { documento } from './dom'
import { type Lugar, lembrarTexto, SEM_ENDERECO } from './enderecos'
import { retanguloDe } from './marcas'
import { enviar } from './mensagens'

let aberta: {
  lugar: Lugar
  campo: Campo
  /** What the editor's column was last told that the text says. */
  contado: string
} | null = null

/** The mouse button is down: a click on the next text may come of it. */
let apertado = false

/** The application keeps the page as it is for as long as the person types. */
let digitando = false

export const estaAberta = (alvo: EventTarget | null): boolean =>
  aberta !== null && alvo instanceof Node && semNomes(aberta.campo.editavel).contains(alvo)

export const estaDigitando = (): boolean => aberta !== null

export const digitaEm = (elemento: Element): boolean => aberta?.lugar.elemento === elemento

/** Where on the screen the person types. */
export const lugarDigitado = () => aberta && retanguloDe(aberta.campo.editavel)

export function abrir(lugar: Lugar, campo: Campo): void {
  const { editavel } = campo
  aberta = { lugar, campo, contado: campo.antes }
  const elemento = semNomes(editavel)
  elemento.contentEditable = 'plaintext-only'
  elemento.focus({ preventScroll: true })
  getSelection()?.selectAllChildren(editavel)
  comecar()
}

function comecar(): void {
  if (!digitando) enviar({ acao: 'abrir' })
  digitando = true
}

let fechando = false

/**
 * Ends the typing, and answers whether it has ended. What was typed goes to the page's file. A text can't be deleted like
 * this: an empty one comes back. One that is too long stays open for the person to shorten, unless they leave the edit mode.
 */
export function fechar(deVez = false): boolean {
  if (!aberta || fechando) return true
  const { campo, lugar } = aberta
  const { antes } = campo
  const editavel = semNomes(campo.editavel)
  const digitado = campo.ler()
  const cabe = digitado === antes || digitado.length <= LIMITES.texto
  if (!cabe && !deVez) {
    enviar({ acao: 'longo' })
    editavel.scrollIntoView({ block: 'nearest', behavior: 'instant' })
    return false
  }
  const novo = (cabe && digitado) || antes
  // Losing the focus calls this function again.
  fechando = true
  editavel.blur()
  fechando = false
  contar(novo)
  aberta = null
  editavel.contentEditable = 'inherit'
  campo.fechar(novo)
  if (novo !== antes) guardar(lugar, novo, antes)
  if (!apertado) terminar()
  return true
}

/** What has no address is found by what it said, in the nearest element that has one. */
const enderecoDe = ({ onde }: Lugar) => {
  const { secao, caminho } = onde ?? SEM_ENDERECO
  return { secao, caminho, indice: caminho[0] ?? 0 }
}

function guardar(lugar: Lugar, texto: string, antes: string): void {
  lembrarTexto(lugar)
  enviar({
    acao: 'texto',
    tipo: 'elemento',
    ...enderecoDe(lugar),
    tag: semNomes(lugar.elemento).localName.slice(0, LIMITES.tag),
    texto,
    antes: antes.slice(0, LIMITES.texto),
  })
}

/** The editor's column has the same text in a field of its own, and shows there what is typed here. */
function contar(texto: string): void {
  if (!aberta || texto === aberta.contado || texto.length > LIMITES.texto) return
  const { lugar, campo } = aberta
  aberta.contado = texto
  const inteiro = lugar.temEndereco && campo.editavel === lugar.elemento
  enviar({ acao: 'digitar', tipo: inteiro ? 'elemento' : 'fora', ...enderecoDe(lugar), texto })
}

/** To be called with each letter. */
export const contarDigitado = (): void => contar(aberta?.campo.ler() ?? '')

/** The text that is open is another one by now. What the person has typed over the old one stays. */
export function renovar(texto: string): void {
  if (!aberta) return
  const { campo } = aberta
  const intocado = campo.ler() === campo.antes
  campo.antes = texto
  if (!intocado) return
  aberta.contado = texto
  semNomes(campo.editavel).textContent = texto
  getSelection()?.selectAllChildren(campo.editavel)
}

/** The application may load the site again from here on. */
function terminar(): void {
  if (digitando) enviar({ acao: 'fechar' })
  digitando = false
}

/**
 * To be called before a click. The press has the column beside the site save what was being changed there,
 * and without this the page would load again below the click.
 */
export function apertar(): void {
  apertado = true
  comecar()
}

/** To be called after the click, if there was one. */
export function soltar(): void {
  apertado = false
  if (!aberta) terminar()
}

export function teclar(evento: KeyboardEvent): void {
  if (!aberta || evento.isComposing) return
  const { antes } = aberta.campo
  const editavel = semNomes(aberta.campo.editavel)
  const termina = evento.key === 'Escape' || (evento.key === 'Enter' && !/^(p|pre)$/.test(editavel.localName))
  // A button takes the blank as a press.
  const espaco = evento.key === ' ' && editavel.closest('button, summary') !== null
  if (termina || espaco) evento.preventDefault()
  if (espaco) documento.execCommand('insertText', false, ' ')
  if (evento.key === 'Escape') editavel.textContent = antes
  if (termina) fechar()
}
