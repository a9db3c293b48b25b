// The packages of a site, which npm installs before the first preview. An install that was cut off leaves a folder that
// looks like a whole one, so a mark lies in it until npm has finished.
import { mkdir, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { existe } from '../disco/caminhos'

const MARCA = '.mivo-inacabada'

/** Answers whether the packages are there. `npm` installs them and tells whether it finished well. */
export async function garantirPacotes(realRoot: string, npm: () => Promise<boolean>): Promise<boolean> {
  if (!(await existe(join(realRoot, 'package.json')))) return true
  const modulos = join(realRoot, 'node_modules')
  const restos = await readdir(modulos).catch(() => null)
  if (restos && !restos.includes(MARCA)) return true

  // The mark stays where it is: removing the rest may be cut off as well.
  for (const resto of restos ?? [])
    if (resto !== MARCA) await rm(join(modulos, resto), { recursive: true, force: true })
  await mkdir(join(modulos, MARCA), { recursive: true })
  const instalou = await npm()
  if (instalou) await rm(join(modulos, MARCA), { recursive: true, force: true })
  return instalou
}
