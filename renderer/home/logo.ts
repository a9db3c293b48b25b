/** The largest door on a dense screen, with room to spare. */
const LADO = 256

/** Whose size says little, and which would lose something when drawn anew. */
const INTACTOS = ['image/svg+xml', 'image/gif']

/** A data URL. Photographs shrink to what a door can show, since the list of sites carries every logo. */
export async function lerLogo(arquivo: Blob): Promise<string | undefined> {
  const imagem = INTACTOS.includes(arquivo.type) ? null : await createImageBitmap(arquivo).catch(() => null)
  const escala = imagem ? LADO / Math.min(imagem.width, imagem.height) : 1
  if (!imagem || escala >= 1) return emTexto(arquivo)
  const tela = new OffscreenCanvas(imagem.width * escala, imagem.height * escala)
  const pincel = tela.getContext('2d')!
  pincel.imageSmoothingQuality = 'high'
  pincel.drawImage(imagem, 0, 0, tela.width, tela.height)
  return emTexto(await tela.convertToBlob({ type: 'image/webp', quality: 0.9 }))
}

function emTexto(arquivo: Blob): Promise<string | undefined> {
  return new Promise(lido => {
    const leitor = new FileReader()
    leitor.onloadend = () => lido(typeof leitor.result === 'string' ? leitor.result : undefined)
    leitor.readAsDataURL(arquivo)
  })
}
