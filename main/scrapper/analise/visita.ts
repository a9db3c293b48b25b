// Opens a business's site as its visitors would, and brings back what can be said of it. Its owner will hear of that, so a
// failure that may be this machine's, or a guard that only stops programs, says nothing.
import { setTimeout as pausa } from 'node:timers/promises'
import type { Size } from 'electron'
import { type Bitmap, retratar } from '../../aplicativo/vistas/foto'
import { abrirOculta, type Oculta } from '../../aplicativo/vistas/oculta'
import { temOQueVer } from '../../aplicativo/vistas/pixels'
import { noPrazo, passarPorNavegador } from '../../aplicativo/vistas/vistas'
import { podeVisitar } from '../../base/rede/publico'
import { siteProprio } from '../leads/siteOuPerfil'
import SCRIPT_ENTRAR from '../pagina/entrarNoSite.ts?script'
import SCRIPT_MEDIR from '../pagina/medirSite.ts?script'
import { cabeNoCelular, lento } from './achados'
import { type AberturaDoSite, type MedidasDoSite, TEXTO_MINIMO } from './medidas'
import { outrosEnderecos, porQueNaoAbriu } from './porQueNaoAbriu'

export interface Visita {
  /** Null where the page couldn't be photographed. */
  desktop: Bitmap | null
  celular: Bitmap | null
  medidas: Partial<MedidasDoSite> | null
  abertura: AberturaDoSite
}

const DE_MESA = { width: 1200, height: 640 }
const DE_MAO = { width: 390, height: 844 }
const PACIENCIA = { prazo: 15_000, repouso: 1_800 }
const LARGURA_SEM_VIEWPORT = 980
const REPINTAR_MS = 1_200
/** Scroll bars would take some of its width from the page, which they don't on phones. */
const SEM_BARRAS = "document.documentElement.style.scrollbarWidth = 'none'"
/** Some pages bring their first words late, or keep people waiting while they look at them. */
const ESPERA_MS = 5_000
const PASSO_MS = 500
/** How long the look at a page may take: one that hangs would use up the time of each step. */
const TETO_MS = 90_000
/** A site that is being restarted is mostly back after so long. */
export const SOLUCO_MS = 20_000

function abrir(tamanho: Size): Oculta {
  const pagina = abrirOculta({ ...tamanho, particao: 'mivo-hero', permitida: podeVisitar })
  const { webContents } = pagina.janela
  passarPorNavegador(webContents)
  webContents.on('dom-ready', () => void pagina.perguntar(SEM_BARRAS))
  return pagina
}

/** The picture of a page as soon as there is something to see, or else after `ESPERA_MS`. */
async function fotografar(pagina: Oculta): Promise<Bitmap | null> {
  for (const ate = Date.now() + ESPERA_MS; ; ) {
    const foto = await retratar(pagina)
    if ((foto && temOQueVer(foto.pixels)) || Date.now() > ate) return foto
    await pausa(PASSO_MS)
  }
}

/** As phones show a page that says nothing of them: laid out for a computer, and small. */
async function fotografarPequena(pagina: Oculta): Promise<Bitmap | null> {
  const { webContents } = pagina.janela
  webContents.setZoomFactor(DE_MAO.width / LARGURA_SEM_VIEWPORT)
  await pausa(REPINTAR_MS)
  const foto = await fotografar(pagina)
  // Otherwise the next visit to this site would have the same zoom.
  webContents.setZoomFactor(1)
  return foto
}

/** The first screen on a computer. */
export async function olhar(endereco: string): Promise<Bitmap | null> {
  const pagina = abrir(DE_MESA)
  try {
    await pagina.ir(endereco, PACIENCIA)
    const status = pagina.status()
    return status && status < 400 ? await fotografar(pagina) : null
  } finally {
    pagina.fechar()
  }
}

type Medidas = Partial<MedidasDoSite>

const parecePouco = ({ estacionado, textoVisivel = 0 }: Medidas) =>
  estacionado === 'barreira' || textoVisivel < 2 * TEXTO_MINIMO

/** Whether more may show once a visitor has come in and looked around. */
const podeTerMais = (medidas: Medidas) =>
  parecePouco(medidas) || [medidas.telClicavel, medidas.whatsapp].includes(false) || !medidas.formularios

/** Null when nothing can be said of the page. */
async function medir(pagina: Oculta): Promise<Medidas | null> {
  const perguntar = async (): Promise<Medidas | null> => (await pagina.perguntar(SCRIPT_MEDIR)) ?? null
  const medidas = await perguntar()
  if (!medidas || !podeTerMais(medidas)) return medidas
  const entrou = await pagina.perguntar(SCRIPT_ENTRAR)
  await pausa(ESPERA_MS)
  const depois = await perguntar()
  // Behind a door that stays shut there may be anything.
  if (entrou && (!depois || parecePouco(depois))) return null
  return depois ?? medidas
}

