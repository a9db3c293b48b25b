import { daParaVer, lerDataUrl } from '../../base/envio/leitura'

/** In pixels: the largest door on a dense screen, with room to spare. */
const LADO = 256

/** A heavier logo, in bytes, is made smaller: the list of sites carries every logo each time it is read. */
const LEVE = 64 * 1024

/** Types that lose something when drawn anew, and whose size in pixels says little. */
const INTACTOS = ['image/svg+xml', 'image/gif']

/** Reads a logo as a data URL; undefined for what can't be shown. A large or heavy one shrinks to what a door can show. */
export async function lerLogo(arquivo: Blob): Promise<string | undefined> {
  if (!(await daParaVer(arquivo))) return undefined
  const original = await emTexto(arquivo)
  const leve = arquivo.size <= LEVE
  if (!original || (leve && INTACTOS.includes(arquivo.type))) return original
  const imagem = new Image()
  imagem.src = original
  await imagem.decode()
  const { naturalWidth: largura, naturalHeight: altura } = imagem
  const lado = Math.min(largura, altura)
  if (!lado || (leve && lado <= LADO)) return original
  const tela = new OffscreenCanvas((largura * LADO) / lado, (altura * LADO) / lado)
  const pincel = tela.getContext('2d')!
  pincel.imageSmoothingQuality = 'high'
  pincel.drawImage(imagem, 0, 0, tela.width, tela.height)
  const menor = await tela.convertToBlob({ type: 'image/webp', quality: 0.9 })
  return menor.size < arquivo.size ? emTexto(menor) : original
}

const emTexto = (arquivo: Blob) => lerDataUrl(arquivo).catch(() => undefined)
