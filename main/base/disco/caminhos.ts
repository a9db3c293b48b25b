// Short questions about a path, answered without an error, and the ways of writing one that hold on every system.
import { lstat, mkdir, realpath, stat } from 'node:fs/promises'
import { sep } from 'node:path'

export const existe = (caminho: string): Promise<boolean> =>
  stat(caminho).then(
    () => true,
    () => false,
  )

/** A folder itself, not a link that somebody put in its place. */
export const ehPastaMesmo = (caminho: string): Promise<boolean> =>
  lstat(caminho).then(
    achado => achado.isDirectory(),
    () => false,
  )

export const ehArquivo = (caminho: string): Promise<boolean> =>
  stat(caminho).then(
    achado => achado.isFile(),
    () => false,
  )

export const ehPasta = (caminho: string): Promise<boolean> =>
  stat(caminho).then(
    achado => achado.isDirectory(),
    () => false,
  )

/** Makes a folder and tells whether it did: of several who want the same one, a single one gets it. */
export const criarPasta = (caminho: string): Promise<boolean> =>
  mkdir(caminho).then(
    () => true,
    erro => {
      if (erro.code === 'EEXIST') return false
      throw erro
    },
  )

/** A time as a name that every system takes; sorted, the oldest comes first. */
export const carimbo = (quando: Date): string => quando.toISOString().replace(/[:.]/g, '-')

/**
 * Writes a path with "/" on every system, as paths inside a site and in stored files are, which another
 * system may read one day. Where it isn't Windows, "\" is a letter like any other.
 */
export const comBarras = (caminho: string, separador: string = sep): string =>
  caminho.replaceAll(separador, '/')

/**
 * A path with "ã" as one character, as people type it. The Finder mostly gives two, and only macOS takes both
 * for one.
 */
export const composto = (caminho: string): string =>
  process.platform === 'darwin' ? caminho.normalize('NFC') : caminho

export const realpathOuMesmo = (caminho: string): Promise<string> => realpath(caminho).catch(() => caminho)

/** Whether a path is that of a folder or of something in it. */
export const estaEm = (caminho: string, pasta: string): boolean =>
  `${caminho}${sep}`.startsWith(pasta.endsWith(sep) ? pasta : `${pasta}${sep}`)
