// The running site of the open project, in a view that lies over the window's page. One view shows every site in turn.
// What a site stores stays its own because no other one ever gets its port (see `portaPara`).
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { type BrowserWindow, type Rectangle, session, WebContentsView } from 'electron'
import { forgetSender, registerSender } from '../security/ipc'
import { isSameOrigin, loopbackOrigin, urlDaPagina } from '../security/windows/enderecos'
import {
  HARDENED_WEB_PREFERENCES,
  installPreviewCsp,
  lockDownSession,
  PREVIEW_PARTITION_PREFIX,
  setNavigationPolicy,
} from '../security/windows/windows'

export type Preview = ReturnType<typeof createPreview>

const VAZIA = 'about:blank'
const ERR_ABORTED = -3
const NENHUM_LUGAR: Rectangle = { x: 0, y: 0, width: 0, height: 0 }

/** Without a site the window's page is seen through the view; a white sheet would glare in the dark theme. */
const FUNDO_VAZIO = '#00000000'
/** What browsers put under a page that has no colour of its own. */
const FUNDO_DE_SITE = '#ffffff'

/** A load that ended because another page was opened in its place. */
export class PaginaTrocadaError extends Error {
  override readonly name = 'PaginaTrocadaError'
}

export function createPreview(janela: BrowserWindow) {
  const partition = PREVIEW_PARTITION_PREFIX + randomUUID()
  const particao = session.fromPartition(partition)
  lockDownSession(particao, 'preview')
  installPreviewCsp(particao)
  const view = new WebContentsView({ webPreferences: { ...HARDENED_WEB_PREFERENCES, partition } })
  const wc = view.webContents

  /** Of the site that the preview shows, or is about to. */
  let porta: number | null = null
  let lugar = NENHUM_LUGAR
  let ultimaIda = 0
  /** A page was asked for, and the one before it is still there. */
  let esperando = false
  /** What is there is neither empty nor a page that couldn't be reached. */
  let temSite = false

  setNavigationPolicy(
    wc,
    url => url === VAZIA || (porta !== null && isSameOrigin(url, loopbackOrigin(porta))),
  )
  registerSender(wc, 'preview', VAZIA)
  // A page may ask to stay for what was typed in it. Here that would keep one site in the place of another.
  wc.on('will-prevent-unload', event => event.preventDefault())
  wc.on('did-navigate', (_event, url) => {
    esperando = false
    temSite = url !== VAZIA
    if (!temSite) view.setBackgroundColor(FUNDO_VAZIO)
    // Zoom belongs to an address, so it can be given only to a page that is there.
    wc.setZoomFactor(janela.webContents.getZoomFactor())
  })
  wc.on('did-fail-load', (_event, codigo, _motivo, _url, mainFrame) => {
    if (mainFrame && codigo !== ERR_ABORTED) temSite = false
  })
  wc.on('dom-ready', () => view.setBackgroundColor(temSite ? FUNDO_DE_SITE : FUNDO_VAZIO))
  view.setBackgroundColor(FUNDO_VAZIO)
  colocar(NENHUM_LUGAR)
  janela.contentView.addChildView(view)

  /** The page measures in its own pixels, which the window's zoom makes larger or smaller than the window's. */
  function colocar(novo: Rectangle): void {
    lugar = novo
    const zoom = janela.webContents.getZoomFactor()
    const [x, y] = [Math.round(lugar.x * zoom), Math.round(lugar.y * zoom)]
    view.setBounds({
      x,
      y,
      width: Math.round((lugar.x + lugar.width) * zoom) - x,
      height: Math.round((lugar.y + lugar.height) * zoom) - y,
    })
  }

  function conferir(ida: number): void {
    if (ida !== ultimaIda) throw new PaginaTrocadaError('outra página foi aberta no lugar desta')
  }

  /** Ends when the page has loaded; fails when it can't, and when a newer `ida` has begun. */
  async function ir(ida: number, url: string): Promise<void> {
    esperando = true
    temSite = false
    try {
      await wc.loadURL(url)
    } catch (erro) {
      conferir(ida)
      if (!temSite || Object(erro).errno !== ERR_ABORTED) {
        esperando = false
        throw erro
      }
      // A page that sends people on at once, say to their language, ends its own load. The next one is the site's too.
      if (wc.isLoading()) await once(wc, 'did-stop-loading')
      conferir(ida)
    }
  }

  return {
    view,
    partition,
    senderId: wc.id,

    setBounds: colocar,
    hide: () => colocar(NENHUM_LUGAR),

    /** To be called when the window's zoom has changed. The site is as large as the page around it. */
    seguirZoom(): void {
      wc.setZoomFactor(janela.webContents.getZoomFactor())
      colocar(lugar)
    },

    async load(port: number, rel?: string): Promise<void> {
      const ida = ++ultimaIda
      const outro = !isSameOrigin(wc.getURL(), loopbackOrigin(port))
      porta = port
      registerSender(wc, 'preview', loopbackOrigin(port))
      if (outro) {
        // The last site goes first: it would be seen until this one answers.
        await ir(ida, VAZIA)
        conferir(ida)
      }
      await ir(ida, urlDaPagina(port, rel))
      if (outro) wc.navigationHistory.clear()
    },

    /** Does nothing while another site is there. */
    async navegar(port: number, rel: string): Promise<void> {
      if (port === porta) await ir(++ultimaIda, urlDaPagina(port, rel))
    },

    /** A page on its way comes fresh anyway, and reloading now would bring back the one before it. */
    reload(): void {
      if (!esperando) wc.reload()
    },

    async destroy(): Promise<void> {
      forgetSender(wc)
      if (!janela.isDestroyed()) janela.contentView.removeChildView(view)
      wc.close()
      await particao.clearData()
    },
  }
}
