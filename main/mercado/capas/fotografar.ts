// Photographs the first screen of a stranger's page, in a window that nobody sees.
import { setTimeout as pausa, setImmediate as proximaVolta } from 'node:timers/promises'
import type { Bitmap } from '../../midia/webp'
import { vagas } from '../../processos/vagas'
import { isSameOrigin, lerUrl } from '../../security/windows/enderecos'
import { abrirOculta, type Oculta } from '../../vistas/oculta'
import { noPrazo } from '../../vistas/vistas'
import { type Aparencia, lerSonda, paraOndeIr } from './decisoes'
import SCRIPT_ARRUMAR from './pagina/arrumar.ts?script'
import SCRIPT_SONDA from './pagina/sondar.ts?script'
import { quantoMudou, temOQueVer } from './quadros'

const JANELA = { width: 1280, height: 800 }
const QUADROS_POR_SEGUNDO = 10
const PACIENCIA = { prazo: 15_000, repouso: 250 }
/** Frames that get their address late have it by then. */
const ESPERA_EXTRA_MS = 2_600

/** From the load on. Before, titles still fade in and banners are still to come. */
const PISO_MS = 5_000
/** Whatever moves until then moves for ever. */
const TETO_MS = 7_000
/** Until then a page may still be empty, or without its letters. */
const DESISTE_MS = 11_000
const PASSO_MS = 400
const CAPTURA_MS = 3_000
const MUDANCA_MAXIMA = 0.02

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

type Aberta = Pick<Oculta, 'janela' | 'perguntar'>

const sondar = async ({ perguntar }: Pagina) => lerSonda(await perguntar(SCRIPT_SONDA))

/** Shops show a template in a frame, below a bar of their own: then it's the frame's page that is wanted. */
async function irAoModelo(pagina: Pagina, url: string): Promise<number | null> {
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

/** Pages that were opened together are ready together. Before and after each picture, the person's window has its turn. */
const umaPorVez = vagas(1)

export async function retratar({ janela }: Aberta): Promise<Bitmap | null> {
  // Electron fails while a page has painted nothing.
  const imagem = await noPrazo(janela.webContents.capturePage(), CAPTURA_MS).catch(() => undefined)
  if (!imagem || imagem.isEmpty()) return null
  const { width: largura, height: altura } = imagem.getSize()
  const pixels = await umaPorVez(async () => {
    await proximaVolta()
    const bitmap = imagem.toBitmap()
    await proximaVolta()
    return bitmap
  })
  return { pixels, largura, altura }
}

/** The first picture in which the page stands still, or else the one in which it moved least. `desde` is when it loaded. */
export async function esperarParar(pagina: Aberta, desde: number): Promise<Bitmap | null> {
  const arrumar = () => pagina.perguntar(SCRIPT_ARRUMAR) as Promise<Aparencia | undefined>
  for (let falta = PISO_MS; falta > 0; falta = desde + PISO_MS - Date.now()) {
    await arrumar()
    await pausa(Math.min(falta, 1_000))
  }

  let melhor: Bitmap | null = null
  let menorMudanca = 1
  let antes: Uint8Array | undefined
  for (let idade = PISO_MS; idade < DESISTE_MS; idade = Date.now() - desde) {
    const aparencia = await arrumar()
    const foto = await retratar(pagina)
    const mudanca = quantoMudou(antes, foto?.pixels)
    antes = foto?.pixels
    const serve = aparencia === 'pronta' || (aparencia === 'chegando' && idade > TETO_MS)
    if (foto && serve && mudanca <= menorMudanca && temOQueVer(foto.pixels)) {
      melhor = foto
      menorMudanca = mudanca
    }
    if (melhor && (menorMudanca <= MUDANCA_MAXIMA || idade > TETO_MS)) return melhor
    await pausa(PASSO_MS)
  }
  return null
}

/** Null for a page that gives no picture that one would choose. */
export async function fotografar(url: string): Promise<Foto | null> {
  const pagina = abrir()
  try {
    const desde = await irAoModelo(pagina, url)
    const bitmap = desde === null ? null : await esperarParar(pagina, desde)
    // By now it has the title that its scripts may give it.
    return bitmap && { bitmap, titulo: (await sondar(pagina))?.titulo ?? '' }
  } finally {
    pagina.fechar()
  }
}
