// A view that lies over the window's page and shows somebody else's: the running site, or the page of a tool. It is as
// large as the page around it, lets what is behind it be seen while it has nothing to show, and knows which page is on
// its way.
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { type BrowserWindow, type Rectangle, session, WebContentsView } from 'electron'
import { atalhoDe } from '../../shared/atalhos'
import type { SenderKind } from '../../shared/contrato'
import { forgetSender, registerSender } from '../security/ipc'
import { VAZIA } from '../security/windows/enderecos'
import {
  ERR_ABORTED,
  HARDENED_WEB_PREFERENCES,
  lockDownSession,
  parouNoCaminho,
} from '../security/windows/windows'

/** How often a page is asked for that another one keeps away. */
const TENTATIVAS = 5
const NENHUM_LUGAR: Rectangle = { x: 0, y: 0, width: 0, height: 0 }

/** Without a page the window's own is seen through the view; a white sheet would glare in the dark theme. */
const FUNDO_VAZIO = '#00000000'
/** What browsers put under a page that has no colour of its own. */
const FUNDO_DE_PAGINA = '#ffffff'

/** A load that ended because another page was opened in its place. */
export class PaginaTrocadaError extends Error {
  override readonly name = 'PaginaTrocadaError'
}

/** For whom it is no failure. */
export function aceitarTroca(erro: unknown): void {
  if (!(erro instanceof PaginaTrocadaError)) throw erro
}

type Opcoes = { kind: SenderKind; prefixo: string; preload?: string }

export function sobrepor(janela: BrowserWindow, { kind, prefixo, preload }: Opcoes) {
  const particao = session.fromPartition(prefixo + randomUUID())
  lockDownSession(particao, kind)
  const view = new WebContentsView({
    webPreferences: {
      ...HARDENED_WEB_PREFERENCES,
      session: particao,
      // A site loads itself again while the person writes to the agent, and would take their keys.
      focusOnNavigation: false,
      ...(preload && { preload }),
    },
  })
  const wc = view.webContents

  let lugar = NENHUM_LUGAR
  let ultimaIda = 0
  /** A page was asked for, and the one before it is still there. */
  let esperando = false
  let recarregando = false
  /** When the page that is there was asked for. */
  let pedidaEm = 0
  /** The page has to stay as it is. */
  let segura = false
  /** Somebody wanted the page anew while it was on its way or had to stay. */
  let denovo = false
  /** What is there is neither empty nor a page that couldn't be reached. */
  let temPagina = false

  registerSender(wc, kind, VAZIA)
  // A page may ask to stay for what was typed in it. Here that would keep one in the place of another.
  wc.on('will-prevent-unload', event => event.preventDefault())
  wc.on('will-navigate', event => {
    if (!segura) return
    event.preventDefault()
    denovo = true
  })
  wc.on('did-start-loading', () => {
    pedidaEm = Date.now()
  })
  wc.on('did-navigate', (_event, url) => {
    esperando = false
    recarregando = false
    segura = false
    temPagina = url !== VAZIA
    // Zoom belongs to an address, so it can be given only to a page that is there.
    wc.setZoomFactor(janela.webContents.getZoomFactor())
    if (!temPagina) view.setBackgroundColor(FUNDO_VAZIO)
    else if (denovo) recarregar()
  })
  wc.on('did-fail-load', (_event, codigo, _motivo, _url, mainFrame) => {
    if (mainFrame && codigo !== ERR_ABORTED) temPagina = false
  })
  // The application's own keys belong to its page, wherever the person is.
  wc.on('before-input-event', (event, { type, key, control, meta }) => {
    if (type !== 'keyDown' || !(control || meta) || !atalhoDe(key)) return
    event.preventDefault()
    janela.webContents.sendInputEvent({ type, keyCode: key, modifiers: [control ? 'control' : 'meta'] })
  })
  wc.on('dom-ready', () => view.setBackgroundColor(temPagina ? FUNDO_DE_PAGINA : FUNDO_VAZIO))
  view.setBackgroundColor(FUNDO_VAZIO)
  colocar(NENHUM_LUGAR)
  janela.contentView.addChildView(view)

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
    if (!lugar.width && wc.isFocused() && janela.isFocused()) janela.webContents.focus()
  }

  function conferir(ida: number): void {
    if (ida !== ultimaIda) throw new PaginaTrocadaError('outra página foi aberta no lugar desta')
  }

  /** Goes through the addresses one by one. Ends when the last has loaded; fails when it can't, or a newer `ir` began. */
  async function ir(...urls: string[]): Promise<void> {
    const ida = ++ultimaIda
    for (const url of urls) {
      esperando = true
      temPagina = false
      await carregar(url, ida)
    }
  }

  async function carregar(url: string, ida: number, vez = 1): Promise<void> {
    try {
      await wc.loadURL(url)
    } catch (erro) {
      conferir(ida)
      const interrompida = parouNoCaminho(erro)
      // The page that is still there has loaded itself again, as it does when a file of the site changes.
      if (interrompida && !temPagina && vez < TENTATIVAS) return carregar(url, ida, vez + 1)
      if (!interrompida || !temPagina) {
        esperando = false
        throw erro
      }
      // A page that sends people on at once, say to their language, ends its own load. The next one is wanted too.
      if (wc.isLoading()) await once(wc, 'did-stop-loading')
    }
    conferir(ida)
  }

  /**
   * The page on its way may have been read before the last change, so another one follows it, however often this is
   * called meanwhile. Reloading at once would bring back the page before it.
   */
  function recarregar(): void {
    denovo = segura || esperando || (recarregando && wc.isLoading())
    if (denovo) return
    recarregando = true
    wc.reload()
  }

  return {
    view,
    colocar,
    esconder: () => colocar(NENHUM_LUGAR),
    ir,
    recarregar,

    /** Neither the site nor `recarregar` loads the page again before it is let go. */
    segurar(sim: boolean): void {
      segura = sim
      if (!sim && denovo) recarregar()
    },

    /** To be called when a file has been written that the page is read from. */
    recarregarSeForAnteriorA(quando: number): void {
      if (pedidaEm <= quando) recarregar()
    },

    /** To be called when the window's zoom has changed. */
    seguirZoom(): void {
      wc.setZoomFactor(janela.webContents.getZoomFactor())
      colocar(lugar)
    },

    async destroy(): Promise<void> {
      forgetSender(wc)
      if (!janela.isDestroyed()) janela.contentView.removeChildView(view)
      wc.close()
      await particao.clearData()
    },
  }
}
