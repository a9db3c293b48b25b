// Opens a business's site once, as a visitor would, and brings back what can be said of it. Its owner will hear of that, so a
// failure that may be this machine's, or a guard that only stops programs, says nothing.
import { setTimeout as pausa } from 'node:timers/promises'
import { podeVisitar } from '../../estudio/endereco'
import { temRede } from '../../rede/conectado'
import { type Bitmap, retratar } from '../../vistas/foto'
import { abrirOculta, type Oculta } from '../../vistas/oculta'
import { temOQueVer } from '../../vistas/quadros'
import { noPrazo } from '../../vistas/vistas'
import SCRIPT_SINAIS from '../pagina/sinais.ts?script'
import { siteProprio } from '../site'
import { estoura, TEXTO_MINIMO } from './achados'
import { enderecoDoSite } from './endereco'
import type { AberturaDoSite, MedidasDoSite } from './medidas'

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
const REPINTAR_MS = 1_200
/** Some pages bring their first words late, or keep people waiting while they look at them. */
const ESPERA_MS = 5_000
const PASSO_MS = 500
/** For all of it: a page that hangs would use up the time of each step. */
const TETO_MS = 90_000

function abrir(): Oculta {
  const pagina = abrirOculta({ ...DE_MESA, particao: 'mivo-hero', permitida: podeVisitar })
  const { webContents } = pagina.janela
  const nome = webContents.getUserAgent()
  const soNavegador = nome.replace(/ (mivo|electron)\/\S+/gi, '')
  // Guards turn away what isn't plainly a browser.
  if (soNavegador !== nome) webContents.setUserAgent(soNavegador)
  return pagina
}

/** Once there is something to see, or else as it is by then. */
async function fotografar(pagina: Oculta): Promise<Bitmap | null> {
  for (const ate = Date.now() + ESPERA_MS; ; ) {
    const foto = await retratar(pagina)
    if ((foto && temOQueVer(foto.pixels)) || Date.now() > ate) return foto
    await pausa(PASSO_MS)
  }
}

/** The first screen on a computer. */
export async function olhar(endereco: string): Promise<Bitmap | null> {
  const pagina = abrir()
  try {
    return (await pagina.ir(endereco, PACIENCIA)) === 0 ? null : await fotografar(pagina)
  } finally {
    pagina.fechar()
  }
}

type Medidas = Partial<MedidasDoSite>

const parecePouco = ({ estacionado, textoVisivel = 0 }: Medidas) =>
  estacionado === 'barreira' || textoVisivel < TEXTO_MINIMO

async function medir(pagina: Oculta): Promise<Medidas | null> {
  const perguntar = (): Promise<Medidas | undefined> => pagina.perguntar(SCRIPT_SINAIS)
  const medidas = await perguntar()
  if (!medidas || !parecePouco(medidas)) return medidas ?? null
  await pausa(ESPERA_MS)
  return (await perguntar()) ?? medidas
}

/** Servers may have another page for phones, so one that is too wide for them gets a second look as one. */
async function medirNoCelular(pagina: Oculta, endereco: string) {
  pagina.janela.setBounds(DE_MAO)
  await pausa(REPINTAR_MS)
  const celular = await fotografar(pagina)
  const medidas = await medir(pagina)
  if (!medidas || !estoura(medidas)) return { celular, medidas }
  const { webContents } = pagina.janela
  const comoCelular = webContents
    .getUserAgent()
    .replace(/\(.*?\)/, '(Linux; Android 10; K)')
    .replace(' Safari/', ' Mobile Safari/')
  webContents.setUserAgent(comoCelular)
  if (!(await pagina.ir(endereco, PACIENCIA))) return { celular, medidas }
  const outraFoto = await fotografar(pagina)
  const { imagens, msAteLoad } = medidas
  // Some of what was heavy and slow the first time is here by now.
  return {
    celular: outraFoto ?? celular,
    medidas: { ...medidas, ...(await medir(pagina)), imagens, msAteLoad },
  }
}

/** Chromium's names for a site that nobody reaches, or that breaks off. Any other failure may have to do with us. */
const NAO_RESPONDE =
  /NAME_NOT_RESOLVED|CONNECTION_|ADDRESS_UNREACHABLE|TIMED_OUT|EMPTY_RESPONSE|TOO_MANY_REDIRECTS|SSL_/
const SEM_REDE = /INTERNET_DISCONNECTED|NETWORK_|PROXY/

/** Whether who types its address without encryption finds a page, and stays without. */
async function respondeSemCadeado(site: string): Promise<boolean> {
  const endereco = site.replace(/^https:/, 'http:')
  const signal = AbortSignal.timeout(PACIENCIA.prazo)
  const resposta = await fetch(endereco, { redirect: 'manual', signal }).catch(() => null)
  void resposta?.body?.cancel().catch(() => {})
  const para = resposta?.headers.get('location') ?? ''
  return !!resposta && resposta.status < 400 && !/^https:/i.test(para)
}

/** Null when nobody can tell whether the site is to blame. */
async function porQueNaoAbriu(url: string, demorou: boolean, falha: string): Promise<AberturaDoSite | null> {
  const abertura = { abriu: false, status: 0, url, soHttp: false, demorou: false }
  if (SEM_REDE.test(falha) || !(await temRede())) return null
  if (/CERT_/.test(falha) || (await respondeSemCadeado(url))) return { ...abertura, soHttp: true }
  return demorou || NAO_RESPONDE.test(falha) ? { ...abertura, demorou } : null
}

type Chegada = 'abriu' | 'falhou' | 'demorou'

async function carregar(pagina: Oculta, endereco: string): Promise<Chegada> {
  const status = await pagina.ir(endereco, PACIENCIA)
  if (status !== undefined) return status ? 'abriu' : 'falhou'
  // One that never ends loading may have long been there for its visitors.
  return (await pagina.perguntar('document.body?.innerText.trim()')) ? 'abriu' : 'demorou'
}

async function examinar(pagina: Oculta, endereco: string): Promise<Visita | null> {
  let chegada = await carregar(pagina, endereco)
  // Once may be chance.
  if (chegada === 'falhou') chegada = await carregar(pagina, endereco)
  if (chegada !== 'abriu') {
    const abertura = await porQueNaoAbriu(endereco, chegada === 'demorou', pagina.falha())
    return abertura && { desktop: null, celular: null, medidas: null, abertura }
  }
  const desktop = await fotografar(pagina)
  const { celular, medidas } = await medirNoCelular(pagina, endereco)
  const url = pagina.janela.webContents.getURL()
  const status = pagina.status()
  // A guard, or a profile on somebody else's site. What a server says of a page that it lacks isn't the business's own either.
  if (!medidas || medidas.estacionado === 'barreira' || !siteProprio(url)) return null
  const abertura = { abriu: true, status, url, soHttp: false, demorou: false }
  return { desktop, celular, medidas: status < 400 ? medidas : null, abertura }
}

/** Null when nothing can be said of the site. */
export async function visitar(site: string): Promise<Visita | null> {
  const endereco = enderecoDoSite(site)
  if (!endereco) return null
  const pagina = abrir()
  try {
    return (await noPrazo(examinar(pagina, endereco), TETO_MS)) ?? null
  } finally {
    pagina.fechar()
  }
}
