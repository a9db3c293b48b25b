/*
 * Installs the helpers into a folder, checks that each file has the header the agent reads, and
 * shows that a second run restores a deleted helper but leaves one that the person changed.
 */
import { readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/pasta'
import { instalarAgentes } from './subagentes'

let copia: string
beforeEach(async () => {
  copia = await pastaDoTeste()
})

test('writes only what is missing, in the form in which the agent finds it', async () => {
  const pasta = join(copia, '.claude', 'agents')
  expect(await instalarAgentes(copia)).toBe(3)
  const arquivos = await readdir(pasta)
  for (const arquivo of arquivos) {
    // A file in another form leaves nome undefined, so the comparison below sees undefined.md and
    // fails.
    const [, nome] =
      /^---\nname: (.+)\ndescription: [^:\n]+\ntools: \w+(?:, \w+)*\n---\n\n# /.exec(
        await readFile(join(pasta, arquivo), 'utf8'),
      ) ?? []
    expect(`${nome}.md`).toBe(arquivo)
  }

  await writeFile(join(pasta, 'auditor.md'), 'meu')
  await rm(join(pasta, 'seo-build.md'))
  expect(await instalarAgentes(copia)).toBe(1)
  expect(await readdir(pasta)).toEqual(arquivos)
  expect(await readFile(join(pasta, 'auditor.md'), 'utf8')).toBe('meu')
})
