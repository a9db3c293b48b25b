// Photographs a page in a window that nobody sees, as a visitor would see it who has waited for it.
import { setTimeout as pausa, setImmediate as proximaVolta } from 'node:timers/promises'
import { vagas } from '../../base/processos/vagas'
import type { Aparencia } from './aparencia'
import type { Oculta } from './oculta'
import SCRIPT_ARRUMAR from './pagina/arrumar.ts?script'
import { quantoMudou, temOQueVer } from './pixels'
import { noPrazo } from './vistas'

/** How long after its load a page is first photographed: before that, titles still fade in and banners are still to come. */
export const PISO_MS = 5_000
/** What still moves so long after the load moves for ever, and is photographed as it is. */
const TETO_MS = 7_000
/** A page that is still empty or without styles so long after the load is given up. */
const DESISTE_MS = 11_000
const PASSO_MS = 400
const CAPTURA_MS = 3_000
const MUDANCA_MAXIMA = 0.02

/** The bitmap of one of Electron's pictures, which is at hand at once. To make a PNG file of it would hold up the window. */
export interface Bitmap {
  pixels: Uint8Array
  largura: number
  altura: number
}

type Aberta = Pick<Oculta, 'janela' | 'perguntar'>

/**
 * Bitmaps are made one at a time, since pages that were opened together are ready together. Before and after each one, the
 * person's window has its turn.
 */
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
