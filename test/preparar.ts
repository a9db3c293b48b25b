// Before the first test: the application built from the sources as they are, a Chromium to run it on, and a home folder
// that belongs to nobody, so that no test ever sees this machine's accounts.
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
// @ts-expect-error: the commands of package.json are plain JavaScript
import { prepare, run } from '../scripts/prepare.mjs'
import { findChromium } from '../shell/chromium'
import { missingRequirement } from '../shell/requirements'

export default async function preparar(): Promise<() => Promise<void>> {
  await prepare()
  if (!findChromium()) await instalarChromium()

  const casa = await mkdtemp(join(tmpdir(), 'mivo-casa-'))
  Object.assign(process.env, { HOME: casa, USERPROFILE: casa, CLAUDE_CONFIG_DIR: join(casa, 'claude') })
  return () => rm(casa, { recursive: true, force: true })
}

async function instalarChromium(): Promise<void> {
  if (process.getuid?.() === 0 && (await run('apt-get', ['--version'], { stdio: 'ignore' })) === 0) {
    console.error('mivo: instalando o Chromium para os testes')
    await run('apt-get', ['update', '-qq'])
    await run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'])
  }
  if (!findChromium()) throw new Error(missingRequirement())
}
