// Files that only grow: one JSON value a line, each new one at the end. Whoever uses one puts its steps in order with
// `naFila`.
import { mkdir, open } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setImmediate as darVez } from 'node:timers/promises'
import { estaEm } from './caminhos'
import { insistir, lerInteiro } from './disco'
import { tentarMaisTarde } from './maisTarde'
import { contarSeCheio } from './recados'

/** Bytes read before everything else in the process gets a turn: some thousand lines, a few milliseconds. */
const DE_CADA_VEZ = 512 * 1024
const FIM_DA_LINHA = 10

export const emLinhas = (valores: readonly object[]): string =>
  valores.map(valor => `${JSON.stringify(valor)}\n`).join('')

/** What the disk has refused, by file: it goes in front of the next lines. */
const recusadas = new Map<string, string>()

/**
 * Never fails: lines that the disk refuses are written later, with the next ones or by themselves. `naVez` puts that in order
 * with whatever else is done to the file.
 */
export async function acrescentarLinhas(
  arquivo: string,
  valores: readonly object[],
  naVez: (passo: () => Promise<void>) => Promise<void>,
): Promise<void> {
  const linhas = (recusadas.get(arquivo) ?? '') + emLinhas(valores)
  if (!linhas) return
  try {
    await acrescentar(arquivo, linhas)
    recusadas.delete(arquivo)
  } catch (erro) {
    contarSeCheio(erro)
    recusadas.set(arquivo, linhas)
    tentarMaisTarde(arquivo, () => naVez(() => acrescentarLinhas(arquivo, [], naVez)))
  }
}

async function acrescentar(arquivo: string, linhas: string): Promise<void> {
  await mkdir(dirname(arquivo), { recursive: true })
  const aberto = await insistir(() => open(arquivo, 'a+', 0o600))
  try {
    const { size } = await aberto.stat()
    // A crash can have cut the last line off: a new one must not go on in it.
    const cortada =
      size > 0 && (await aberto.read(Buffer.alloc(1), 0, 1, size - 1)).buffer.toString() !== '\n'
    await aberto.appendFile((cortada ? '\n' : '') + linhas).catch(async erro => {
      // Part of them may have found room, and all of them come again.
      await aberto.truncate(size)
      throw erro
    })
  } finally {
    await aberto.close()
  }
}

/** Forgets what the disk has refused of the files in a folder, or of one file. */
export function esquecerLinhas(lugar: string): void {
  for (const arquivo of recusadas.keys()) if (estaEm(arquivo, lugar)) recusadas.delete(arquivo)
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
  for (const linha of recusadas.get(arquivo)?.split('\n') ?? []) if (linha) yield JSON.parse(linha)
}
