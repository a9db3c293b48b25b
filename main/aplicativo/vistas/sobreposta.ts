// A view that lies over the window's page and shows somebody else's: the running site, or the page of a tool. It is as
// large as the page around it, lets what is behind it be seen while it has nothing to show, and knows which page is on
// its way.
import { once } from 'node:events'
import { type BrowserWindow, type Rectangle, type Size, WebContentsView } from 'electron'
import { atalhoDe } from '../../../shared/atalhos'
import { VAZIA } from '../../base/security/windows/enderecos'
import { abrirVista, noPrazo, type Regras } from './vistas'

/** How often a page is asked for while the one before it keeps it away by loading itself again. */
const TENTATIVAS = 5
const NENHUM_LUGAR: Rectangle = { x: 0, y: 0, width: 0, height: 0 }

/** Without a page the window's own is seen through the view; a white sheet would glare in the dark theme. */
const FUNDO_VAZIO = '#00000000'
/** What browsers put under a page that has no colour of its own. */
const FUNDO_DE_PAGINA = '#ffffff'

/** What a load says that ended because another page was opened in its place. */
const ERR_ABORTED = -3
/** What a load says, among others, when the answer was empty or led where the view may not go. */
const ERR_FAILED = -2

/** Whether a load came to no page although its server could be reached. */
const parouNoCaminho = (erro: unknown): boolean => [ERR_ABORTED, ERR_FAILED].includes(Object(erro).errno)

/** A load that ended because another page was opened in its place. */
export class PaginaTrocadaError extends Error {
  override readonly name = 'PaginaTrocadaError'
}

/** Catches such an error, for whom it is no failure. */
export function aceitarTroca(erro: unknown): void {
  if (!(erro instanceof PaginaTrocadaError)) throw erro
}

/** What each view does when the window's zoom has changed. */
const comZoom = new Set<() => void>()

/** To be called when the window's zoom has changed. */
export function seguirZoom(): void {
  for (const ajustar of comZoom) ajustar()
}

/** Makes the view. It goes with the window, or before that if its page is closed. */
export function sobrepor(janela: BrowserWindow, regras: Regras) {
  const {
    dona: view,
    carregar,
    perguntar,
  } = abrirVista(regras, webPreferences => new WebContentsView({ webPreferences }))
  const wc = view.webContents

  let lugar = NENHUM_LUGAR
  const seVe = () => lugar.width > 0 && lugar.x + lugar.width > 1
  let ultimaIda = 0
  /** A page was asked for, and the one before it is still there. */
  let esperando = false
  /** What is there is neither empty nor a page that couldn't be reached. */
  let temPagina = false

  // A page may ask to stay for what was typed in it. Here that would keep one in the place of another.
  wc.on('will-prevent-unload', event => event.preventDefault())
  wc.on('did-navigate', (_event, url) => {
    esperando = false
    temPagina = url !== VAZIA
    // Zoom belongs to an address, so it can be given only to a page that is there.
    wc.setZoomFactor(janela.webContents.getZoomFactor())
    if (!temPagina) view.setBackgroundColor(FUNDO_VAZIO)
  })
  wc.on('did-fail-load', (_event, codigo, _motivo, _url, mainFrame) => {
    if (mainFrame && codigo !== ERR_ABORTED) temPagina = false
  })
  // The keyboard never goes to a page that the person doesn't see.
  wc.on('focus', () => {
    if (!seVe()) janela.webContents.focus()
  })
  // The application's own keys belong to its page, wherever the person is.
  wc.on('before-input-event', (event, { type, key, control, meta }) => {
    if (!seVe()) return event.preventDefault()
    if (type !== 'keyDown' || !(control || meta) || !atalhoDe(key)) return
    event.preventDefault()
    janela.webContents.sendInputEvent({ type, keyCode: key, modifiers: [control ? 'control' : 'meta'] })
  })
  wc.on('dom-ready', () => view.setBackgroundColor(temPagina ? FUNDO_DE_PAGINA : FUNDO_VAZIO))
  view.setBackgroundColor(FUNDO_VAZIO)
  colocar(NENHUM_LUGAR)
  janela.contentView.addChildView(view)

  const ajustar = () => {
    wc.setZoomFactor(janela.webContents.getZoomFactor())
    colocar(lugar)
  }
  comZoom.add(ajustar)
  const fechar = () => wc.close()
  janela.once('closed', fechar)
  wc.once('destroyed', () => {
    comZoom.delete(ajustar)
    janela.off('closed', fechar)
    if (!janela.isDestroyed()) janela.contentView.removeChildView(view)
  })

  /** The page measures in its own pixels, which the window's zoom makes larger or smaller than the window's. */
  function colocar(novo: Rectangle): void {
    lugar = novo
    const zoom = janela.webContents.getZoomFactor()
    const y = Math.round(lugar.y * zoom)
    view.setBounds({
      x: Math.round(lugar.x * zoom),
      y,
      // With a trace less than 768 pixels a site would take itself for one on a phone, and a trace more is only what the
      // multiplication leaves over.
      width: Math.ceil(Math.fround(lugar.width * zoom)),
      height: Math.round((lugar.y + lugar.height) * zoom) - y,
    })
    // What nobody sees would still get the keys.
    if (!seVe() && wc.isFocused() && janela.isFocused()) janela.webContents.focus()
  }

  function conferir(ida: number): void {
    if (ida !== ultimaIda) throw new PaginaTrocadaError('outra página foi aberta no lugar desta')
  }

  async function tentar(url: string, ida: number, vez = 1): Promise<void> {
    try {
      await carregar(url)
    } catch (erro) {
      conferir(ida)
      const interrompida = parouNoCaminho(erro)
      // The page that is still there has loaded itself again, as it does when a file of the site changes.
      if (interrompida && !temPagina && vez < TENTATIVAS) return tentar(url, ida, vez + 1)
      if (!interrompida || !temPagina) {
        esperando = false
        throw erro
      }
      // A page that sends people on at once, say to their language, ends its own load. The next one is wanted too.
      if (wc.isLoading()) await once(wc, 'did-stop-loading')
    }
    conferir(ida)
  }

  /** Goes through the addresses one by one. Ends when the last has loaded; fails when it can't, or a newer `ir` began. */
  async function ir(...urls: string[]): Promise<void> {
    const ida = ++ultimaIda
    for (const url of urls) {
      esperando = true
      temPagina = false
      await tentar(url, ida)
    }
  }

  return {
    view,
    perguntar,
    colocar,
    esconder: () => colocar(NENHUM_LUGAR),

    /**
     * Nobody sees the page, and it goes on in a window of this size. One pixel stays in the corner: Electron takes a view that
     * is wholly outside for a hidden one, and gives it no size.
     */
    afastar: ({ width, height }: Size) => colocar({ x: 1 - width, y: 1 - height, width, height }),
    esperando: () => esperando,
    ir,

    /** Some pages never end loading, and can be used all the same. */
    async irNoPrazo(url: string, prazo: number): Promise<void> {
      const carregou = await noPrazo(
        ir(url).then(() => true),
        prazo,
      )
      // When time ran out, what can be seen may still be the page before this one.
      if (esperando) throw new Error('a página não respondeu')
      // Electron keeps all questions to a page back until it has ended loading.
      if (!carregou) wc.stop()
    },
  }
}
