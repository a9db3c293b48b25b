import { inflateSync } from 'node:zlib'

/** The colour of a picture of one pixel, as "#rrggbb". */
export function corDe(png: Buffer): string {
  const dados: Buffer[] = []
  for (let em = 8; em < png.length; em += png.readUInt32BE(em) + 12)
    if (png.toString('latin1', em + 4, em + 8) === 'IDAT')
      dados.push(png.subarray(em + 8, em + 8 + png.readUInt32BE(em)))
  return `#${inflateSync(Buffer.concat(dados)).toString('hex', 1, 4)}`
}
