// Reads the PNG files that Chromium writes of pages: eight bits a channel, with or without transparency, not interlaced.
import { inflateSync } from 'node:zlib'

/** Before the first chunk lies the signature. Each has a length, a name, its data and a checksum. */
const FIRST_CHUNK = 8
const AROUND_DATA = 12

/** The file's compressed lines, which may lie in many chunks. */
function packedLines(png: Buffer): Buffer {
  const parts: Buffer[] = []
  for (let at = FIRST_CHUNK; at < png.length; ) {
    const length = png.readUInt32BE(at)
    if (png.toString('latin1', at + 4, at + 8) === 'IDAT') parts.push(png.subarray(at + 8, at + 8 + length))
    at += length + AROUND_DATA
  }
  return Buffer.concat(parts)
}

/** Of the bytes to the left, above and between both, the one nearest to what a flat surface would have here. */
function paeth(left: number, up: number, corner: number): number {
  const byLeft = Math.abs(up - corner)
  const byUp = Math.abs(left - corner)
  const byCorner = Math.abs(left + up - 2 * corner)
  if (byLeft <= byUp && byLeft <= byCorner) return left
  return byUp <= byCorner ? up : corner
}

/** Each line is stored as what differs from its neighbours, in one of these ways. */
const FILTERS: readonly ((line: Uint8Array, above: Uint8Array, step: number) => void)[] = [
  () => {},
  (line, _above, step) => {
    for (let i = step; i < line.length; i++) line[i]! += line[i - step]!
  },
  (line, above) => {
    for (let i = 0; i < line.length; i++) line[i]! += above[i]!
  },
  (line, above, step) => {
    for (let i = 0; i < line.length; i++) line[i]! += ((line[i - step] ?? 0) + above[i]!) >> 1
  },
  (line, above, step) => {
    for (let i = 0; i < line.length; i++)
      line[i]! += paeth(line[i - step] ?? 0, above[i]!, above[i - step] ?? 0)
  },
]

/** Where a PNG file says how its pixels are stored. */
const COLOR_TYPE_AT = 25
const CHANNELS: Readonly<Record<number, number>> = { 2: 3, 6: 4 }

/** Four bytes a pixel: blue, green, red and how opaque it is. */
export function bitmapOf(png: Buffer, width: number, height: number): Buffer {
  const step = CHANNELS[png[COLOR_TYPE_AT]!]
  if (!step) throw new Error('The desktop layer reads the pixels of its own pictures only')
  const stride = 1 + width * step
  // Has zlib give all lines in one piece, where it would put many together. It takes no size below 64.
  const lines = inflateSync(packedLines(png), { chunkSize: Math.max(stride * height, 64) })
  const pixels = new Uint32Array(width * height)
  let above: Uint8Array = new Uint8Array(stride - 1)
  for (let y = 0, to = 0; y < height; y++) {
    const line = lines.subarray(y * stride + 1, (y + 1) * stride)
    FILTERS[lines[y * stride]!]!(line, above, step)
    for (let i = 0; i < line.length; i += step) {
      const opacity = step === 4 ? line[i + 3]! : 255
      pixels[to++] = (opacity << 24) | (line[i]! << 16) | (line[i + 1]! << 8) | line[i + 2]!
    }
    above = line
  }
  return Buffer.from(pixels.buffer)
}
