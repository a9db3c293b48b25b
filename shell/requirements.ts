// What must be there before anything can start, and what to tell the person when it isn't.
import { accessSync, constants, mkdirSync } from 'node:fs'
import { findChromium } from './chromium'
import { options } from './options'
import { getPath } from './paths'

const INSTALL: Partial<Record<NodeJS.Platform, string>> = {
  // Ubuntu's own package of that name is kept from the folder where our data lie.
  linux:
    '"sudo apt install chromium" no Debian, "sudo dnf install chromium" no Fedora, ou https://google.com/chrome no Ubuntu',
  darwin: '"brew install --cask google-chrome"',
  win32: '"winget install Google.Chrome"',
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
  const hasDisplay = process.env.DISPLAY || process.env.WAYLAND_DISPLAY
  if (process.platform === 'linux' && !hasDisplay && !options.headless)
    return 'O Mivo não encontrou uma tela para abrir a janela; para rodar sem tela, use --headless.'
  const data = getPath('userData')
  if (!canWrite(data)) return `O Mivo não consegue gravar na pasta dos seus dados: ${data}`
  return undefined
}
