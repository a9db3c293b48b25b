import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'

/**
 * The folder with `package.json`, `out/` and `resources/`, in a package as in a source tree. A built script lies in it at
 * another depth than its source, so it's looked for from here upwards.
 */
export const RAIZ = (() => {
  let pasta = import.meta.dirname
  while (!existsSync(join(pasta, 'package.json')) && pasta !== dirname(pasta)) pasta = dirname(pasta)
  return pasta
})()

/** A program that `scripts/build.mjs` makes, to run beside the main process. */
export const programa = (nome: string): string => join(RAIZ, 'out', 'main', nome)
