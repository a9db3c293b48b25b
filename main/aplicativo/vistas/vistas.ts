// Other people's pages, and the person's own site: whatever Mivo shows, measures or photographs without having made it.
// All of them come through here, whether nobody sees them (`abrirOculta`) or they lie over the window (`sobrepor`). Each
// gets a partition that no other page has, stays on the addresses that it was opened for, and may ask for nothing. When
// it goes, what it has stored goes too, unless its partition is one that lasts.
import { randomUUID } from 'node:crypto'
import { type Session, session, type WebContents, type WebPreferences } from 'electron'
import type { SenderKind } from '../../../shared/contrato'
import { registerSender } from '../../base/security/ipc'
import { VAZIA } from '../../base/security/windows/enderecos'
import {
  deixarEstilosPublicos,
  HARDENED_WEB_PREFERENCES,
  installPreviewCsp,
  lockDownSession,
  type NavigationPolicy,
  setNavigationPolicy,
} from '../../base/security/windows/windows'

/** How long a page may take to answer a script. */
const RESPOSTA_MS = 15_000
/** How long a page that is to go may take for that. A slow one would hold up the next one for as long anyway. */
const ADEUS_MS = 5_000
/** A script world of our own, which the scripts of the page can't reach. */
const MUNDO = 1045

export interface Regras {
  /** What its partition is called. With "persist:" before the name, what the page stores lasts. */
  particao: string
  /** Where the page may go, besides the empty one. It is asked each time, so what it answers may change. */
  permitida: NavigationPolicy
  /**
   * Only the person's own site is a preview: it reaches nothing but this machine. Where they see it, they hear of what is
   * blocked.
   */
  kind?: Exclude<SenderKind, 'app'>
  /** Whether a preview gets the styles and letters that many sites take from a few public places. */
  comEstilosPublicos?: boolean
  /** Path of a script that runs before each page. */
  preload?: string
}

/** Partitions whose page has gone. The desktop never gives one up, so the next page of that name takes it, emptied. */
const livres: Record<string, Session[]> = {}

function novaParticao(nome: string, kind: SenderKind, comEstilosPublicos: boolean): Session {
  const nova = session.fromPartition(dura(nome) ? nome : `${nome}-${randomUUID()}`)
  lockDownSession(nova, kind)
  if (comEstilosPublicos) deixarEstilosPublicos(nova)
  else if (kind === 'preview') installPreviewCsp(nova)
  return nova
}

const dura = (nome: string) => nome.startsWith('persist:')

/** `criar` makes the window or the view that the page is in, with these preferences and maybe more. */
export function abrirVista<Dona extends { webContents: WebContents }>(
  {
    particao: nome,
    permitida,
    kind = 'ferramenta',
    comEstilosPublicos = false,
    preload,
    oculta = false,
  }: Regras & { oculta?: boolean },
  criar: (webPreferences: WebPreferences) => Dona,
) {
  const particao = livres[nome]?.pop() ?? novaParticao(nome, kind, comEstilosPublicos)
  const dona = criar({
    ...HARDENED_WEB_PREFERENCES,
    session: particao,
    // A site loads itself again while the person writes to the agent, and would take their keys.
    focusOnNavigation: false,
    ...(preload && { preload }),
  })
  const wc = dona.webContents
  const podeIr: NavigationPolicy = (url, mainFrame) => url === VAZIA || permitida(url, mainFrame)
  setNavigationPolicy(wc, podeIr, { relata: kind === 'preview' && !oculta, oculta })
  // Calls between pages would go past the proxy that keeps a site on this machine.
  if (kind === 'preview') wc.setWebRTCIPHandlingPolicy('disable_non_proxied_udp')

  let ultimaCarga = 0

  const devolver = () => void (livres[nome] ??= []).push(particao)
  wc.once('destroyed', () => (dura(nome) ? devolver() : particao.clearData().then(devolver, () => {})))

  return {
    dona,

    /** Opens an address. Electron would let us open any, but what binds the page binds us too. */
    async carregar(url: string): Promise<void> {
      if (!podeIr(url, true)) throw new Error('esta página não pode ir a esse endereço')
      const carga = ++ultimaCarga
      await soltar(wc)
      if (carga !== ultimaCarga) throw new Error('outra página foi pedida no lugar desta')
      registerSender(wc, kind, new URL(url).origin)
      await wc.loadURL(url)
    },

    /** The value of a script; nothing if it fails or the page doesn't answer. */
    async perguntar(code: string) {
      try {
        return await noPrazo(wc.executeJavaScriptInIsolatedWorld(MUNDO, [{ code }]), RESPOSTA_MS)
      } catch {
        return undefined
      }
    },
  }
}

/**
 * To be awaited before something else is loaded. The next page is in the same process, and one in an endless loop would keep
 * it away until Mivo is closed: only such a page loses its process.
 */
export async function soltar(wc: WebContents): Promise<void> {
  // A page that is still loading is kept from answering.
  if (wc.isLoading()) wc.stop()
  if (!temPagina(wc) || wc.isCrashed()) return
  const responde = wc.executeJavaScriptInIsolatedWorld(MUNDO, [{ code: 'true' }]).catch(() => true)
  if (!(await noPrazo(responde, ADEUS_MS)) && !wc.isDestroyed()) wc.forcefullyCrashRenderer()
}

const temPagina = (wc: WebContents) => !['', VAZIA].includes(wc.getURL())

/**
 * Takes Mivo's and Electron's names out of what the page says of its browser: many sites turn away whatever isn't plainly a
 * browser.
 */
export function passarPorNavegador(wc: WebContents): void {
  const nome = wc.getUserAgent()
  const soNavegador = nome.replace(/ (mivo|electron)\/\S+/gi, '')
  if (soNavegador === nome) return
  wc.setUserAgent(soNavegador)
  // What a page runs in the background goes by the name that its partition has.
  wc.session.setUserAgent(soNavegador)
}

/** What `trabalho` gives; nothing if that takes too long, as a page may hang for ever. */
export function noPrazo<T>(trabalho: Promise<T>, prazo: number): Promise<T | undefined> {
  return new Promise((pronto, falhou) => {
    const fim = setTimeout(() => pronto(undefined), prazo)
    trabalho.then(pronto, falhou).finally(() => clearTimeout(fim))
  })
}
