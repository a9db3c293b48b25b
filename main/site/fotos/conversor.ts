// A program of its own: reads one picture, and tells what it becomes. "fotos" and widths make a photograph for a site,
// "caber" with a width, a height and a quality make a picture that fits into such a box, "cobrir" one that fills it. If two
// more numbers follow, the picture is bare pixels of that width and height. "jpeg" with a quality, a width and a height
// takes bare pixels, too, and leaves them as large.
import { constants, setPriority } from 'node:os'
import { buffer } from 'node:stream/consumers'
import sharp, { type Matrix3x3, type Metadata, type ResizeOptions } from 'sharp'
import type { FotoEmWebp, Versao } from './imagens'

/** No side of a WebP picture can be longer. */
const LADO_MAX = 16_383
const SEM_PERDA = { compression: 'none' } as const

/** Phones and some cameras record colours that only newer screens show. A profile tells, unless it names the usual ones. */
const temMaisCores = ({ space, icc }: Metadata) =>
  (space === 'srgb' || space === 'rgb16') &&
  icc !== undefined &&
  !/s\0?R\0?G\0?B/.test(icc.toString('latin1'))

async function converter(foto: Uint8Array, pedidas: readonly number[]): Promise<FotoEmWebp> {
  // Browsers overlook small mistakes in a file as well, and some phones make them.
  const original = sharp(foto, { autoOrient: true, failOn: 'truncated' })
  const dados = await original.metadata()
  const { width: largura, height: altura } = dados.autoOrient
  const cabe = Math.min(largura, Math.floor((LADO_MAX * largura) / altura))
  const servem = pedidas.filter(cada => cada <= cabe)
  const larguras = servem.length ? servem : [cabe]

  // The original is decoded once. Whatever follows is made from its widest version.
  const maisCores = temMaisCores(dados)
  if (maisCores) original.keepIccProfile()
  let base = await original.resize(larguras.at(-1)).tiff(SEM_PERDA).toBuffer()
  if (maisCores) {
    // With 8 bits, the library would go by way of the usual colours.
    const ampla = sharp(base).pipelineColourspace('rgb16').withIccProfile('p3')
    base = await ampla.tiff(SEM_PERDA).toBuffer()
  }
  const versao = async (cada: number): Promise<Versao> => {
    const webp = await sharp(base).resize(cada).keepIccProfile().webp({ quality: 82 }).toBuffer()
    return { largura: cada, dados: webp.toString('base64') }
  }
  const [minima, ...versoes] = await Promise.all([
    sharp(base).resize(16).webp({ quality: 40 }).toBuffer(),
    ...larguras.map(versao),
  ])
  return { largura, altura, versoes, placeholder: `data:image/webp;base64,${minima.toString('base64')}` }
}

/** Electron puts blue first. */
const AZUL_NO_FIM: Matrix3x3 = [
  [0, 0, 1],
  [0, 1, 0],
  [1, 0, 0],
]

const lerPixels = (pixels: Uint8Array, width: number, height: number) =>
  sharp(pixels, { raw: { width, height, channels: 4 } })
    .flatten({ background: '#fff' })
    .recomb(AZUL_NO_FIM)

async function reduzir(
  figura: Uint8Array,
  [largura, altura, quality, width, height]: readonly number[],
  ajuste: ResizeOptions,
): Promise<string> {
  const lida =
    width && height
      ? lerPixels(figura, width, height)
      : sharp(figura, { autoOrient: true, failOn: 'truncated' })
  const reduzida = lida.resize(largura, altura, ajuste).webp({ quality })
  return (await reduzida.toBuffer()).toString('base64')
}

const MODOS: Record<string, (figura: Uint8Array, medidas: readonly number[]) => Promise<unknown>> = {
  fotos: converter,
  /** Never larger than it was. */
  caber: (figura, medidas) => reduzir(figura, medidas, { fit: 'inside', withoutEnlargement: true }),
  /** What is too high keeps its upper end: it may be a whole page. */
  cobrir: (figura, medidas) => reduzir(figura, medidas, { fit: 'cover', position: 'top' }),
  jpeg: async (pixels, [quality, largura, altura]) =>
    (await lerPixels(pixels, largura!, altura!).jpeg({ quality }).toBuffer()).toString('base64'),
}

// A folder of photographs takes all cores for minutes, and the person works on meanwhile.
setPriority(constants.priority.PRIORITY_BELOW_NORMAL)
const [modo = '', ...medidas] = process.argv.slice(2)
const feita = await MODOS[modo]!(await buffer(process.stdin), medidas.map(Number)).catch(() => null)
process.stdout.write(JSON.stringify(feita))
