/*
 * Runs neutralizarAjustes on real folders and checks both its answer, the names it took away, and
 * what is left on disk. pastaCom builds a folder whose .claude holds the named files, each with an
 * empty JSON object.
 */
import { mkdir, readdir, rm, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/pasta'
import { neutralizarAjustes } from './ajustes-do-site'

async function pastaCom(...nomes: string[]): Promise<string> {
  const pasta = await pastaDoTeste()
  await mkdir(join(pasta, '.claude'))
  for (const nome of nomes) await writeFile(join(pasta, '.claude', nome), '{}')
  return pasta
}

test("the agent's settings leave a site, and nothing else does", async () => {
  const copia = await pastaCom('settings.json', 'settings.local.json', 'notas.md')
  expect(await neutralizarAjustes(copia)).toEqual(['settings.json', 'settings.local.json'])
  expect(await readdir(join(copia, '.claude'))).toEqual(['notas.md'])
  expect(await neutralizarAjustes(copia)).toEqual([])
})

test('a link in their place goes without what it leads to', async () => {
  const maquina = join(await pastaCom('settings.json'), '.claude')
  const copia = await pastaCom()
  // pastaCom has already made a real .claude here, and symlink fails on a path that exists. The
  // 'junction' type counts on Windows only, where it needs no special rights.
  await rm(join(copia, '.claude'), { recursive: true })
  await symlink(maquina, join(copia, '.claude'), 'junction')
  expect(await neutralizarAjustes(copia)).toEqual(['.claude'])
  expect([await readdir(copia), await readdir(maquina)]).toEqual([[], ['settings.json']])
})
