// Draws a piece live in a place of its own, which no style gets into or out of. A page of the gallery has dozens of them, most
// in motion: a piece is there while it is near what the person sees, and moves only in sight.
import { vigiarPerto, vigiarVista } from '../../base/catalogo/vista'
import { ehSoFundo, fatorPara, trazOProprioFundo } from './encaixe'
import { folhaDaPeca, folhaDe } from './folhas'
import { limparParaVer } from './limpeza'
import palcoCss from './palco.css?inline'
import repousoCss from './repouso.css?inline'
import { agora, aSuaVez, desistir } from './umaPorQuadro'

/** The width of the page in which a page block is laid out, in pixels. */
const LARGURA_DE_PAGINA = 780
const LARGURA_DE_CELULAR = 390
/** A page block that is up to this much higher than its box still fits: it only loses the room below it. */
const QUASE_CABE = 1.15
/** The room that stays free around a piece that is made smaller. */
const MARGEM = 10

export interface Medida {
  larguraNatural: number
  alturaNatural: number
}

export interface Retrato {
  markup: string
  css: string
  /** A page block is made smaller as a whole, a UI piece only when it doesn't fit. */
  ajuste: 'pagina' | 'peca'
  /** Whether the piece is made to fit its box, or has its real size in a box that grows with it. */
  encaixe: 'cabe' | 'real'
  /** Lays a page block out as on a phone, where it can be read: always, or only if all of it can be seen so. */
  dePerto?: 'sempre' | 'se couber'
}

/** Whoever has asked their system for less motion sees a piece move only where they open it. */
const SEM_MOVIMENTO = matchMedia('(prefers-reduced-motion: reduce)')

const PALCO = folhaDe(palcoCss)
const REPOUSO = folhaDe(repousoCss)

const verSeOlham = () =>
  document.documentElement.style.setProperty('--sem-olhos', String(!document.hasFocus()))
for (const evento of ['focus', 'blur']) addEventListener(evento, verSeOlham)

