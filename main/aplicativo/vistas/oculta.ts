// A page in a window that nobody sees, to be measured or photographed at an exact size.
import { setTimeout as pausa } from 'node:timers/promises'
import { BrowserWindow, type Size } from 'electron'
import { abrirVista, noPrazo, type Regras } from './vistas'

export type Oculta = ReturnType<typeof abrirOculta>

const MAIOR_LADO = 10_000

interface Paciencia {
  /** How long the page may take to load. */
  prazo: number
  /** How long it gets after that, for letters and pictures to arrive and for movement to come to rest. */
  repouso: number
}

/** Whoever opens it also closes it. */
export function abrirOculta({ width, height, ...regras }: Regras & Size) {
  const {
    dona: janela,
    carregar,
    perguntar,
  } = abrirVista(
    { ...regras, oculta: true },
    preferencias =>
      new BrowserWindow({
        show: false,
        skipTaskbar: true,
        width,
        height,
        // A phone's page is higher than many a notebook's screen. macOS lets such a window be only if it's told so, and Windows
        // only if the window has a limit of its own.
        enableLargerThanScreen: true,
        maxWidth: MAIOR_LADO,
        maxHeight: MAIOR_LADO,
        webPreferences: {
          ...preferencias,
          // Without it the frame of the window would take its part of the size.
          offscreen: true,
          // What moves or waits goes on as if somebody looked.
          backgroundThrottling: false,
          // Nobody is there to answer.
          disableDialogs: true,
        },
      }),
  )
  // As it is made, Electron would still cut it to the size of the screen.
  janela.setBounds({ width, height })
  const { webContents } = janela
  webContents.setAudioMuted(true)
  let status = 0
  let falha = ''
  webContents.on('did-navigate', (_evento, _url, codigo) => {
    status = codigo
  })
  webContents.on('did-fail-load', (_evento, _codigo, nome, _url, principal) => {
    if (principal) falha = nome
  })

  /** A load that fails may have brought a page all the same: one that sends people on at once, say to their language. */
  async function abrir(url: string): Promise<true> {
    await carregar(url).catch(() => {})
    return true
  }

  /** A development server may load the page anew soon after it has come. */
  async function assentar(repouso: number): Promise<true> {
    do await pausa(repouso)
    while (!janela.isDestroyed() && webContents.isLoading())
    return true
  }

  /**
   * Whether the page has ended loading in time. Electron keeps all questions to a page back until it has, and one whose tracker
   * never answers never would: it is stopped, and stays as its visitors see it.
   */
  async function carregou(carga: Promise<true>, prazo: number): Promise<boolean> {
    if (await noPrazo(carga, prazo)) return true
    if (!janela.isDestroyed()) webContents.stop()
    return false
  }

  return {
    janela,
    perguntar,

    /** The HTTP status of the page that is there in the end: 0 if none came, and nothing if that took too long. */
    async ir(url: string, { prazo, repouso }: Paciencia): Promise<number | undefined> {
      status = 0
      falha = ''
      if (!(await carregou(abrir(url), prazo))) return undefined
      if (status) await carregou(assentar(repouso), prazo)
      return status
    },

    /** As `ir` tells it, of the page that is there by now: some send people on a little later. */
    status: () => status,

    /** Whether there is anything to read: a page that never ends loading may long have been there for its visitors. */
    temTexto: async () => status > 0 && Boolean(await perguntar('document.body?.innerText.trim()')),

    /** Chromium's name for what went wrong with the last load; empty if nothing did. */
    falha: () => falha,

    fechar(): void {
      if (!janela.isDestroyed()) janela.destroy()
    },
  }
}
