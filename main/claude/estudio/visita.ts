// Looks at a site that the person likes, in a window that nobody sees: what its first screen looks like, and how it is built.
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { type Bitmap, esperarParar, retratar } from '../../aplicativo/vistas/foto'
import { abrirOculta, type Oculta } from '../../aplicativo/vistas/oculta'
import { temOQueVer } from '../../aplicativo/vistas/pixels'
import { noPrazo } from '../../aplicativo/vistas/vistas'
import { enderecoPublico, podeVisitar } from '../../base/rede/publico'
import { descrever, normalizar } from './esqueleto'
import SCRIPT_ESQUELETO from './pagina/medir.ts?script'
import SCRIPT_PERCORRER from './pagina/percorrer.ts?script'

export interface Visita {
  /** Where the site was in the end. */
  url: string
  /** What was measured of it, in words for the agent; empty when nothing could be. */
  esqueleto: string
  print: Bitmap
}

const JANELA = { width: 1280, height: 900 }
const CARREGAR_MS = 20_000
const REPOUSO_MS = 250
/** How long the whole visit may take: a page that hangs would use up the time of each step. */
const TETO_MS = 45_000
const DEMOROU = recusa('o site demorou demais para abrir')

async function olhar(pagina: Oculta, destino: string, prazo: number): Promise<Resultado<Visita>> {
  const status = await pagina.ir(destino, { prazo, repouso: REPOUSO_MS })
  if (status === undefined && !(await pagina.temTexto())) return DEMOROU
  // An error page of the server is nothing that the person likes.
  if (status === 0 || (status && status >= 400)) return recusa('não consegui abrir este site')

  const desde = Date.now()
  const navGrudada = await pagina.perguntar(SCRIPT_PERCORRER)
  // A page that never looks ready, for instance because it has no styles, may still be what the person means.
  const print = (await esperarParar(pagina, desde)) ?? (await retratar(pagina))
  const medidas = normalizar({ ...(await pagina.perguntar(SCRIPT_ESQUELETO)), navGrudada })
  const vazia = !medidas?.escala.length && !(print && temOQueVer(print.pixels))
  if (!print || vazia) return recusa('o site abriu mas não deu para ler nada dele')
  const url = enderecoPublico(pagina.janela.webContents.getURL()) ?? destino
  return { ok: true, url, esqueleto: descrever(url, medidas), print }
}

/** `prazo` is how long the page may take to load. */
export async function visitar(endereco: string, prazo = CARREGAR_MS): Promise<Resultado<Visita>> {
  const destino = enderecoPublico(endereco)
  if (!destino) return recusa('endereço inválido — use um site público em https://')
  const pagina = abrirOculta({ ...JANELA, particao: 'mivo-referencia', permitida: podeVisitar })
  try {
    return (await noPrazo(olhar(pagina, destino, prazo), TETO_MS)) ?? DEMOROU
  } catch {
    return recusa('não consegui abrir este site')
  } finally {
    pagina.fechar()
  }
}