/** Keeps the piece in `lugar`, the one child of its box, until the answered function is called. */
export function apresentar(
  lugar: HTMLElement,
  { markup, css, ajuste, encaixe, dePerto }: Retrato,
  aoMedir: (medida: Medida) => void,
): () => void {
  const caixa = lugar.parentElement!
  Object.assign(lugar.dataset, { ajuste, encaixe })
  const raiz = lugar.shadowRoot ?? criarRaiz(lugar)
  const palco = document.createElement('div')
  palco.className = 'palco'
  /** Read and cleaned once, however often the piece comes and goes. */
  let feita: { folha: CSSStyleSheet; conteudo: DocumentFragment } | undefined
  let largura = 0
  let visto = encaixe === 'real'
  const tamanho = new ResizeObserver(() => {
    if (caixa.clientWidth !== largura) encaixar()
  })

  function montar() {
    feita ??= { folha: folhaDaPeca(css), conteudo: conteudoDe(markup) }
    raiz.adoptedStyleSheets = [PALCO, feita.folha, REPOUSO]
    palco.replaceChildren(document.importNode(feita.conteudo, true))
    raiz.replaceChildren(palco)
    // A hidden piece can't be measured without a complaint from the browser.
    parar(false)
    encaixar()
    parar(!visto)
    if (encaixe === 'cabe' && SEM_MOVIMENTO.matches) deterEm(raiz, 1_000)
    if (encaixe === 'cabe' || ajuste === 'pagina') tamanho.observe(caixa)
  }

  const parar = (parado: boolean) => lugar.toggleAttribute('data-parado', parado)

  function desmontar() {
    tamanho.disconnect()
    raiz.adoptedStyleSheets = []
    raiz.replaceChildren()
  }

  function encaixar() {
    largura = caixa.clientWidth
    const peca = palco.firstElementChild
    if (ajuste === 'pagina') encaixarPagina()
    else if (peca) encaixarPeca(peca)
  }

  function encaixarPagina() {
    for (const pagina of dePerto ? [LARGURA_DE_CELULAR, LARGURA_DE_PAGINA] : [LARGURA_DE_PAGINA]) {
      const escala = largura / pagina
      lugar.style.width = `${pagina}px`
      lugar.style.zoom = String(escala)
      // What a block fixes to the window's edges is fixed to those of the box.
      lugar.style.setProperty('--janela', `${caixa.clientHeight / escala}px`)
      if (dePerto === 'sempre' || lugar.getBoundingClientRect().height <= caixa.clientHeight * QUASE_CABE)
        break
    }
  }

  function encaixarPeca(peca: Element) {
    lugar.style.transform = ''
    lugar.removeAttribute('data-cheia')
    const { width, height } = peca.getBoundingClientRect()
    // A dialog that is still opening is a little smaller than it's going to be.
    const abrindo = caixa.getBoundingClientRect().width / caixa.offsetWidth
    const natural = (medida: number) => Number((medida / abrindo).toFixed(2))
    aoMedir({ larguraNatural: natural(width), alturaNatural: natural(height) })

    const sobra = encaixe === 'cabe' && height <= caixa.clientHeight
    const cheia = ehSoFundo(peca) || (sobra && trazOProprioFundo(peca))
    for (const parte of [caixa, lugar]) parte.toggleAttribute('data-cheia', cheia)
    if (cheia || encaixe === 'real') return
    const espaco = { width: largura - 2 * MARGEM, height: caixa.clientHeight - 2 * MARGEM }
    const partes = [...palco.children].map(parte => parte.getBoundingClientRect())
    lugar.style.transform = `scale(${fatorPara(espaco, palco.getBoundingClientRect(), partes)})`
  }

  if (encaixe === 'real') {
    montar()
    return desmontar
  }
  const sair = () => {
    if (!desistir(montar)) desmontar()
  }
  const deixarDeVigiar = [
    vigiarPerto(caixa, perto => (perto ? aSuaVez(montar) : sair())),
    vigiarVista(caixa, dentro => {
      visto = dentro
      if (visto) agora(montar)
      parar(!visto)
    }),
  ]
  return () => {
    for (const deixar of deixarDeVigiar) deixar()
    sair()
  }
}

/** A still picture of what moves, taken so many milliseconds after it began. */
function deterEm(raiz: ShadowRoot, ms: number): void {
  for (const animacao of raiz.getAnimations()) {
    animacao.pause()
    animacao.currentTime = ms
  }
  for (const desenho of raiz.querySelectorAll('svg')) {
    desenho.pauseAnimations()
    desenho.setCurrentTime(ms / 1_000)
  }
}

/** Nothing in a piece leads anywhere. A click on one that is only to be seen belongs to the control that holds it. */
function criarRaiz(lugar: HTMLElement): ShadowRoot {
  const raiz = lugar.attachShadow({ mode: 'open' })
  const soParaVer = () => lugar.dataset.encaixe === 'cabe'
  raiz.addEventListener('submit', evento => evento.preventDefault())
  raiz.addEventListener('click', evento => {
    if (soParaVer() || (evento.target as Element).closest('a')) evento.preventDefault()
  })
  raiz.addEventListener('mousedown', evento => {
    if (!soParaVer()) return
    evento.preventDefault()
    lugar.closest('button')?.focus({ preventScroll: true })
  })
  return raiz
}

/**
 * Stands in for a picture without an address, which would take up no room. One that can't be loaded would
 * show as broken.
 */
const SEM_FOTO = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>'

function conteudoDe(markup: string): DocumentFragment {
  const conteudo = limparParaVer(markup)
  for (const foto of conteudo.querySelectorAll<HTMLImageElement>('img:not([src])')) {
    foto.src = SEM_FOTO
    foto.dataset.semFoto = ''
  }
  // A block that only changes how a page behaves has nothing to show: its comment says what it does.
  if (!conteudo.firstElementChild) conteudo.append(/^<!--(.+?)-->/s.exec(markup)?.[1] ?? '')
  return conteudo
}
