// The bridge of the site's preview. It runs before each page of the site, in a world of its own, gives the site nothing
// and hears only what the person does: an event that a script of the site made up has no effect.
import { ipcRenderer } from 'electron'
import { PREVIEW_EMIT } from '../../shared/canais'
import type { EnderecoDoNo, ModoDeEdicao, TextoDaColuna } from '../../shared/registros/editor'
import * as arrasto from './arrasto'
import * as digitacao from './digitacao'
import { documento } from './dom'
import * as edicao from './edicao'
import { renovarFolhas } from './folhas'
import * as inspetor from './inspetor'
import { ehMarca, pilhaEm } from './marcas'
import { deixar, voltar } from './volta'

voltar()

ipcRenderer.on(PREVIEW_EMIT.MODO_INSPETOR, (_evento, liga: unknown) => inspetor.inspecionar(liga === true))
ipcRenderer.on(PREVIEW_EMIT.MODO_EDICAO, (_evento, modo: ModoDeEdicao) => edicao.mudarModo(modo))
ipcRenderer.on(PREVIEW_EMIT.ESCOLHIDO, (_evento, onde: EnderecoDoNo | null) => edicao.mostrar(onde))
ipcRenderer.on(PREVIEW_EMIT.TEXTO, (_evento, texto: TextoDaColuna) => edicao.escrever(texto))
ipcRenderer.on(PREVIEW_EMIT.FOLHAS, renovarFolhas)

// A style sheet or a picture that comes later moves what the marks lie on. The window isn't told of it.
documento.addEventListener('load', acompanhar, true)

/** Whether the person points or edits. Otherwise the site is as if this script weren't there. */
const emUso = () => inspetor.estaLigado() || edicao.estaLigada()

function ouvir<T extends keyof WindowEventMap>(tipo: T, tratar: (evento: WindowEventMap[T]) => void): void {
  // On the window, and as events go down to their element: before anything that the site listens to.
  window.addEventListener(tipo, evento => emUso() && evento.isTrusted && tratar(evento), true)
}

const noSite = ({ target }: Event): Element | null =>
  target instanceof Element && !ehMarca(target) ? target : null

function parar(evento: Event): void {
  evento.preventDefault()
  evento.stopImmediatePropagation()
}

function passar(evento: PointerEvent): void {
  const alvo = noSite(evento)
  if (!alvo) return
  inspetor.apontar(alvo)
  edicao.apontar(alvo, evento)
}

function acompanhar(): void {
  inspetor.acompanhar()
  edicao.acompanhar()
  arrasto.mirar()
}

ouvir('pointermove', evento => {
  arrasto.levar(evento)
  passar(evento)
})
// Scrolling brings another element under a pointer that rests.
ouvir('pointerover', passar)
ouvir('scroll', acompanhar)
ouvir('resize', acompanhar)
ouvir('scrollend', edicao.chegar)
ouvir('pagehide', () => edicao.estaLigada() && deixar(edicao.deixadoParaTras()))
ouvir('input', acompanhar)
ouvir('pointerout', ({ relatedTarget }) => {
  if (relatedTarget) return
  inspetor.largar()
  edicao.largar()
  arrasto.largar()
  // The mouse button may be let go outside the site.
  digitacao.soltar()
})
ouvir('blur', ({ target }) => {
  if (target === window) arrasto.largar()
})

ouvir('click', evento => {
  // This click is the end of a drag. One by the keyboard has no detail.
  if (evento.detail && arrasto.levou()) return
  // The section's handle may lie on the very thing that the person wants: who only clicks on it means that.
  const alvo = noSite(evento) ?? pilhaEm(evento)[0]
  if (alvo && (inspetor.escolher(alvo) || edicao.escolher(alvo, evento))) parar(evento)
})
ouvir('pointerdown', evento => {
  if (edicao.estaLigada()) digitacao.apertar()
  arrasto.apertar(evento)
})
ouvir('pointerup', () => {
  arrasto.soltar()
  setTimeout(digitacao.soltar)
})

// While it is edited, the site hears of the mouse only where it is: its menus open, and nothing else happens.
const APERTOS = [
  ...['pointerdown', 'pointerup', 'mousedown', 'mouseup', 'touchstart', 'touchend'],
  ...['click', 'dblclick', 'auxclick', 'contextmenu', 'dragstart', 'submit'],
] as const
for (const tipo of APERTOS)
  ouvir(tipo, evento => {
    if (!edicao.estaLigada()) return
    evento.stopImmediatePropagation()
    // In the text that is being typed a press places the caret. After a touch prevented, there would be no click.
    if (!digitacao.estaAberta(evento.target) && !/^(pointer|touch)/.test(tipo)) evento.preventDefault()
  })

// Keeps from the site what happens in a text that is being typed.
function daEscrita(evento: Event): boolean {
  const sim = digitacao.estaAberta(evento.target)
  if (sim) evento.stopImmediatePropagation()
  return sim
}
const ESCRITA = [
  ...['keypress', 'keyup', 'beforeinput', 'copy', 'cut', 'paste', 'focus', 'blur', 'focusin'],
  ...['compositionstart', 'compositionupdate', 'compositionend'],
] as const
for (const tipo of ESCRITA) ouvir(tipo, daEscrita)
ouvir('input', evento => {
  if (daEscrita(evento)) digitacao.contarDigitado()
})
ouvir('keydown', evento => {
  if (daEscrita(evento)) digitacao.teclar(evento)
})
ouvir('focusout', evento => {
  if (daEscrita(evento)) digitacao.fechar()
})
