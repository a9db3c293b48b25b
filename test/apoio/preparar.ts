// Before the first test: the application built from the sources as they are, a Chromium to run it on, a server for what
// is published, and a home folder that belongs to nobody, so that no test ever sees this machine's accounts.
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
// @ts-expect-error: the commands of package.json are plain JavaScript
import { prepare, run } from '../../scripts/prepare.mjs'
import { findChromium } from '../../shell/chromium'
import { missingRequirement } from '../../shell/requirements'
import { PACOTES_DO_FTP, SEM_FTP, temFtp } from '../dubles/ftp'

export default async function preparar(): Promise<() => Promise<void>> {
  await prepare()
  if (!findChromium()) await instalar('o Chromium', ['chromium'])
  if (!findChromium()) throw new Error(missingRequirement())
  // When the server can't be installed, the tests that need it say so.
  if (!SEM_FTP && !temFtp()) {
    await instalar('um servidor de FTP', PACOTES_DO_FTP)
    // Debian starts the server as a service, which would open this machine to the network. The tests start
    // their own.
    if (temFtp()) await run('systemctl', ['disable', '--quiet', 'proftpd'], { stdio: 'ignore' })
  }

  const casa = await mkdtemp(join(tmpdir(), 'mivo-casa-'))
  Object.assign(process.env, { HOME: casa, USERPROFILE: casa, CLAUDE_CONFIG_DIR: join(casa, 'claude') })
  return () => rm(casa, { recursive: true, force: true })
}

/** Installs packages where that is possible: on Debian, as root. */
async function instalar(oQue: string, pacotes: readonly string[]): Promise<void> {
  if (process.getuid?.() !== 0 || (await run('apt-get', ['--version'], { stdio: 'ignore' })) !== 0) return
  console.error(`mivo: instalando ${oQue} para os testes`)
  // Debian's packages start no services at this run level.
  const env = { ...process.env, RUNLEVEL: '1', DEBIAN_FRONTEND: 'noninteractive' }
  await run('apt-get', ['update', '-qq'])
  await run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...pacotes], { env })
}
