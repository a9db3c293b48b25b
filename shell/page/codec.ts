/** Turning bytes into text and back, which each side does in its own way. */
interface Base64 {
  from(text: string): Uint8Array
  to(bytes: Uint8Array): string
}

/**
 * Messages between a preload and the main process travel as text. This keeps what a structured clone keeps and
 * JSON loses: undefined, dates, maps, sets, bytes, errors and the odd numbers. Both sides run this same function.
 */
export function codec(base64: Base64) {
  const TAG = '$type'
  type Tagged = { [TAG]: string; held?: unknown }

  const tag = (type: string, held?: unknown): Tagged => ({ [TAG]: type, held })

  const mapValues = (record: object, change: (value: unknown) => unknown) =>
    Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value)]))

  /** Whether JSON keeps it as it is. Most messages are like that, and to take a large one apart takes longest of all. */
  const isJson = (value: unknown): boolean => {
    if (typeof value === 'number') return Number.isFinite(value) && !Object.is(value, -0)
    if (typeof value !== 'object') return typeof value === 'string' || typeof value === 'boolean'
    if (value === null) return true
    if (Array.isArray(value)) return value.every(isJson)
    return (
      Object.getPrototypeOf(value) === Object.prototype &&
      !(TAG in value) &&
      Object.values(value).every(isJson)
    )
  }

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
    if (value instanceof ArrayBuffer) return tag('ArrayBuffer', base64.to(new Uint8Array(value)))
    if (ArrayBuffer.isView(value))
      return tag('Uint8Array', base64.to(new Uint8Array(value.buffer, value.byteOffset, value.byteLength)))
    const record = mapValues(value, pack)
    return TAG in value ? tag('object', record) : record
  }

  const unpack = (value: unknown): unknown => {
    if (typeof value !== 'object' || value === null) return value
    if (Array.isArray(value)) return value.map(unpack)
    if (!(TAG in value)) return mapValues(value, unpack)
    const { [TAG]: type, held } = value as Tagged
    switch (type) {
      case 'number':
        return Number(held)
      case 'bigint':
        return BigInt(held as string)
      case 'Date':
        return new Date(held as number)
      case 'Map':
        return new Map(unpack(held) as [unknown, unknown][])
      case 'Set':
        return new Set(unpack(held) as unknown[])
      case 'Error': {
        const [name, message, stack] = held as [string, string, string]
        return Object.assign(new Error(message), { name, stack })
      }
      case 'ArrayBuffer':
        return new Uint8Array(base64.from(held as string)).buffer
      case 'Uint8Array':
        return base64.from(held as string)
      case 'object':
        return mapValues(held as object, unpack)
      default:
        return undefined
    }
  }

  return {
    encode: (value: unknown) => JSON.stringify(isJson(value) ? value : pack(value)),
    decode: (text: string) => {
      const value: unknown = JSON.parse(text)
      return text.includes(TAG) ? unpack(value) : value
    },
  }
}
