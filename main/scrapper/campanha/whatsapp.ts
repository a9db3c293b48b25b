// The person's own WhatsApp, as its page for browsers, over the Scrapper's screen. They connect it once with their phone, and it
// stays connected. Messages are sent through it also while nobody sees it, so it is never taken away, only put aside.
import type { BrowserWindow, Rectangle, Size } from 'electron'
import { umaPorJanela } from '../../aplicativo/vistas/porJanela'
import { aceitarTroca, PaginaTrocadaError, sobrepor } from '../../aplicativo/vistas/sobreposta'
import { passarPorNavegador } from '../../aplicativo/vistas/vistas'
import { emComum } from '../../base/processos/vagas'
import { ENDERECOS } from '../../base/rede/enderecos'
import { isSameOrigin, VAZIA } from '../../base/security/windows/enderecos'
import { GESTOS } from '../../base/security/windows/windows'
import { lerConversa, type Mensageiro } from './envio'

export type Whatsapp = ReturnType<typeof criarWhatsapp>

const CARGA_MS = 30_000
/** Whoever has typed or clicked there a moment ago hasn't finished. */
const SOSSEGO_MS = 60_000
/** The size of the page while nobody sees it. If it were narrow, it would hide half of itself. */
const A_PARTE: Size = { width: 1_100, height: 760 }

export function criarWhatsapp(janela: BrowserWindow) {
  const vista = sobrepor(janela, {
    particao: 'persist:mivo-zap',
    permitida: url => isSameOrigin(url, ENDERECOS.whatsapp),
  })
  const wc = vista.view.webContents
  passarPorNavegador(wc)
  wc.setBackgroundThrottling(false)

  let usadaEm = Number.NEGATIVE_INFINITY
  wc.on('input-event', (_event, { type }) => {
    if (type === 'mouseWheel' || GESTOS.includes(type)) usadaEm = performance.now()
  })
  let aVista = false
  /** Whether the person has opened it since the application began. */
  let aberta = false
  let temPagina = false
  const juntos = emComum<void>()
  /** Whether the account was connected when the page last told. While it loads, it tells nothing. */
  let conectado: boolean | undefined
  wc.on('render-process-gone', () => {
    temPagina = false
    // One that hung was ended to make room for the next, which is on its way.
    if (!vista.esperando()) vista.ir(VAZIA).catch(() => {})
  })

  async function abrir(url: string): Promise<void> {
    try {
      await vista.irNoPrazo(url, CARGA_MS)
      temPagina = true
    } catch (erro) {
      // An empty page in place of the browser's own error, which is in English.
      if (!(erro instanceof PaginaTrocadaError)) {
        temPagina = false
        vista.ir(VAZIA).catch(() => {})
      }
      throw erro
    }
  }
  const irParaInicio = () => abrir(`${ENDERECOS.whatsapp}/`)
  const carregar = () => juntos('início', () => irParaInicio().catch(aceitarTroca))
  async function garantir(): Promise<void> {
    if (!temPagina) await carregar()
    aberta = true
  }

  return {
    view: vista.view,

    /** Resolves when the page is there. */
    async mostrar(lugar: Rectangle): Promise<void> {
      aVista = true
      vista.colocar(lugar)
      await garantir()
    },
    esconder(): void {
      aVista = false
      vista.afastar(A_PARTE)
    },
    visivel: () => aVista,

    aberta: () => aberta,

    emUso: () => performance.now() - usadaEm < SOSSEGO_MS,

    async conectado(): Promise<boolean | undefined> {
      if (!temPagina) return undefined
      conectado = (await lerConversa(this))?.conectado ?? conectado
      return conectado
    },

    irParaConversa: (numero: string, texto: string): Promise<void> =>
      abrir(`${ENDERECOS.whatsapp}/send?${new URLSearchParams({ phone: numero, text: texto })}`),
    irParaInicio,
    sondar: vista.perguntar,

    /** Removes the account from this machine. Whoever looks at the page is asked for the QR again. */
    async desconectar(): Promise<void> {
      aberta = false
      temPagina = false
      conectado = undefined
      // A running page would write again what is deleted.
      await vista.ir(VAZIA).catch(() => {})
      await wc.session.clearData()
      if (aVista) await garantir().catch(() => {})
    },
  } satisfies Mensageiro & Record<string, unknown>
}

export const [whatsapp, ensureWhatsapp] = umaPorJanela(criarWhatsapp)
