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
