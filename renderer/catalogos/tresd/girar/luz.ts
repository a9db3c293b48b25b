import {
  DataTexture,
  DataUtils,
  EquirectangularReflectionMapping,
  HalfFloatType,
  LinearFilter,
  Vector3,
} from 'three'

const LARGURA = 256
const ALTURA = 128

const CHAO = 0.25
const TETO = 0.65

/** Round lamps: where each stands seen from the model, how wide it is in radians, and how bright. */
const LAMPADAS = (
  [
    [[-0.7, 0.8, 0.6], 0.4, 6],
    [[1, 0.25, 0.5], 0.4, 2.5],
    [[0.4, 0.5, -1], 0.4, 6],
  ] as const
).map(([onde, largura, brilho]) => ({ onde: new Vector3(...onde).normalize(), largura, brilho }))

const suave = (x: number) => {
  const t = Math.min(Math.max(x, 0), 1)
  return t * t * (3 - 2 * t)
}

/** A photographer's studio, as the surface of a model sees it: the same light on every side of what turns. */
export function estudio(): DataTexture {
  const pontos = new Uint16Array(LARGURA * ALTURA * 4)
  const direcao = new Vector3()
  for (let linha = 0; linha < ALTURA; linha++)
    for (let coluna = 0; coluna < LARGURA; coluna++) {
      const altura = ((linha + 0.5) / ALTURA - 0.5) * Math.PI
      const volta = ((coluna + 0.5) / LARGURA - 0.5) * 2 * Math.PI
      direcao.set(Math.cos(volta) * Math.cos(altura), Math.sin(altura), Math.sin(volta) * Math.cos(altura))
      let luz = CHAO + (TETO - CHAO) * suave(direcao.y / 2 + 0.5)
      for (const { onde, largura, brilho } of LAMPADAS)
        luz += brilho * suave((largura - direcao.angleTo(onde)) * 8)
      const meio = DataUtils.toHalfFloat(luz)
      pontos.set([meio, meio, meio, DataUtils.toHalfFloat(1)], (linha * LARGURA + coluna) * 4)
    }
  const textura = new DataTexture(pontos, LARGURA, ALTURA, undefined, HalfFloatType)
  textura.mapping = EquirectangularReflectionMapping
  textura.magFilter = textura.minFilter = LinearFilter
  textura.needsUpdate = true
  return textura
}
