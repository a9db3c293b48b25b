import { CanvasTexture, SRGBColorSpace } from 'three'

const LADO = 256

/**
 * The ground behind a model: the stage's own colour with a pool of light, against which models show that are
 * as dark as the stage, or by day as pale. It is part of the picture because glass shows what lies behind it.
 */
export function fundoDe(quadro: HTMLElement): CanvasTexture<OffscreenCanvas> {
  const { backgroundColor, color } = getComputedStyle(quadro)
  const tela = new OffscreenCanvas(LADO, LADO)
  const pincel = tela.getContext('2d')!
  const meio = LADO / 2
  const luz = pincel.createRadialGradient(meio, meio, 0, meio, meio, meio)
  luz.addColorStop(0, color)
  // The same colour without opacity: `transparent` is black, and would show on the way.
  luz.addColorStop(1, `rgb(from ${color} r g b / 0)`)
  for (const tinta of [backgroundColor, luz]) {
    pincel.fillStyle = tinta
    pincel.fillRect(0, 0, LADO, LADO)
  }
  const fundo = new CanvasTexture(tela)
  fundo.colorSpace = SRGBColorSpace
  return fundo
}
