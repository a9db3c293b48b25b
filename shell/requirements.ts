// What must be there before anything can start, and what to tell the person when it isn't.
import { accessSync, constants, mkdirSync } from 'node:fs'
import { findChromium } from './chromium'
import { getPath } from './paths'
import { findProgram, run } from './programs'

const INSTALL: Partial<Record<NodeJS.Platform, string>> = {
  // Ubuntu's own package of that name is kept from the folder where our data lie.
  linux:
    '"sudo apt install chromium" no Debian, "sudo dnf install chromium" no Fedora, ou https://google.com/chrome no Ubuntu',
  darwin: '"brew install --cask google-chrome"',
  win32: '"winget install Google.Chrome"',
}

/** Installs packages of the system, where nobody has to be asked for that: on Debian, as root. */
export async function install(what: string, packages: readonly string[]): Promise<void> {
  if (process.getuid?.() !== 0 || !findProgram('apt-get')) return
  console.error(`mivo: instalando ${what} (só na primeira vez)`)
  // Asks nothing, and starts no services: at this run level Debian's packages don't.
  const settings = ['RUNLEVEL=1', 'DEBIAN_FRONTEND=noninteractive']
  await run('apt-get', ['update', '-qq'])
  await run('env', [...settings, 'apt-get', 'install', '-y', '-qq', '--no-install-recommends', ...packages])
}

/** The browser that everything runs on. One that the person has named is theirs to bring. */
export async function provideChromium(): Promise<void> {
  if (!findChromium() && !process.env.MIVO_CHROMIUM) await install('o Chromium', ['chromium'])
}

function canWrite(folder: string): boolean {
  try {
    mkdirSync(folder, { recursive: true })
    accessSync(folder, constants.W_OK)
    return true
  } catch {
    return false
  }
}

/** One sentence for the person, or nothing when all is well. */
export function missingRequirement(): string | undefined {
  if (!findChromium()) {
    const named = process.env.MIVO_CHROMIUM
    if (named) return `O navegador indicado em MIVO_CHROMIUM não existe: ${named}`
    return `O Mivo precisa do Chromium ou do Chrome instalado: use ${INSTALL[process.platform] ?? INSTALL.linux}.`
  }
  const data = getPath('userData')
  if (!canWrite(data)) return `O Mivo não consegue gravar na pasta dos seus dados: ${data}`
  return undefined
}
