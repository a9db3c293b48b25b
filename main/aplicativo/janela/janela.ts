// The main window: where it was left, hardened, registered with the gate before its page can ask anything.
import { join } from 'node:path'
import { app, BrowserWindow, nativeTheme, type Rectangle, screen } from 'electron'
import { enviar } from '../../base/eventos'
import { RAIZ } from '../../base/processos/raiz'
import { registerSender } from '../../base/security/ipc'
import { isLoopbackUrl, isSameOrigin } from '../../base/security/windows/enderecos'
import { origemDeDev } from '../../base/security/windows/politicas'
import { HARDENED_WEB_PREFERENCES, setNavigationPolicy } from '../../base/security/windows/windows'
import { atual } from '../ajustes/ajustes'
import { aplicarPreferencias } from '../ajustes/aplicar'
import { ensaio } from '../ensaio'
import { JANELA_INICIAL, JANELA_MIN, type LayoutStore } from './layout'
import { BG_WELL } from './tema'

/**
 * How much larger than its screen a window may be. Its edges count as part of it; on Windows they are invisible, and lie
 * outside of a screen that the window fills.
 */
const BORDAS = 32

/** How long a page that has loaded may take to its first paint. */
const PINTURA_MS = 200

let aberta: BrowserWindow | null = null

export const mainWindow = (): BrowserWindow | null => aberta

/** The script that runs before the pages of a window or a view. */
export const caminhoDaPonte = (nome: string) => join(RAIZ, 'out', 'bridge', `${nome}.cjs`)

const caminhoDaMarca = () =>
  join(app.isPackaged ? process.resourcesPath : join(RAIZ, 'resources'), 'brand', 'mivo-icon.png')

/** Is enough of the window on some screen to find it and drag it? */
export function cabeEmAlgumaTela(
  x: number,
  y: number,
  largura: number,
  altura: number,
  telas: readonly Rectangle[] = screen.getAllDisplays().map(tela => tela.workArea),
): boolean {
  const comum = (a: number, ladoA: number, b: number, ladoB: number) =>
    Math.min(a + ladoA, b + ladoB) - Math.max(a, b)
  return telas.some(
    tela => comum(x, largura, tela.x, tela.width) > 200 && comum(y, altura, tela.y, tela.height) > 100,
  )
}

/** `npm start -- --controles` shows the page's basic controls in place of the application. */
const pagina = !app.isPackaged && process.argv.includes('--controles') ? 'controles.html' : 'index.html'

const temaAtual = () => (nativeTheme.shouldUseDarkColors ? 'dark' : 'light')

/** Keeps the window in step with the system: its page, and its own background for when the page doesn't cover it. */
export function acompanharTema(): void {
  nativeTheme.on('updated', () => {
    aberta?.setBackgroundColor(BG_WELL[temaAtual()])
    enviar(aberta, 'THEME_CHANGED', temaAtual())
  })
}

/** Opens the main window; without a layout store, as if for the first time. */
export function createWindow(layout?: LayoutStore): BrowserWindow {
  const { largura, altura, x, y, maximizada } = layout?.janela ?? JANELA_INICIAL
  const lugar = x !== null && y !== null && cabeEmAlgumaTela(x, y, largura, altura) ? { x, y } : null
  // Windows opens a window as large as it is told, on a notebook's screen with the chat box below the edge. Such a window is
  // maximised.
  const tela = screen.getPrimaryDisplay().workArea
  const podeMedir = !lugar || screen.getAllDisplays().length === 1 // The window may lie across two.
  const grande = podeMedir && (largura > tela.width + BORDAS || altura > tela.height + BORDAS)
  const janela = new BrowserWindow({
    ...lugar,
    width: largura,
    height: altura,
    minWidth: JANELA_MIN.largura,
    minHeight: JANELA_MIN.altura,
    show: false,
    backgroundColor: BG_WELL[temaAtual()],
    icon: caminhoDaMarca(),
    webPreferences: { ...HARDENED_WEB_PREFERENCES, preload: caminhoDaPonte('app') },
  })
  aberta = janela
  janela.on('closed', () => (aberta = null))

  let mostrada = false
  const mostrar = () => {
    if (mostrada || janela.isDestroyed()) return
    mostrada = true
    // Maximising shows a hidden window, so it has to wait for the first paint too.
    if (maximizada || grande) janela.maximize()
    janela.show()
    aplicarPreferencias(atual(), janela)
    if (layout) lembrarLugar(janela, layout)
  }
  janela.once('ready-to-show', mostrar)
  // Under Wayland a hidden window may never paint, and a page that can't load never does.
  carregar(janela).then(() => setTimeout(mostrar, PINTURA_MS), mostrar)
  return janela
}

function carregar(janela: BrowserWindow): Promise<void> {
  const deDev = ensaio.pagina
  const origem = deDev && origemDeDev(deDev)
  setNavigationPolicy(janela.webContents, (url, mainFrame) =>
    mainFrame ? !!origem && isSameOrigin(url, origem) : isLoopbackUrl(url),
  )
  registerSender(janela.webContents, 'app', origem || 'file://')
  return deDev
    ? janela.loadURL(new URL(pagina, deDev).href)
    : janela.loadFile(join(RAIZ, 'out', 'renderer', pagina))
}

function lembrarLugar(janela: BrowserWindow, layout: LayoutStore): void {
  const lembrar = () => {
    if (janela.isDestroyed() || janela.isMinimized()) return
    const { width, height, x, y } = janela.getNormalBounds()
    void layout.setJanela({ largura: width, altura: height, x, y, maximizada: janela.isMaximized() })
  }
  for (const evento of ['move', 'resize', 'maximize', 'unmaximize', 'close'])
    janela.on(evento as 'move', lembrar)
}
