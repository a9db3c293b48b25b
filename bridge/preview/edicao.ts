// The edit mode: the person points at the site's sections and elements, chooses one, types in its texts and
// drags its sections. `mira` knows what they see at a point, `enderecos` which element of the file that is,
// and `campo` which of its texts is meant; `digitacao` sends what was typed.
import { LIMITES } from '../../shared/limites'
import type { EnderecoDoNo, ModoDeEdicao, TextoDaColuna } from '../../shared/registros/editor'
import { TIPOS, tipoDe } from '../../shared/secoes'
import { semNomes } from '../../shared/semNomes'
import { arrastando, largar as largarSecao, oferecer, porAlca } from './arrasto'
import { campoEm, mostrarEscrito } from './campo'
import { abrir, digitaEm, estaAberta, estaDigitando, fechar, renovar, soltar } from './digitacao'
import { desdobrar } from './dobras'
import { conhecer, foiReescrito, type Lugar, lugarEm, lugarNaPagina, recusa, SEM_ENDERECO } from './enderecos'
import { ALTURA_DO_ROTULO, folha, IDS, MARCA, marca, pilhaEm, retanguloDe, TAMANHO_DA_ALCA } from './marcas'
import { enviar } from './mensagens'
import { vistoEm } from './mira'
import { deixado } from './volta'

const caixa = marca(IDS.caixa)
const rotulo = marca(IDS.rotulo)
const vestir = folha(`
  * {
    cursor: default !important;
    -webkit-user-drag: none !important;
  }
  [contenteditable="plaintext-only"] {
    outline: 2px solid ${MARCA} !important;
    outline-offset: 2px !important;
    cursor: text !important;
    white-space-collapse: preserve !important;
    user-select: text !important;
  }
  /* Many sites hide what says nothing, and what is hidden can't be typed into. */
  [contenteditable="plaintext-only"]:empty {
    display: revert !important;
  }
`)

let ligada = false
/** What the marks lie on. */
let marcado: Lugar | null = null
let escolhido: { onde: EnderecoDoNo; lugar: Lugar | null } | null = null

export const estaLigada = (): boolean => ligada

/** Switches the mode on or off. Where the page can't be edited, it stays as it was. */
export function mudarModo({ pagina, escolhido: onde }: ModoDeEdicao): void {
  if (pagina) {
    conhecer(pagina)
    const texto = recusa()
    if (texto) {
      if (!ligada) conhecer(null)
      enviar({ acao: 'recusar', texto })
      return
    }
    escolhido = onde && { onde, lugar: null }
  } else {
    fechar(true)
    soltar()
    largarSecao()
    escolhido = null
    enviar({ acao: 'sair' })
  }
  const volta = pagina && !ligada && deixado !== null
  ligada = pagina !== null
  vestir(ligada)
  largar()
  if (!estaDigitando()) desdobrar(marcado?.elemento)
  // What was chosen since, or moved by a change, isn't where the person was looking.
  if (volta && marcado && chaveDe(onde) !== deixado) trazer(marcado.elemento)
  if (!ligada) conhecer(null)
}

/**
 * Shows a text that the column has written. Whoever leaves the column for that very text finds it there as they left it,
 * though a page in which somebody types doesn't load again.
 */
export function escrever({ onde, antes, texto }: TextoDaColuna): void {
  const lugar = ligada && lugarEm(onde)
  if (!lugar) return
  if (digitaEm(lugar.elemento)) renovar(texto)
  else mostrarEscrito(lugar, antes, texto)
}

/** Shows what the person has chosen in the column beside the site. */
export function mostrar(onde: EnderecoDoNo | null): void {
  if (!ligada || chaveDe(onde) === chaveDe(escolhido?.onde)) return
  escolhido = onde && { onde, lugar: null }
  if (estaDigitando()) return
  largar()
  desdobrar(marcado?.elemento)
  if (marcado) trazer(marcado.elemento)
}

const chaveDe = (onde: EnderecoDoNo | null | undefined) =>
  onde ? [onde.secao, ...onde.caminho].join('.') : null

const estaNaTela = (lugar: Lugar | null) => lugar !== null && semNomes(lugar.elemento).isConnected

/** The site is still scrolling to what is chosen. */
let aCaminho = false
export const chegar = (): void => void (aCaminho = false)

function estaAVista(elemento: Element): boolean {
  const { left, top, width, height } = retanguloDe(elemento)
  if (!height) return true
  const [clientX, clientY] = [left + width / 2, top + Math.min(height, innerHeight) / 2]
  // A bar that stays at the top of the window may lie over the chosen element.
  const [ali] = pilhaEm({ clientX, clientY })
  return ali !== undefined && (semNomes(elemento).contains(ali) || semNomes(ali).contains(elemento))
}

