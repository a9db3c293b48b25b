// Sites from before UTF-8 are in a code that their pages name, or that browsers guess.
import { isUtf8 } from 'node:buffer'

/** Where a file was cut off, its last letter may be incomplete. */
function semUltimaLetra(pedaco: Uint8Array): Uint8Array {
  const inicio = pedaco.findLastIndex(byte => (byte & 0xc0) !== 0x80)
  return (pedaco[inicio] ?? 0) < 0x80 ? pedaco : pedaco.subarray(0, inicio)
}

export const emUtf8 = (bytes: Uint8Array, cortado = false): boolean =>
  isUtf8(cortado ? semUltimaLetra(bytes) : bytes)

/** The text of a page, or of its beginning, as browsers read it. */
export const textoDaPagina = (bytes: Uint8Array): string =>
  new TextDecoder(emUtf8(bytes, true) ? 'utf-8' : 'windows-1252').decode(bytes, { stream: true })
