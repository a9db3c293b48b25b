// Opens the application: over Electron when its program is there or can be had, and otherwise over our own desktop
// layer and the Chromium that is installed. Whatever follows `--` reaches the application.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { fetchLater, findElectron, missingHelper } from './electron.mjs'
import { prepare, root, run } from './prepare.mjs'

const args = process.argv.slice(2)

/** An Electron that ends with an error this soon never got its window up: a library or a display is missing. */
const EARLY_MS = 10_000

// Editors that are made with Electron leave it to the programs in their terminals, where it would keep ours from opening.
delete process.env.ELECTRON_RUN_AS_NODE

await prepare()
const withElectron = canUseElectron()
const program = withElectron && (await findElectron())
if (program) await overElectron(program)
await import(pathToFileURL(join(root, 'out', 'shell', 'index.js')).href)
if (withElectron && !program) await fetchLater()

/** Only our own layer can do without a display or a person at the pickers, and Electron refuses to run as Linux's root. */
function canUseElectron() {
  const { DISPLAY, WAYLAND_DISPLAY, MIVO_RESPOSTAS } = process.env
  if (args.includes('--headless') || MIVO_RESPOSTAS) return false
  return process.platform !== 'linux' || (process.getuid() !== 0 && Boolean(DISPLAY || WAYLAND_DISPLAY))
}

/** Opens the application over Electron and ends together with it; comes back only when no window opened. */
async function overElectron(program) {
  const begun = Date.now()
  const code = await run(program, [root, ...args])
  if (code === 0 || Date.now() - begun > EARLY_MS) process.exit(code)
  console.error('mivo: o Electron não abriu a janela aqui; tentando com o Chromium')
  const helper = await missingHelper()
  if (helper)
    console.error(`mivo: para que ele abra da próxima vez, use:
  sudo chown root:root "${helper}"
  sudo chmod 4755 "${helper}"`)
}
