// Photographs the first screen of a template's demo, in a window that nobody sees.
import { setTimeout as pausa } from 'node:timers/promises'
import { type Bitmap, esperarParar, PISO_MS } from '../../../aplicativo/vistas/foto'
import { abrirOculta } from '../../../aplicativo/vistas/oculta'
import { isSameOrigin, lerUrl } from '../../../base/security/windows/enderecos'
import SCRIPT_SONDA from './pagina/sondar.ts?script'
import { lerSonda, paraOndeIr } from './serveDeCapa'

const JANELA = { width: 1280, height: 800 }
const QUADROS_POR_SEGUNDO = 10
const PACIENCIA = { prazo: 15_000, repouso: 250 }
/** Frames that get their address late have it by then. */
const ESPERA_EXTRA_MS = 2_600

export interface Foto {
  bitmap: Bitmap
  titulo: string
}

function abrir() {
  let chegando = false
  const pagina = abrirOculta({
    ...JANELA,
    particao: 'mivo-capa',
    // Sites move, and say so at the door. Who is there stays there.
    permitida(url, principal) {
      const casa = pagina.janela.webContents.getURL()
      return !principal || (lerUrl(url)?.protocol === 'https:' && (chegando || isSameOrigin(url, casa)))
    },
  })

  // Enough for its movements to come to an end.
  pagina.janela.webContents.setFrameRate(QUADROS_POR_SEGUNDO)

  return {
    ...pagina,
    /** Since when the page is there; null for none. One that never ends loading may be complete all the same. */
    async ir(url: string): Promise<number | null> {
      chegando = true
      const status = await pagina.ir(url, PACIENCIA)
      chegando = false
      if (status === undefined) return Date.now() - PISO_MS
      return status >= 200 && status < 400 ? Date.now() : null
    },
  }
}

type Pagina = ReturnType<typeof abrir>

const sondar = async ({ perguntar }: Pagina) => lerSonda(await perguntar(SCRIPT_SONDA))

/** Shops show a template in a frame, below a bar of their own: then it's the frame's page that is wanted. */
async function irAoTemplate(pagina: Pagina, url: string): Promise<number | null> {
  const desde = await pagina.ir(url)
  if (desde === null) return null
  let sonda = await sondar(pagina)
  if (sonda?.moldura && !sonda.dentro) {
    await pausa(ESPERA_EXTRA_MS)
    sonda = await sondar(pagina)
  }
  const destino = sonda ? paraOndeIr(sonda) : null
  if (destino === null) return null
  return destino ? pagina.ir(destino) : desde
}

/** Null for a page that gives no picture that one would choose. */
export async function fotografar(url: string): Promise<Foto | null> {
  const pagina = abrir()
  try {
    const desde = await irAoTemplate(pagina, url)
    const bitmap = desde === null ? null : await esperarParar(pagina, desde)
    // By now it has the title that its scripts may give it.
    return bitmap && { bitmap, titulo: (await sondar(pagina))?.titulo ?? '' }
  } finally {
    pagina.fechar()
  }
}
