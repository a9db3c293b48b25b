// Before the first test: the application built from the sources as they are, a Chromium to run it on, a server for what
// is published, and a home folder that belongs to nobody, so that no test ever sees this machine's accounts.
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
// @ts-expect-error: the commands of package.json are plain JavaScript
import { prepare, run } from '../../scripts/prepare.mjs'
import { findChromium } from '../../shell/chromium'
import { install, missingRequirement, provideChromium } from '../../shell/requirements'
import { PACOTES_DO_FTP, SEM_FTP, temFtp } from '../dubles/ftp'

export default async function preparar(): Promise<() => Promise<void>> {
  await prepare()
  await provideChromium()
  if (!findChromium()) throw new Error(missingRequirement())
  // When the server can't be installed, the tests that need it say so.
  if (!SEM_FTP && !temFtp()) {
    await install('um servidor de FTP para os testes', PACOTES_DO_FTP)
    // Debian starts the server as a service, which would open this machine to the network. The tests start
    // their own.
    if (temFtp()) await run('systemctl', ['disable', '--quiet', 'proftpd'], { stdio: 'ignore' })
  }

  const casa = await mkdtemp(join(tmpdir(), 'mivo-casa-'))
  Object.assign(process.env, { HOME: casa, USERPROFILE: casa, CLAUDE_CONFIG_DIR: join(casa, 'claude') })
  return () => rm(casa, { recursive: true, force: true })
}
