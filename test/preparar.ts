// Before the first test: the application built from the sources as they are, and a Chromium to run it on.

// @ts-expect-error: the commands of package.json are plain JavaScript
import { prepare, run } from '../scripts/prepare.mjs'
import { findChromium } from '../shell/chromium'
import { missingRequirement } from '../shell/requirements'

export default async function preparar(): Promise<void> {
  await prepare()
  if (findChromium()) return
  if (process.getuid?.() === 0 && (await run('apt-get', ['--version'], { stdio: 'ignore' })) === 0) {
    console.error('mivo: instalando o Chromium para os testes')
    await run('apt-get', ['update', '-qq'])
    await run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'])
  }
  if (!findChromium()) throw new Error(missingRequirement())
}
