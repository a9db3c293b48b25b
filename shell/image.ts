// Pictures as the desktop layer hands them around: PNG files, decoded only for who asks for their pixels. Scaling them and
// writing other formats is work for an image library, off the main thread.
import { readFileSync } from 'node:fs'
import type * as Electron from 'electron'
import { bitmapOf } from './png'

const SIGNATURE = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')

/** Where every PNG file says its width, followed by its height. */
const SIZE_AT = 16

export class NativeImage
  implements Pick<Electron.NativeImage, 'isEmpty' | 'getSize' | 'toPNG' | 'toBitmap' | 'toDataURL'>
{
  readonly #png: Buffer

  /** Anything but a PNG file counts as an empty picture. */
  constructor(data: Buffer) {
    const isPng = data.length >= SIZE_AT + 8 && data.subarray(0, SIGNATURE.length).equals(SIGNATURE)
    this.#png = isPng ? data : Buffer.alloc(0)
  }

  isEmpty(): boolean {
    return this.#png.length === 0
  }

  getSize(): Electron.Size {
    if (this.isEmpty()) return { width: 0, height: 0 }
    return { width: this.#png.readUInt32BE(SIZE_AT), height: this.#png.readUInt32BE(SIZE_AT + 4) }
  }

  toPNG(): Buffer {
    return this.#png
  }

  toBitmap(): Buffer {
    if (this.isEmpty()) return this.#png
    const { width, height } = this.getSize()
    return bitmapOf(this.#png, width, height)
  }

  toDataURL(): string {
    return `data:image/png;base64,${this.#png.toString('base64')}`
  }
}

export const nativeImage = {
  createEmpty: () => new NativeImage(Buffer.alloc(0)),

  createFromBuffer: (data: Buffer) => new NativeImage(data),

  /** A file that can't be read gives an empty picture. */
  createFromPath(path: string): NativeImage {
    try {
      return new NativeImage(readFileSync(path))
    } catch {
      return nativeImage.createEmpty()
    }
  },
}
