// Typing into a text of the site, where it stands.
import { LIMITES } from '../../shared/limites'
import { semNomes } from '../../shared/semNomes'
import type { Campo } from './campo'
import { documento } from './dom'
import { type Lugar, lembrarTexto, SEM_ENDERECO } from './enderecos'
import { enviar, enviarTextos, guardarTexto } from './mensagens'

let aberta: { lugar: Lugar; campo: Campo } | null = null

/** The mouse button is down: a click on the next text may come of it. */
let apertado = false

/** The application keeps the page as it is for as long as the person types. */
let digitando = false

export const estaAberta = (alvo: EventTarget | null): boolean =>
  aberta !== null && alvo instanceof Node && semNomes(aberta.campo.editavel).contains(alvo)

export const estaDigitando = (): boolean => aberta !== null

export const digitaEm = (elemento: Element): boolean => aberta?.lugar.elemento === elemento

export function abrir(lugar: Lugar, campo: Campo): void {
  const { editavel } = campo
  aberta = { lugar, campo }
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

/** What was typed goes to the page's file. A text can't be deleted like this: an empty one comes back. */
export function fechar(): void {
  if (!aberta || fechando) return
  const { campo, lugar } = aberta
  const { antes } = campo
  const editavel = semNomes(campo.editavel)
  // Losing the focus calls this function again.
  fechando = true
  editavel.blur()
  fechando = false
  aberta = null
  const novo = campo.ler().slice(0, LIMITES.texto)
  editavel.contentEditable = 'inherit'
  campo.fechar(novo || antes)
  if (novo && novo !== antes) guardar(lugar, novo, antes)
  if (!apertado) terminar()
}

function guardar(lugar: Lugar, texto: string, antes: string): void {
  // What has no address is found by what it said, in the nearest element that has one.
  const { secao, caminho } = lugar.onde ?? SEM_ENDERECO
  lembrarTexto(lugar)
  guardarTexto({
    acao: 'texto',
    tipo: 'elemento',
    secao,
    indice: caminho[0] ?? 0,
    caminho,
    tag: semNomes(lugar.elemento).localName.slice(0, LIMITES.tag),
    texto,
    antes: antes.slice(0, LIMITES.texto),
  })
}

/** The application may load the site again from here on. */
function terminar(): void {
  enviarTextos()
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
