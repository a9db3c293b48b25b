// Pictures become WebP: a photograph as a site needs it, upright, in a few widths and without what the camera noted, such as
// where it was taken, or a logo that only has to be small. It happens in a process of its own: on Linux, Electron and the
// image library bring a GLib each, and where both are loaded the wrong one answers. Also, a picture that crashes the library
// takes nothing else along.
import { availableParallelism, totalmem } from 'node:os'
import type { NodeRuntime } from '../../aplicativo/maquina/node'
import type { Bitmap } from '../../aplicativo/vistas/foto'
import { minimalBase } from '../../base/processos/env'
import { runSafe } from '../../base/processos/processos'
import { programa } from '../../base/processos/raiz'
import { vagas } from '../../base/processos/vagas'

export interface Versao {
  largura: number
  /** In base64. */
  dados: string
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

/** Built from `conversor.ts`. */
const CONVERSOR = programa('conversor.js')
const MAX_SAIDA = 256 * 1024 * 1024

/** A photograph of 12 megapixels takes 220 MB for a moment. */
const MEMORIA_DE_UMA = 250 * 1024 * 1024

/**
 * How many pictures are made at a time: a screen of a catalog asks for dozens, a client's folder has hundreds. Each keeps
 * about two cores busy. The pictures' share of the memory is a quarter.
 */
export const AO_MESMO_TEMPO = Math.max(
  2,
  Math.min(Math.ceil(availableParallelism() / 2), Math.floor(totalmem() / 4 / MEMORIA_DE_UMA)),
)
const naVez = vagas(AO_MESMO_TEMPO)

/** Null for what isn't a picture, or only a part of one. */
async function converter<T>(
  { nodePath }: NodeRuntime,
  figura: Uint8Array,
  modo: 'fotos' | 'caber' | 'cobrir' | 'jpeg',
  medidas: readonly number[],
): Promise<T | null> {
  const { code, stdout, stderr } = await naVez(() =>
    runSafe({
      command: nodePath,
      args: [CONVERSOR, modo, ...medidas.map(String)],
      cwd: import.meta.dirname,
      env: minimalBase(),
      entrada: figura,
      maxOutputBytes: MAX_SAIDA,
    }),
  )
  // 1 stands for an exception, as for a missing library. Whatever else ends the program is the picture's doing.
  if (code === 1) throw new Error(stderr)
  return code === 0 ? JSON.parse(stdout) : null
}

export const paraWebp = (node: NodeRuntime, foto: Uint8Array) =>
  converter<FotoEmWebp>(node, foto, 'fotos', LARGURAS)

export interface Caixa {
  largura: number
  altura: number
  qualidade: number
}

/** In base64, small enough for the box. */
export const reduzir = (node: NodeRuntime, figura: Uint8Array, { largura, altura, qualidade }: Caixa) =>
  converter<string>(node, figura, 'caber', [largura, altura, qualidade])

/** In base64, as large as the box; what doesn't fit is cut off. */
export const recortar = (node: NodeRuntime, figura: Uint8Array, { largura, altura, qualidade }: Caixa) =>
  converter<string>(node, figura, 'cobrir', [largura, altura, qualidade])

/** As `reduzir`, from bare pixels. */
export const reduzirBitmap = (node: NodeRuntime, bitmap: Bitmap, { largura, altura, qualidade }: Caixa) =>
  converter<string>(node, bitmap.pixels, 'caber', [
    ...[largura, altura, qualidade],
    ...[bitmap.largura, bitmap.altura],
  ])

/** A JPEG file in base64, as large as it was. */
export const paraJpeg = (node: NodeRuntime, { pixels, largura, altura }: Bitmap, qualidade: number) =>
  converter<string>(node, pixels, 'jpeg', [qualidade, largura, altura])
