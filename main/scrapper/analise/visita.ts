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
import SCRIPT_MEDIR from '../pagina/medirSite.ts?script'
import { cabeNoCelular } from './achados'
import { type AberturaDoSite, type MedidasDoSite, TEXTO_MINIMO } from './medidas'
import { porQueNaoAbriu } from './porQueNaoAbriu'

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
/** How long the whole visit may take: a page that hangs would use up the time of each step. */
const TETO_MS = 90_000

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

async function medir(pagina: Oculta): Promise<Medidas | null> {
  const perguntar = (): Promise<Medidas | undefined> => pagina.perguntar(SCRIPT_MEDIR)
  const medidas = await perguntar()
  if (!medidas || !parecePouco(medidas)) return medidas ?? null
  await pausa(ESPERA_MS)
  return (await perguntar()) ?? medidas
}

/**
 * Measures and photographs the page as phones show it. Servers may have another page for phones, so one that
 * doesn't fit is loaded once more as a phone would.
 */
async function verNoCelular(pagina: Oculta, endereco: string): Promise<Pick<Visita, 'celular' | 'medidas'>> {
  const medidas = await medir(pagina)
  if (!medidas || cabeNoCelular(medidas)) return { celular: await fotografar(pagina), medidas }
  const { webContents } = pagina.janela
  const comoCelular = webContents
    .getUserAgent()
    .replace(/\(.*?\)/, '(Linux; Android 10; K)')
    .replace(' Safari/', ' Mobile Safari/')
  webContents.setUserAgent(comoCelular)
  if ((await carregar(pagina, endereco)) !== 'abriu') return { celular: null, medidas }
  const { imagens, msAteLoad } = medidas
  // Weight and time are those of the first load: the second one has much in the cache.
  const deNovo = { ...((await medir(pagina)) ?? medidas), imagens, msAteLoad }
  const fotografarAssim = deNovo.temViewport === false ? fotografarPequena : fotografar
  return { celular: await fotografarAssim(pagina), medidas: deNovo }
}

type Chegada = 'abriu' | 'falhou' | 'demorou'

async function carregar(pagina: Oculta, endereco: string): Promise<Chegada> {
  const status = await pagina.ir(endereco, PACIENCIA)
  if (status !== undefined) return status ? 'abriu' : 'falhou'
  return (await pagina.temTexto()) ? 'abriu' : 'demorou'
}

const SEM_PAGINA = { desktop: null, celular: null, medidas: null }

async function examinar(pagina: Oculta, endereco: string): Promise<Visita | null> {
  let chegada = await carregar(pagina, endereco)
  // A single failure may be chance.
  if (chegada === 'falhou') chegada = await carregar(pagina, endereco)
  if (chegada !== 'abriu') {
    const abertura = await porQueNaoAbriu(endereco, chegada === 'demorou', pagina.falha())
    return abertura && { ...SEM_PAGINA, abertura }
  }
  // The computer's picture gets a window of its own: some pages arrange themselves only once, for the window
  // that they find.
  const [desktop, { celular, medidas }] = await Promise.all([olhar(endereco), verNoCelular(pagina, endereco)])
  const url = pagina.janela.webContents.getURL()
  // A guard stands before the site, or the address leads to a profile on somebody else's: nothing there is held against anybody.
  const deOutros = medidas?.estacionado === 'barreira' || !siteProprio(url)
  const status = deOutros ? 200 : pagina.status()
  const abertura = { abriu: true, status, url, soHttp: false, demorou: false }
  // What a server says of its failure isn't the business's page.
  return deOutros || status >= 400 ? { ...SEM_PAGINA, abertura } : { desktop, celular, medidas, abertura }
}

/** Null when nothing can be said of the site. */
export async function visitar(endereco: string): Promise<Visita | null> {
  const pagina = abrir(DE_MAO)
  try {
    return (await noPrazo(examinar(pagina, endereco), TETO_MS)) ?? null
  } finally {
    pagina.fechar()
  }
}