/**
 * Measures and photographs the page as phones show it. Servers may have another page for phones, so one that
 * doesn't fit is loaded once more as a phone would. So is a slow one: it may have been slow by chance.
 */
async function verNoCelular(pagina: Oculta, endereco: string): Promise<Pick<Visita, 'celular' | 'medidas'>> {
  const medidas = await medir(pagina)
  if (!medidas || (cabeNoCelular(medidas) && !lento(medidas)))
    return { celular: await fotografar(pagina), medidas }
  const { webContents } = pagina.janela
  const comoCelular = webContents
    .getUserAgent()
    .replace(/\(.*?\)/, '(Linux; Android 10; K)')
    .replace(' Safari/', ' Mobile Safari/')
  webContents.setUserAgent(comoCelular)
  if ((await carregar(pagina, endereco)) !== 'abriu') return { celular: null, medidas }
  const outras = (await medir(pagina)) ?? medidas
  const [antes = 0, depois = 0] = [medidas.msAteVer, outras.msAteVer]
  // Weight is that of the first load: the second one has much in the cache.
  const deNovo = { ...outras, imagens: medidas.imagens, msAteVer: lento(medidas) ? depois : antes }
  const fotografarAssim = deNovo.temViewport === false ? fotografarPequena : fotografar
  return { celular: await fotografarAssim(pagina), medidas: deNovo }
}

/** "recusou" is a server that keeps programs out, or asks who is there. */
type Chegada = 'abriu' | 'recusou' | 'erro' | 'falhou' | 'demorou'

/** What a server answers when its site is at fault, whoever asks. */
const temDefeito = (status: number) => [404, 410].includes(status) || status >= 500

async function carregar(pagina: Oculta, endereco: string): Promise<Chegada> {
  const carregou = await pagina.ir(endereco, PACIENCIA)
  if (carregou === undefined && !(await pagina.temTexto())) return 'demorou'
  const status = pagina.status()
  if (temDefeito(status)) return 'erro'
  if (status < 400) return status ? 'abriu' : 'falhou'
  // Some guards let a browser pass once they have looked at it.
  await pausa(ESPERA_MS)
  return pagina.status() < 400 ? 'abriu' : 'recusou'
}

/** Opens the site wherever its visitors find it. Answers the address, and how that went; null when it's too early to say. */
async function chegar(pagina: Oculta, endereco: string, deNovo: boolean): Promise<[string, Chegada] | null> {
  const serve = (chegada: Chegada) => ['abriu', 'recusou'].includes(chegada)
  const primeira = await carregar(pagina, endereco)
  if (serve(primeira) || deNovo) return [endereco, primeira]
  const semNome = /NAME_NOT_RESOLVED/.test(pagina.falha())
  for (const outro of await outrosEnderecos(endereco)) {
    const chegada = await carregar(pagina, outro)
    if (serve(chegada)) return [outro, chegada]
  }
  return semNome ? [endereco, await carregar(pagina, endereco)] : null
}

const SEM_PAGINA = { desktop: null, celular: null, medidas: null }

async function examinar(pagina: Oculta, endereco: string): Promise<Visita> {
  // The computer's picture gets a window of its own: some pages arrange themselves only once, for the window
  // that they find.
  const [desktop, { celular, medidas }] = await Promise.all([olhar(endereco), verNoCelular(pagina, endereco)])
  const url = pagina.janela.webContents.getURL()
  const abertura = { abriu: true, status: 200, url, soHttp: false, demorou: false }
  // A guard stands before the site, or the address leads to a profile on somebody else's: nothing there is held against anybody.
  const deOutros = medidas?.estacionado === 'barreira' || !siteProprio(url)
  return deOutros ? { ...SEM_PAGINA, abertura } : { desktop, celular, medidas, abertura }
}

/**
 * Null when nothing can be said of the site. One that doesn't open "caiu", and has to be visited `deNovo` after `SOLUCO_MS`: to
 * tell its owner so, it has to be more than a moment's failure.
 */
export async function visitar(endereco: string, deNovo = false): Promise<Visita | 'caiu' | null> {
  const pagina = abrir(DE_MAO)
  try {
    const chegou = await chegar(pagina, endereco, deNovo)
    if (!chegou) return 'caiu'
    const [url, chegada] = chegou
    if (chegada === 'abriu') return (await noPrazo(examinar(pagina, url), TETO_MS)) ?? null
    if (chegada === 'recusou' || chegada === 'erro') {
      // What a server says of its failure isn't the business's page.
      const status = chegada === 'erro' ? pagina.status() : 200
      return { ...SEM_PAGINA, abertura: { abriu: true, status, url, soHttp: false, demorou: false } }
    }
    const abertura = await porQueNaoAbriu(url, chegada === 'demorou', pagina.falha())
    return abertura && { ...SEM_PAGINA, abertura }
  } finally {
    pagina.fechar()
  }
}
