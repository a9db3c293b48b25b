/**
 * Messages between a preload and the main process travel as text. This keeps what a structured clone keeps and
 * JSON loses: undefined, dates, maps, sets, bytes, errors and the odd numbers. Both sides run this same function.
 */
export function codec() {
  const TAG = '$tipo'
  type Tagged = { [TAG]: string; valor?: unknown }

  const toBase64 = (bytes: Uint8Array) => {
    let binary = ''
    // In pieces, because each byte becomes an argument.
    for (let at = 0; at < bytes.length; at += 0x8000)
      binary += String.fromCharCode(...bytes.subarray(at, at + 0x8000))
    return btoa(binary)
  }
  const fromBase64 = (text: string) => Uint8Array.from(atob(text), char => char.charCodeAt(0))
  const tag = (type: string, valor?: unknown): Tagged => ({ [TAG]: type, valor })

  const mapValues = (record: object, change: (value: unknown) => unknown) =>
    Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value)]))

  const pack = (value: unknown): unknown => {
    switch (typeof value) {
      case 'string':
      case 'boolean':
        return value
      case 'number':
        return Number.isFinite(value) && !Object.is(value, -0) ? value : tag('number', String(value))
      case 'undefined':
        return tag('undefined')
      case 'bigint':
        return tag('bigint', String(value))
      case 'object':
        break
      default:
        throw new Error('An object could not be cloned.')
    }
    if (value === null) return null
    if (Array.isArray(value)) return value.map(pack)
    if (value instanceof Date) return tag('Date', value.getTime())
    if (value instanceof Map) return tag('Map', [...value].map(pack))
    if (value instanceof Set) return tag('Set', [...value].map(pack))
    if (value instanceof Error) return tag('Error', [value.name, value.message, value.stack])
    if (value instanceof ArrayBuffer) return tag('ArrayBuffer', toBase64(new Uint8Array(value)))
    if (ArrayBuffer.isView(value))
      return tag('Uint8Array', toBase64(new Uint8Array(value.buffer, value.byteOffset, value.byteLength)))
    const record = mapValues(value, pack)
    return TAG in value ? tag('object', record) : record
  }

  const unpack = (value: unknown): unknown => {
    if (typeof value !== 'object' || value === null) return value
    if (Array.isArray(value)) return value.map(unpack)
    if (!(TAG in value)) return mapValues(value, unpack)
    const { [TAG]: type, valor } = value as Tagged
    switch (type) {
      case 'number':
        return Number(valor)
      case 'bigint':
        return BigInt(valor as string)
      case 'Date':
        return new Date(valor as number)
      case 'Map':
        return new Map(unpack(valor) as [unknown, unknown][])
      case 'Set':
        return new Set(unpack(valor) as unknown[])
      case 'Error': {
        const [name, message, stack] = valor as [string, string, string]
        return Object.assign(new Error(message), { name, stack })
      }
      case 'ArrayBuffer':
        return fromBase64(valor as string).buffer
      case 'Uint8Array':
        return fromBase64(valor as string)
      case 'object':
        return mapValues(valor as object, unpack)
      default:
        return undefined
    }
  }

  return {
    encode: (value: unknown) => JSON.stringify(pack(value)),
    decode: (text: string) => unpack(JSON.parse(text)),
  }
}
