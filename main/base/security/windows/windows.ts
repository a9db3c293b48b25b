// Every page that the main process hosts lives behind these guards: one set of web settings, no windows of its own,
// and no navigation but what its creator allowed. What isn't registered here may go nowhere.
import { app, type DownloadItem, dialog, type Session, type WebContents, type WebPreferences } from 'electron'
import type { SenderKind } from '../../../../shared/contrato'
import { ESTILOS_PUBLICOS } from '../../rede/enderecos'
import { isLoopbackUrl, isSafeExternalUrl, LOOPBACK_HOSTS, lerUrl, safeScheme } from './enderecos'
import { type BlockEvent, openExternalIfSafe, report } from './externo'
import { CSP_PREVIEW, CSP_REVISAO, comPolitica, politicaDaResposta } from './politicas'

export const HARDENED_WEB_PREFERENCES = Object.freeze({
  contextIsolation: true,
  nodeIntegration: false,
  nodeIntegrationInWorker: false,
  nodeIntegrationInSubFrames: false,
  sandbox: true,
  webSecurity: true,
  allowRunningInsecureContent: false,
  experimentalFeatures: false,
  webviewTag: false,
  spellcheck: false,
  // A page that opens one message box after another would keep the person from everything else.
  safeDialogs: true,
  safeDialogsMessage: 'não deixar esta página abrir mais avisos',
} satisfies WebPreferences)

/** May the page go to this address, in its main frame or in a frame inside it? */
export type NavigationPolicy = (url: string, mainFrame: boolean) => boolean

interface Vista {
  policy: NavigationPolicy
  /** Blocks reach the person's ledger; pages of third parties would fill it. */
  relata: boolean
  /** Nobody sees this page, so nothing it asks for may appear on the person's screen. */
  oculta: boolean
}

const vistas = new Map<number, Vista>()

export function setNavigationPolicy(
  wc: WebContents,
  policy: NavigationPolicy,
  opcoes: Partial<Omit<Vista, 'policy'>> = {},
): void {
  const { id } = wc
  const anterior = vistas.get(id)
  if (!anterior) wc.once('destroyed', () => vistas.delete(id))
  vistas.set(id, { relata: true, oculta: false, ...anterior, ...opcoes, policy })
}

export function relatar(wc: WebContents, evento: BlockEvent): void {
  if (vistas.get(wc.id)?.relata === false)
    console.debug(`[bloqueio em view de terceiro] ${evento.kind}: ${evento.detail}`)
  else report(evento)
}

interface Navegacao {
  url: string
  isMainFrame: boolean
  preventDefault(): void
}

/** What counts as the person's wish that something opens, and for how long. */
export const GESTOS: readonly string[] = ['mouseDown', 'rawKeyDown', 'touchStart']
const GESTO_MS = 5_000

/** Call it before any window or view exists: it guards only what is created afterwards. */
export function installGlobalWebContentsGuards(): void {
  app.on('web-contents-created', (_event, wc) => {
    // Without this, a partition grants its pages whatever they ask for.
    if (!trancadas.has(wc.session)) lockDownSession(wc.session, 'ferramenta')
    let gesto = Number.NEGATIVE_INFINITY
    wc.on('input-event', (_event, { type }) => {
      if (GESTOS.includes(type)) gesto = performance.now()
    })
    /** As in every browser, one click opens one window, and none opens without. */
    const pedido = () => {
      const recente = performance.now() - gesto < GESTO_MS
      gesto = Number.NEGATIVE_INFINITY
      return recente && !vistas.get(wc.id)?.oculta
    }
    wc.setWindowOpenHandler(({ url }) => {
      if (pedido() && !openExternalIfSafe(url))
        relatar(wc, { kind: 'blocked-window-open', detail: safeScheme(url) })
      return { action: 'deny' }
    })

    const conferir = (event: Navegacao, mainFrame: boolean) => {
      const vista = vistas.get(wc.id)
      const { url, isMainFrame } = event
      if (vista?.policy(url, mainFrame)) return
      event.preventDefault()
      // The person's own site has links to the outside, such as WhatsApp or a map. They open as they would in a new window.
      if (isMainFrame && vista?.relata && isSafeExternalUrl(url) && pedido()) openExternalIfSafe(url)
      else relatar(wc, { kind: 'blocked-navigation', detail: safeScheme(url) })
    }
    // Main frames come through here too, so listening to 'will-navigate' as well would report them twice.
    wc.on('will-frame-navigate', event => conferir(event, event.isMainFrame))
    wc.on('will-redirect', event => conferir(event, true))

    wc.on('will-attach-webview', event => event.preventDefault())
  })

  app.on('certificate-error', (event, _wc, url, error, _certificate, callback) => {
    event.preventDefault()
    callback(false)
    // Of pages of third parties too: nothing else tells the person why one of them stays empty.
    report({ kind: 'cert-error', detail: `${safeScheme(url)} ${error}` })
  })

  // Any site may ask who the person is. Left alone, the first certificate of the system's store would answer.
  app.on('select-client-certificate', (event, _wc, _url, _list, callback) => {
    event.preventDefault()
    callback()
  })
}

