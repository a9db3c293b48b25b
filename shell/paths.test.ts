/*
 * Points the home folder at a test folder and checks `getPath` on Linux, first without the
 * desktop's list of folders and then with one.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../test/apoio/pasta'
import { getPath } from './paths'

test.runIf(process.platform === 'linux')("the person's folders are where the desktop says", async () => {
  const home = await pastaDoTeste()
  vi.stubEnv('HOME', home)
  vi.stubEnv('XDG_CONFIG_HOME', '')
  onTestFinished(() => void vi.unstubAllEnvs())
  expect(getPath('documents')).toBe(join(home, 'Documents'))

  await mkdir(join(home, '.config'))
  // The line behind `#` must not count, an absolute path stays as it is, and `pictures`, which has
  // no line, falls back to its usual name under the home folder.
  const lines = [
    '# XDG_DOCUMENTS_DIR="$HOME/velho"',
    'XDG_DESKTOP_DIR="$HOME/Área de Trabalho"',
    'XDG_DOCUMENTS_DIR="/dados/Documentos"',
    'XDG_DOWNLOAD_DIR="$HOME/"',
  ]
  await writeFile(join(home, '.config/user-dirs.dirs'), lines.join('\n'))
  expect(['desktop', 'documents', 'downloads', 'pictures'].map(getPath)).toEqual([
    join(home, 'Área de Trabalho'),
    '/dados/Documentos',
    join(home, '/'),
    join(home, 'Pictures'),
  ])
})
