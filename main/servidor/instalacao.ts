// The packages of a site, which npm installs before the first preview. An install that was cut off leaves a folder that
// looks like a whole one, so the folder being filled is noted beside the working copy until npm has finished.
import { lstat, mkdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { Arquivo, json } from '../disco/disco'
import { essenciaisDaCopia, existe } from '../projetos/pastas'

/**
 * What the file system knows a folder by. One that somebody else put in its place has another, and isn't touched: its
 * number may be the same, since numbers are given again. The disk's own may change at every start of the machine.
 */
const digital = (pasta: string) =>
  lstat(pasta).then(
    ({ ino, birthtimeMs }) => `${ino}:${birthtimeMs}`,
    () => null,
  )

/** Answers whether the packages are there. `npm` installs them and tells whether it finished well. */
export async function garantirPacotes(copia: string, npm: () => Promise<boolean>): Promise<boolean> {
  if (!(await existe(join(copia, 'package.json')))) return true
  const essenciais = essenciaisDaCopia(copia)
  const inacabada = new Arquivo(
    join(essenciais, 'instalacao.json'),
    json(lido => (typeof lido === 'string' ? lido : null), { fim: '\n' }),
  )
  const modulos = join(copia, 'node_modules')
  const atual = await digital(modulos)
  if (atual !== null) {
    if (atual !== (await inacabada.ler())) return true
    await rm(modulos, { recursive: true, force: true })
  }

  // Made elsewhere, so that it's noted before it lies where it counts.
  const nova = join(essenciais, 'node_modules')
  await mkdir(nova, { recursive: true })
  await inacabada.gravar(await digital(nova))
  await rename(nova, modulos)
  const instalou = await npm()
  if (instalou) await inacabada.gravar(null)
  return instalou
}