const PERMISSOES: Record<SenderKind, readonly string[]> = {
  app: ['clipboard-sanitized-write'],
  // The person's site talks to its own server there.
  preview: ['loopback-network'],
  ferramenta: [],
}

const trancadas = new WeakSet<Session>()

/** The verdict that leaves a certificate to the engine's own check. */
const VEREDITO_DO_MOTOR = -3

export function lockDownSession(ses: Session, kind: SenderKind): void {
  trancadas.add(ses)
  const permitidas = PERMISSOES[kind]
  ses.setPermissionRequestHandler((_wc, permission, callback) => callback(permitidas.includes(permission)))
  ses.setPermissionCheckHandler((_wc, permission) => permitidas.includes(permission))
  ses.setDevicePermissionHandler(() => false)
  ses.setDisplayMediaRequestHandler(null)
  if (process.platform !== 'darwin')
    ses.setBluetoothPairingHandler((_details, callback) => callback({ confirmed: false }))
  ses.setCertificateVerifyProc((_request, callback) => callback(VEREDITO_DO_MOTOR))
  // Electron asks the person where to save a download, and nobody sees a hidden page.
  ses.on('will-download', (event, item, wc) => {
    if (vistas.get(wc?.id)?.oculta) event.preventDefault()
    else acompanharDownload(item)
  })
  if (kind === 'preview') void ses.setProxy(soEstaMaquina())
}

/** Left to itself, Electron names the dialog by the download's address, and says nothing when the file can't be saved. */
function acompanharDownload(item: DownloadItem): void {
  item.setSaveDialogOptions({ title: 'onde salvar o arquivo' })
  const avisar = () =>
    void dialog.showMessageBox({
      type: 'warning',
      message: 'O arquivo não foi salvo. Veja se há espaço no disco e se a pasta aceita arquivos novos.',
    })
  // After some failures, as on a full disk, Electron would wait for ever to go on with the download.
  item.on('updated', (_event, estado) => {
    if (estado !== 'interrupted') return
    item.cancel()
    avisar()
  })
  item.once('done', (_event, estado) => {
    if (estado === 'interrupted') avisar()
  })
}

/**
 * A proxy that isn't there stands between a running site and the outside. Its policy forbids the same, but not all that a
 * browser does for a page is bound by that: it fetches pages ahead, and lets them call one another.
 */
const soEstaMaquina = (...menos: string[]) => ({
  proxyRules: 'http://127.0.0.1:9',
  proxyBypassRules: ['<-loopback>', ...LOOPBACK_HOSTS, ...menos].join(),
})

function installCsp(ses: Session, politica: (url: string) => string): void {
  ses.webRequest.onHeadersReceived(({ url, responseHeaders }, callback) =>
    callback({ responseHeaders: comPolitica(responseHeaders, politica(url)) }),
  )
}

/** For the default partition, where the application page and the loopback pages that it frames live. */
export const installAppCsp = (ses: Session, rendererDevUrl?: string): void =>
  installCsp(ses, url => politicaDaResposta(url, rendererDevUrl))

/**
 * The application page is a file, and to Electron all files of the machine are of one origin. This page may
 * load only what lies beside it, and no script from somebody's site. It comes when `pronto` ends.
 */
export function soArquivosDaPagina(ses: Session, pronto: Promise<void>): void {
  ses.webRequest.onBeforeRequest(({ url, resourceType, webContents }, callback) => {
    if (resourceType === 'mainFrame') return void pronto.then(() => callback({}))
    const pagina = webContents?.getURL() ?? ''
    const deFora = url.startsWith('file:') && pagina.startsWith('file:')
    callback({ cancel: deFora && !url.startsWith(new URL('.', pagina).href) })
  })
}

export const installPreviewCsp = (ses: Session): void => installCsp(ses, () => CSP_PREVIEW)

const ehEstiloPublico = (endereco: string): boolean => {
  const url = lerUrl(endereco)
  return ESTILOS_PUBLICOS[url?.origin ?? '']?.test(url!.pathname) ?? false
}

/**
 * For a partition of kind "preview" whose site is looked at as its visitors see it: style sheets and letters come from the
 * few public places that so many sites take them from. To all else the partition stays closed.
 */
export function deixarEstilosPublicos(ses: Session): void {
  void ses.setProxy(soEstaMaquina(...Object.keys(ESTILOS_PUBLICOS)))
  installCsp(ses, () => CSP_REVISAO)
  ses.webRequest.onBeforeRequest(({ url, method, resourceType }, callback) => {
    const deFora = /^(?:http|ws)s?:/.test(url) && !isLoopbackUrl(url)
    const serve = method === 'GET' && ['stylesheet', 'font'].includes(resourceType) && ehEstiloPublico(url)
    callback({ cancel: deFora && !serve })
  })
}
