// What the programs of a site write, as text for the person: whole letters, no colours, and the one line that matters
// when something fails.
import { isUtf8 } from 'node:buffer'
import { stripVTControlCharacters } from 'node:util'

/** Programs that don't write UTF-8 nearly always write this. */
const OCIDENTAL = new TextDecoder('windows-1252')

/** How many bytes at the end begin a letter whose rest is still to come. */
function letraCortada(bytes: Buffer): number {
  for (let n = 1; n <= Math.min(3, bytes.length); n++) {
    const byte = bytes[bytes.length - n] as number
    if (byte < 0x80) return 0
    if (byte < 0xc0) continue
    const tamanho = byte < 0xe0 ? 2 : byte < 0xf0 ? 3 : 4
    return n < tamanho ? n : 0
  }
  return 0
}

/** A colour code whose rest is still to come. */
const CODIGO_CORTADO = /\u001b(\[[\d;?]{0,20})?$/

/** Takes a program's output piece by piece; letters and colour codes may be cut anywhere between two of them. */
export function leitor(receber: (texto: string) => void): (pedaco: Buffer) => void {
  let bytes = Buffer.alloc(0)
  let sobra = ''
  return pedaco => {
    const todos = Buffer.concat([bytes, pedaco])
    const fim = todos.length - letraCortada(todos)
    const inteiros = todos.subarray(0, fim)
    bytes = todos.subarray(fim)
    const texto = sobra + (isUtf8(inteiros) ? inteiros.toString() : OCIDENTAL.decode(inteiros))
    sobra = CODIGO_CORTADO.exec(texto)?.[0] ?? ''
    const limpo = stripVTControlCharacters(texto.slice(0, texto.length - sobra.length))
    if (limpo) receber(limpo)
  }
}

export const cortar = (texto: string, maximo: number): string =>
  texto.slice(0, maximo).replace(/[\ud800-\udbff]$/, '')

const DE_ERRO = /error[\]:]+ \S|not found|not recognized|não é reconhecid/i

/** The line that best tells why a program ended; empty when none does. */
export function motivoDoFim(saida: string): string {
  const linhas = saida.split(/[\r\n]+/).filter(linha => !linha.startsWith('npm '))
  return cortar(linhas.findLast(linha => DE_ERRO.test(linha))?.trim() ?? '', 200)
}
