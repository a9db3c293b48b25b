// Looks at a running site as its visitors will, in a window that nobody sees: first as large as on a computer, then as on
// a phone.
import { randomUUID } from 'node:crypto'
import { setTimeout as pausa } from 'node:timers/promises'
import { BrowserWindow, type Session, session, type WebContents } from 'electron'
import { forgetSender, registerSender } from '../security/ipc'
import { lerUrl, VAZIA } from '../security/windows/enderecos'
import { HARDENED_WEB_PREFERENCES, lockDownSession, setNavigationPolicy } from '../security/windows/windows'
import { esperarPorta } from '../servidor/portas'
import { type AchadoDaRevisao, auditar } from './auditorias'
import { type MedidasDaPagina, normalizar, SCRIPT_ESTILOS, SCRIPT_QUALIDADE } from './medidas'

const LARGURA = 1280
const ALTURA = 900
const LARGURA_MOVEL = 375
const ALTURA_MOVEL = 812
/** How long the site may take to open, and a measurement to answer. */
const TIMEOUT_MS = 15_000
/** Letters and pictures arrive after the page, and movement comes to rest. */
const ASSENTAR_MS = 1_200
const REARRUMAR_MS = 700
/** A script world of our own, which the scripts of the page can't reach. */
const MUNDO = 1045

type ResultadoDaRevisao =
  | { ok: true; achados: AchadoDaRevisao[]; medidas: MedidasDaPagina }
  | { ok: false; achados: []; motivo: string }

const desistir = (motivo: string): ResultadoDaRevisao => ({ ok: false, achados: [], motivo })

/** The address, if a server of this machine is there that nobody else could pass for. */
function enderecoLocal(endereco: string): string | undefined {
  const url = lerUrl(endereco)
  const daqui = url?.protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(url.hostname)
  return daqui ? url.href : undefined
}

/** Partitions whose review is over. The desktop never gives one up, so the next review takes it, emptied. */
const livres: Session[] = []

function novaParticao(): Session {
  const particao = session.fromPartition(`mivo-revisao-${randomUUID()}`)
  lockDownSession(particao, 'ferramenta')
  return particao
}

/** Never fails. `cancelada` ends it at once; what it answers then means nothing. */
export async function revisar(endereco: string, cancelada: AbortSignal): Promise<ResultadoDaRevisao> {
  const url = enderecoLocal(endereco)
  if (!url) return desistir('endereço não é do servidor local')

  const particao = livres.pop() ?? novaParticao()
  const janela = new BrowserWindow({
    show: false,
    skipTaskbar: true,
    width: LARGURA,
    height: ALTURA,
    webPreferences: {
      ...HARDENED_WEB_PREFERENCES,
      session: particao,
      offscreen: true,
      focusOnNavigation: false,
      // Nobody is there to answer.
      disableDialogs: true,
    },
  })
  const { webContents } = janela
  const permitida = (destino: string) => destino === VAZIA || enderecoLocal(destino) !== undefined
  setNavigationPolicy(webContents, permitida, { relata: false, oculta: true })
  registerSender(webContents, 'ferramenta', new URL(url).origin)
  webContents.setAudioMuted(true)
  const fechar = () => {
    if (janela.isDestroyed()) return
    forgetSender(webContents)
    janela.destroy()
  }
  cancelada.addEventListener('abort', fechar)
  try {
    return await medirSite(janela, url)
  } catch {
    return desistir('não consegui abrir o site')
  } finally {
    cancelada.removeEventListener('abort', fechar)
    fechar()
    particao.clearData().then(
      () => livres.push(particao),
      () => {},
    )
  }
}

async function medirSite(janela: BrowserWindow, url: string): Promise<ResultadoDaRevisao> {
  const { webContents } = janela
  let status = 0
  webContents.on('did-navigate', (_evento, _url, codigo) => {
    status = codigo
  })
  if (!(await noPrazo(abrir(webContents, url)))) return desistir('o site demorou para abrir')
  if (!status) return desistir('não consegui abrir o site')
  await noPrazo(assentar(webContents))
  // What a server says of a page that it doesn't have is none of the site's pages.
  if (status >= 400) return desistir('não consegui abrir o site')

  // To mend a layout that no visitor sees would spoil the site.
  if ((await perguntar(webContents, SCRIPT_ESTILOS)) === false)
    return desistir('um estilo que o site busca na internet não abriu')

  const naMesa = await medirEm(janela, LARGURA, ALTURA)
  if (!naMesa) return desistir('o script de medição não devolveu nada')
  const naMao = await medirEm(janela, LARGURA_MOVEL, ALTURA_MOVEL)
  // What a server that was stopped meanwhile could no longer send isn't missing from the site.
  if (!(await esperarPorta(Number(new URL(url).port || 80), REARRUMAR_MS, () => !janela.isDestroyed())))
    return desistir('não consegui abrir o site')
  // Where the phone gave nothing, it has nothing to complain of.
  const semQueixa = { larguraJanela: LARGURA_MOVEL, scrollWidth: LARGURA_MOVEL, vazamentos: [], alvos: [] }
  const medidas = normalizar({ ...naMesa, movel: { ...semQueixa, ...naMao } })
  return medidas
    ? { ok: true, achados: auditar(medidas), medidas }
    : desistir('as medidas vieram incompletas')
}

/** What `trabalho` gives; nothing if that takes too long, as a page may hang for ever. */
function noPrazo<T>(trabalho: Promise<T>): Promise<T | undefined> {
  return new Promise((pronto, falhou) => {
    const prazo = setTimeout(() => pronto(undefined), TIMEOUT_MS)
    trabalho.then(pronto, falhou).finally(() => clearTimeout(prazo))
  })
}

/** A load that fails may have brought a page all the same: one that sends people on at once, say to their language. */
async function abrir(pagina: WebContents, url: string): Promise<true> {
  await pagina.loadURL(url).catch(() => {})
  return true
}

/** A development server may load the page anew soon after it has come. */
async function assentar(pagina: WebContents): Promise<void> {
  do await pausa(ASSENTAR_MS)
  while (!pagina.isDestroyed() && pagina.isLoading())
}

/** What the page gives at one size of its window; nothing when it can't be measured. */
async function medirEm(janela: BrowserWindow, width: number, height: number): Promise<object | undefined> {
  janela.setBounds({ width, height })
  await pausa(REARRUMAR_MS)
  return perguntar(janela.webContents, SCRIPT_QUALIDADE)
}

const perguntar = (pagina: WebContents, code: string) =>
  noPrazo(pagina.executeJavaScriptInIsolatedWorld(MUNDO, [{ code }])).catch(() => undefined)
