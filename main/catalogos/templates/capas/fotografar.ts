// Photographs the first screen of a template's demo, in a window that nobody sees.
import { setTimeout as pausa } from 'node:timers/promises'
import { type Bitmap, esperarParar, PISO_MS } from '../../../aplicativo/vistas/foto'
import { abrirOculta } from '../../../aplicativo/vistas/oculta'
import { podeVisitar } from '../../../base/rede/publico'
import { isSameOrigin } from '../../../base/security/windows/enderecos'
import SCRIPT_SONDA from './pagina/sondar.ts?script'
import { lerSonda, paraOndeIr } from './serveDeCapa'

const JANELA = { width: 1280, height: 800 }
const QUADROS_POR_SEGUNDO = 10
const PACIENCIA = { prazo: 15_000, repouso: 250 }
/** Some frames get their address late, but within this time. */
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
    // A site that has moved may redirect to another host while it opens. Once it's open, it stays on its host. Its frames
    // show whatever is public, and what the page itself has written into them.
    permitida(url, principal) {
      const casa = pagina.janela.webContents.getURL()
      if (principal) return podeVisitar(url) && (chegando || isSameOrigin(url, casa))
      return podeVisitar(url) || !/^https?:/.test(url)
    },
  })

  // A low frame rate is enough to see when the page has come to rest.
  pagina.janela.webContents.setFrameRate(QUADROS_POR_SEGUNDO)

  return {
    ...pagina,
    /**
     * Answers since when the page is there; null when there is none. One that never ends loading may be
     * complete all the same.
     */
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

/**
 * Opens the template's page. Shops show it in a frame, below a bar of their own: then the frame's page is
 * opened instead. Answers as `ir` does.
 */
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

/** Null for a page that would make no good cover. */
export async function fotografar(url: string): Promise<Foto | null> {
  const pagina = abrir()
  try {
    const desde = await irAoTemplate(pagina, url)
    const bitmap = desde === null ? null : await esperarParar(pagina, desde)
    // Asked again, as scripts may have changed the title.
    return bitmap && { bitmap, titulo: (await sondar(pagina))?.titulo ?? '' }
  } finally {
    pagina.fechar()
  }
}
