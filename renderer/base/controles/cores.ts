/** A colour as it was typed, to be written as CSS. Null for what is none. */
export function corValida(texto: string): string | null {
  const cor = texto.trim()
  // Copied from elsewhere, the number often comes without its sign.
  const escritas = /^[\da-f]{3,8}$/i.test(cor) ? [`#${cor}`, cor] : [cor]
  return escritas.find(esta => !esta || CSS.supports('color', esta)) ?? null
}

let tela: OffscreenCanvasRenderingContext2D | null = null

/** Red, green, blue and how opaque it is, each from 0 to 255. Black for what the page itself can't tell. */
function pixelDe(cor: string): Uint8ClampedArray {
  tela ??= new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
  tela.clearRect(0, 0, 1, 1)
  tela.fillStyle = 'black'
  tela.fillStyle = cor
  tela.fillRect(0, 0, 1, 1)
  return tela.getImageData(0, 0, 1, 1).data
}

const hex = (canais: Uint8ClampedArray) =>
  Array.from(canais, canal => canal.toString(16).padStart(2, '0')).join('')

/** The only way of writing a colour that a colour picker understands. */
export const paraOSeletor = (cor: string) => `#${hex(pixelDe(cor).slice(0, 3))}`

/** A picker knows nothing of transparency: the new colour has that of the one before. */
export function comoAntes(escolhida: string, antes: string): string {
  const alfa = pixelDe(antes).slice(3)
  return alfa[0] && alfa[0] < 255 ? escolhida + hex(alfa) : escolhida
}
