// One photograph as a site needs it: upright, as WebP of a few widths, and without what the camera noted, such as where it
// was taken.
import type { Metadata } from 'sharp'

export interface Versao {
  largura: number
  bytes: Uint8Array
}

export interface FotoEmWebp {
  /** Of the upright original, in pixels. */
  largura: number
  altura: number
  /** From the narrowest to the widest. */
  versoes: Versao[]
  /** The same picture, tiny, as a data URL. */
  placeholder: string
}

export const LARGURAS = [400, 800, 1200, 1600]
/** No side of a WebP picture can be longer. */
const LADO_MAX = 16_383
const SEM_PERDA = { compression: 'none' } as const

/** Phones and some cameras record colours that only newer screens show. A profile tells, unless it names the usual ones. */
const temMaisCores = ({ space, icc }: Metadata) =>
  (space === 'srgb' || space === 'rgb16') &&
  icc !== undefined &&
  !/s\0?R\0?G\0?B/.test(icc.toString('latin1'))

async function converter(sharp: typeof import('sharp').default, foto: Uint8Array): Promise<FotoEmWebp> {
  // Browsers overlook small mistakes in a file as well, and some phones make them.
  const original = sharp(foto, { autoOrient: true, failOn: 'truncated' })
  const dados = await original.metadata()
  const { width: largura, height: altura } = dados.autoOrient
  const cabe = Math.min(largura, Math.floor((LADO_MAX * largura) / altura))
  const servem = LARGURAS.filter(cada => cada <= cabe)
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
  const versoes: Versao[] = []
  for (const cada of larguras) {
    const bytes = await sharp(base).resize(cada).keepIccProfile().webp({ quality: 82 }).toBuffer()
    versoes.push({ largura: cada, bytes })
  }
  const minima = await sharp(base).resize(16).webp({ quality: 40 }).toBuffer()
  return { largura, altura, versoes, placeholder: `data:image/webp;base64,${minima.toString('base64')}` }
}

/** Null for what isn't a picture, or only a part of one. */
export async function paraWebp(foto: Uint8Array): Promise<FotoEmWebp | null> {
  // Loaded late: most people never bring a photograph.
  const { default: sharp } = await import('sharp')
  // No photograph is asked for twice, and a folder of them would stay in memory.
  sharp.cache(false)
  return converter(sharp, foto).catch(() => null)
}
