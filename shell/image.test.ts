/*
 * Checks nativeImage against PNG data with known contents: a tiny fixed file for size and exact
 * bytes, and generated pictures whose decoded pixels must match those that sharp gives for the
 * same input.
 */
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { nativeImage } from './image'

const DOT =
  'iVBORw0KGgoAAAANSUhEUgAAAAMAAAACCAYAAACddGYaAAAAEklEQVR4nGNgYGD4D8UQAGcAABDeAQDvJ2RgAAAAAElFTkSuQmCC'

test('keeps a PNG file as it came, and takes anything else for no picture', () => {
  const image = nativeImage.createFromBuffer(Buffer.from(DOT, 'base64'))
  expect(image.getSize()).toEqual({ width: 3, height: 2 })
  expect(image.toDataURL()).toBe(`data:image/png;base64,${DOT}`)
  for (const none of [
    nativeImage.createFromBuffer(Buffer.from('<svg/>')),
    nativeImage.createFromPath('/nada.png'),
  ])
    expect([none.isEmpty(), none.getSize()]).toEqual([true, { width: 0, height: 0 }])
})

test.each([3, 4] as const)('gives the pixels of a picture with %i channels, blue first', async channels => {
  // A slope, a flat part and noise: for each, PNG files store their lines in another way.
  const [width, height] = [64, 48]
  const pixels = Uint8Array.from({ length: width * height * channels }, (_, i) => {
    const y = Math.floor(i / (width * channels))
    return y < 16 ? i * 3 + y * 7 : y < 32 ? 90 : (i * i * 7919) >> 5
  })
  const raw = sharp(pixels, { raw: { width, height, channels } })
  const rgba = await raw.clone().ensureAlpha().raw().toBuffer()
  for (const adaptiveFiltering of [true, false]) {
    const png = await raw.clone().png({ adaptiveFiltering }).toBuffer()
    const bitmap = nativeImage.createFromBuffer(png).toBitmap()
    // Swaps the first and third byte of each pixel, so 10, 20, 30, 40 becomes 30, 20, 10, 40 and
    // can be compared with the RGBA of sharp.
    const back = bitmap.map((_, i) => bitmap[i % 4 === 0 ? i + 2 : i % 4 === 2 ? i - 2 : i]!)
    expect(Buffer.compare(Buffer.from(back), rgba)).toBe(0)
  }
})
