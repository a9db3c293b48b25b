// Whether a business has a site, asked of its own page on the map: the cards of restaurants, bars and hotels don't tell.
import { setTimeout as pausa } from 'node:timers/promises'
import { abrirOculta } from '../../../aplicativo/vistas/oculta'
import { passarPorNavegador } from '../../../aplicativo/vistas/vistas'
import { siteProprio } from '../../leads/siteOuPerfil'
import SCRIPT_FICHA from '../../pagina/lerFicha.ts?script'
import { destino } from './cartoes'
import { type FichaDoMapa, foiBarrada } from './situacaoDaPagina'
import { noGoogle, type VistaDoMapa } from './vista'

const JANELA = { width: 1_080, height: 800 }
const PACIENCIA = { prazo: 20_000, repouso: 0 }
const ESPERA_MS = 8_000
const OLHADA_MS = 500

/** The address that the map gives for the business's site: empty if it gives none, undefined if that can't be told. */
function enderecoNa({ site, outros }: FichaDoMapa): string | undefined {
  if (site) return destino(site) ?? undefined
  const destinos = outros.map(link => destino(link) ?? '')
  // A menu may be on the business's own site.
  return destinos.some(siteProprio) ? undefined : (destinos.find(Boolean) ?? '')
}

type Leitora = Pick<VistaDoMapa, 'ir' | 'ler'>

/** Fails when the page can't be had or isn't made as it was. */
export async function enderecoNoMapa(vista: Leitora, mapsUrl: string): Promise<string | undefined> {
  await vista.ir(mapsUrl)
  let antes: string | undefined
  for (const ate = Date.now() + ESPERA_MS; Date.now() < ate; await pausa(OLHADA_MS)) {
    const ficha: FichaDoMapa | null | undefined = await vista.ler(SCRIPT_FICHA)
    const agora = ficha ? JSON.stringify(ficha) : undefined
    // The page builds itself up, and the site may come after the rest.
    if (ficha && agora === antes) return enderecoNa(ficha)
    antes = agora
  }
  throw new Error('o mapa não mostrou esta empresa')
}

/** How long Google isn't asked again once it has taken Mivo for a robot. */
const TREGUA_MS = 10 * 60_000
let barradaEm = Number.NEGATIVE_INFINITY

/** The same for a business that is stored, in a window that nobody sees. Never fails. */
export async function conferirNoMapa(mapsUrl: string): Promise<string | undefined> {
  if (performance.now() - barradaEm < TREGUA_MS) return undefined
  const pagina = abrirOculta({ ...JANELA, particao: 'mivo-scrapper', permitida: noGoogle })
  passarPorNavegador(pagina.janela.webContents)
  try {
    const ir = async (url: string) => void (await pagina.ir(url, PACIENCIA))
    return await enderecoNoMapa({ ir, ler: pagina.perguntar }, mapsUrl)
  } catch {
    if (foiBarrada(pagina.janela.webContents.getURL())) barradaEm = performance.now()
    return undefined
  } finally {
    pagina.fechar()
  }
}
