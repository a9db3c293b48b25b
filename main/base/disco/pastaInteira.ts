import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { apagarTudo, mover } from './insistir'
import { contarSeCheio } from './recados'

/** Ends the name of a folder that is still being filled, beside the one it is for. Short, as names have a limit. */
export const PARCIAL = '.mivo~'

/**
 * Has a folder filled under another name and then puts it in place, so that whoever finds it finds it whole,
 * even after the application was ended halfway. What such an end has left is deleted when the same folder is
 * filled again.
 */
export async function porInteira<T>(
  para: string,
  encher: (parcial: string) => Promise<T>,
  parcial = para + PARCIAL,
): Promise<T> {
  const limpar = () => apagarTudo(parcial)
  await limpar()
  try {
    const feito = await encher(parcial)
    // Fails when a folder with anything in it, or a file, has this name.
    await mover(parcial, para)
    return feito
  } catch (erro) {
    contarSeCheio(erro)
    await limpar().catch(() => {})
    throw erro
  }
}

const RESTO_VALE_MS = 60 * 60_000

/** Deletes folders that were never filled to the end, but for recent ones: those may be in the making. */
export async function limparParciais(lugar: string): Promise<void> {
  const restos = (await readdir(lugar).catch(() => [])).filter(nome => nome.endsWith(PARCIAL))
  for (const resto of restos) {
    const { mtimeMs } = await stat(join(lugar, resto))
    if (Date.now() - mtimeMs > RESTO_VALE_MS) await apagarTudo(join(lugar, resto))
  }
}
