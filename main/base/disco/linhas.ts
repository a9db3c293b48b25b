// Files that only grow: one JSON value a line, each new one at the end. Whoever uses one puts its steps in order with
// `naFila`.
import { mkdir, open } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setImmediate as darVez } from 'node:timers/promises'
import { insistir, lerInteiro } from './disco'

/** Bytes read before everything else in the process gets a turn: some thousand lines, a few milliseconds. */
const DE_CADA_VEZ = 512 * 1024
const FIM_DA_LINHA = 10

export const emLinhas = (valores: readonly object[]): string =>
  valores.map(valor => `${JSON.stringify(valor)}\n`).join('')

export async function acrescentarLinhas(arquivo: string, valores: readonly object[]): Promise<void> {
  await mkdir(dirname(arquivo), { recursive: true })
  const aberto = await insistir(() => open(arquivo, 'a+', 0o600))
  try {
    const { size } = await aberto.stat()
    // A crash or a full disk can have cut the last line off: a new one must not go on in it.
    const cortada =
      size > 0 && (await aberto.read(Buffer.alloc(1), 0, 1, size - 1)).buffer.toString() !== '\n'
    await aberto.appendFile((cortada ? '\n' : '') + emLinhas(valores))
  } finally {
    await aberto.close()
  }
}

/** The values of a file in their order, without the lines that make no sense. A file that can't be read has none. */
export async function* lerLinhas(arquivo: string): AsyncGenerator<unknown> {
  const bytes = await lerInteiro(arquivo).catch(() => null)
  const decodificador = new TextDecoder()
  for (let de = 0; bytes && de < bytes.length; ) {
    const fim = bytes.indexOf(FIM_DA_LINHA, de + DE_CADA_VEZ)
    const ate = fim < 0 ? bytes.length : fim
    for (const linha of decodificador.decode(bytes.subarray(de, ate)).split('\n')) {
      try {
        yield JSON.parse(linha)
      } catch {}
    }
    de = ate + 1
    await darVez()
  }
}
