/*
 * Runs neutralizarAjustes on real folders and checks both the names it answers and what is left on
 * disk, because the second matters as much when a link leads out of the site.
 */
import { mkdir, readdir, rm, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../../test/apoio/pasta'
import { neutralizarAjustes } from './ajustesDoClaude'

async function pastaCom(...nomes: string[]): Promise<string> {
  const pasta = await pastaDoTeste()
  await mkdir(join(pasta, '.claude'))
  for (const nome of nomes) await writeFile(join(pasta, '.claude', nome), '{}')
  return pasta
}

test("the agent's settings leave a site, and nothing else does", async () => {
  const realRoot = await pastaCom('settings.json', 'settings.local.json', 'notas.md')
  expect(await neutralizarAjustes(realRoot)).toEqual(['settings.json', 'settings.local.json'])
  expect(await readdir(join(realRoot, '.claude'))).toEqual(['notas.md'])
  // A second run finds nothing to delete: a failed unlink is swallowed and its name left out.
  expect(await neutralizarAjustes(realRoot)).toEqual([])
})

test('a link in their place goes without what it leads to', async () => {
  const maquina = join(await pastaCom('settings.json'), '.claude')
  const realRoot = await pastaCom()
  // The empty folder made by pastaCom has to go first, or the link could not take its name.
  await rm(join(realRoot, '.claude'), { recursive: true })
  await symlink(maquina, join(realRoot, '.claude'), 'junction')
  expect(await neutralizarAjustes(realRoot)).toEqual(['.claude'])
  // The site has lost the link, while the folder it led to keeps its settings.
  expect([await readdir(realRoot), await readdir(maquina)]).toEqual([[], ['settings.json']])
})
