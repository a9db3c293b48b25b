/*
 * Runs the theme controller against a plain object in place of Electron's `nativeTheme`, with the
 * preference in a prefs.json. `abrir` loads a new controller, so calling it again tells what
 * reached the disk.
 */
import fs from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { ThemeController } from './tema'

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
})
afterEach(() => void vi.restoreAllMocks())

/** A desktop whose own look is light. */
const desktop = () => ({
  themeSource: 'system' as 'system' | 'light' | 'dark',
  // Under 'system' this answers false, so that preference resolves to light.
  get shouldUseDarkColors() {
    return this.themeSource === 'dark'
  },
})

async function abrir() {
  const tema = new ThemeController(join(pasta, 'prefs.json'), desktop())
  await tema.load()
  return tema
}

test.each([
  ['no file', null, 'dark', 'dark'],
  ['a known preference', '{"theme":"system"}', 'system', 'light'],
  ['an unknown preference', '{"theme":"blue"}', 'dark', 'dark'],
  ['no JSON', 'theme=light', 'dark', 'dark'],
  ['no object', 'null', 'dark', 'dark'],
])('with %s, the theme is applied from the start', async (_, conteudo, preference, resolved) => {
  // Without content no file is written, and loading has to cope with its absence.
  if (conteudo) await fs.writeFile(join(pasta, 'prefs.json'), conteudo)
  const tema = await abrir()
  expect([tema.preference, tema.resolved]).toEqual([preference, resolved])
})

test('a change holds at once, also when it could not be stored', async () => {
  const tema = await abrir()
  expect(await tema.set('light')).toBe('light')
  expect(await fs.readFile(join(pasta, 'prefs.json'), 'utf8')).toBe('{"theme":"light"}')

  // The rejection comes after the theme was applied, so memory and desktop already say dark.
  vi.spyOn(fs, 'rename').mockRejectedValueOnce(new Error('disco cheio'))
  await expect(tema.set('dark')).rejects.toThrow('disco cheio')
  expect([tema.preference, tema.resolved]).toEqual(['dark', 'dark'])
  // The file still holds the 'light' of the first change.
  expect((await abrir()).preference).toBe('light')
})