/** The key of what is chosen, when the person has scrolled away from it. */
export function deixadoParaTras(): string {
  const elemento = escolhido?.lugar?.elemento
  return (elemento && !aCaminho && !estaAVista(elemento) && chaveDe(escolhido?.onde)) || ''
}

function trazer(elemento: Element): void {
  if (estaAVista(elemento)) return
  aCaminho = true
  const { height } = retanguloDe(elemento)
  const behavior = matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'
  semNomes(elemento).scrollIntoView({ behavior, block: height < innerHeight ? 'center' : 'start' })
}

export function apontar(alvo: Element, ponto: MouseEvent): void {
  if (ligada) marcar(arrastando() ? null : lugarNaPagina(vistoEm(alvo, ponto)))
}

/** The pointer has left the site: what is chosen shows again. */
export function largar(): void {
  // Scripts of the site may have made the chosen element anew.
  if (escolhido && !estaNaTela(escolhido.lugar)) escolhido.lugar = lugarEm(escolhido.onde)
  marcar(escolhido?.lugar ?? null)
}

/** Answers whether the click was the edit mode's. */
export function escolher(alvo: Element, clique: MouseEvent): boolean {
  if (!ligada) return false
  // A click into the text that is being typed places the caret.
  if (estaAberta(alvo) || !fechar()) return true
  // The keyboard clicks on an element, not on a point.
  const lugar = lugarNaPagina(clique.detail ? vistoEm(alvo, clique) : alvo)
  // Whether a page can be edited may show only now: scripts make some pages after they have loaded.
  const texto = lugar && !lugar.no && recusa()
  if (texto) {
    enviar({ acao: 'recusar', texto })
    return true
  }
  if (lugar) {
    // The column must not go on with what was chosen before.
    const { onde, tag } = lugar
    const { secao, caminho } = onde ?? SEM_ENDERECO
    escolhido = onde && { onde, lugar }
    enviar({
      acao: 'selecionar',
      tipo: !onde ? 'fora' : caminho.length ? 'elemento' : 'secao',
      secao,
      indice: caminho[0] ?? -1,
      caminho,
      tag: tag.slice(0, LIMITES.tag),
    })
  }
  const campo = lugar && campoEm(lugar, clique)
  if (campo) abrir(lugar, campo)
  desdobrar(lugar?.elemento)
  marcar(lugar)
  return true
}

/** Animations of the site move what is marked, and nobody tells of it. */
const PASSO_MS = 250
let relogio: ReturnType<typeof setInterval> | undefined

function marcar(lugar: Lugar | null): void {
  marcado = estaNaTela(lugar) ? lugar : null
  oferecer(marcado?.onde?.secao)
  clearInterval(relogio)
  if (marcado) {
    acompanhar()
    relogio = setInterval(acompanhar, PASSO_MS)
  } else esconder()
}

function esconder(): void {
  caixa.tirar()
  rotulo.tirar()
}

/** Keeps the marks on their element while the page scrolls or the text in it grows. */
export function acompanhar(): void {
  if (!marcado) return
  const alca = porAlca()
  if (!estaNaTela(marcado)) largar()
  // The element isn't to be seen now, as in a closed menu.
  else if (!semNomes(marcado.elemento).getClientRects().length) esconder()
  else emoldurar(marcado, alca)
}

function emoldurar(lugar: Lugar, alca: ReturnType<typeof porAlca>): void {
  const retangulo = retanguloDe(lugar.elemento)
  // A text that is being typed has its own outline.
  if (digitaEm(lugar.elemento)) caixa.tirar()
  else caixa.por(retangulo)
  const top = Math.min(Math.max(0, retangulo.top - ALTURA_DO_ROTULO), retangulo.top + retangulo.height)
  const naAlca = alca && top < alca.top + TAMANHO_DA_ALCA && top + ALTURA_DO_ROTULO > alca.top
  const left = Math.max(0, retangulo.left, naAlca ? alca.left + TAMANHO_DA_ALCA + 4 : 0)
  rotulo.por({ left, top }, nomeDe(lugar))
}

function nomeDe(lugar: Lugar): string {
  const { elemento, no, onde, temEndereco } = lugar
  const { localName: tag } = semNomes(elemento)
  if (!no) return `${tag} · feito por um script`
  if (temEndereco && !onde?.caminho.length) return `seção ${onde!.secao + 1}`
  const tipo = tipoDe(tag)
  const nome = tipo === 'outro' ? tag : `${TIPOS[tipo].nome} · ${tag}`
  if (!digitaEm(elemento) && foiReescrito(lugar)) return `${nome} · texto de um script`
  return onde ? nome : `${nome} · fora das seções`
}
