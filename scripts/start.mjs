// Opens the application: over Electron when its program is there or can be had, and otherwise over our own desktop
// layer and the Chromium that is installed. Whatever follows `--` reaches the application.
import { existsSync } from 'node:fs'
import { readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { alone, prepare, root, run } from './prepare.mjs'

const args = process.argv.slice(2)

/** An Electron that ends with an error this soon never got its window up: a library or a display is missing. */
const EARLY_MS = 10_000
/** Enough for 100 MB on a slow line. */
const FETCH_MS = 15 * 60_000
/** Where Electron couldn't be had, nobody waits for another attempt before the next day. */
const RETRY_MS = 24 * 60 * 60_000

const home = join(root, 'node_modules', 'electron')
const unavailable = join(home, '.unavailable')

// Editors that are made with Electron leave it to the programs in their terminals, where it would keep ours from opening.
delete process.env.ELECTRON_RUN_AS_NODE

await prepare()
let failed = false
// Only our own layer can do without a display or a person at the pickers.
if (!args.includes('--headless') && !process.env.MIVO_RESPOSTAS) {
  const program = (await electron()) ?? (await fetchElectron())
  if (program) await overElectron(program)
}
await import(pathToFileURL(join(root, 'out', 'shell', 'index.js')).href)
// Where no Chromium is installed either we don't get here, and the next start tries again.
if (failed) await writeFile(unavailable, '').catch(() => {})

/** Ends together with Electron, and comes back only when that opened no window. */
async function overElectron(program) {
  const begun = Date.now()
  const code = await run(program, [root, ...args])
  if (code === 0 || Date.now() - begun > EARLY_MS) process.exit(code)
  console.error('mivo: o Electron não abriu a janela aqui; abrindo sobre o Chromium instalado')
  const helper = join(home, 'dist', 'chrome-sandbox')
  if (await needsHelper(helper))
    console.error(`mivo: para que ele abra da próxima vez, use:
  sudo chown root:root "${helper}"
  sudo chmod 4755 "${helper}"`)
}

/** Many Linux systems let only a program of root's shut pages in, and npm can't install one. */
async function needsHelper(helper) {
  if (process.platform !== 'linux' || process.getuid() === 0) return false
  const file = await stat(helper).catch(() => undefined)
  if (!file || (file.uid === 0 && file.mode & 0o4000)) return false
  return (await run('unshare', ['--map-root-user', 'true'], { stdio: 'ignore' })) !== 0
}

/** The path of Electron's program, once it's there. */
async function electron() {
  const name = await readFile(join(home, 'path.txt'), 'utf8').catch(() => '')
  const path = join(home, 'dist', name)
  return name && existsSync(path) ? path : undefined
}

async function fetchElectron() {
  const tried = await stat(unavailable).catch(() => undefined)
  if (tried && Date.now() - tried.mtimeMs < RETRY_MS) return undefined
  await alone(async () => {
    if (await electron()) return
    console.error('mivo: buscando o Electron (mais de 100 MB, só na primeira vez)')
    const env = {
      ...process.env,
      // On a Mac it would choose the processor's kind, which isn't always that of the other packages.
      npm_config_arch: process.arch,
      // Newer versions of Node then take the way that the system's settings tell.
      NODE_USE_ENV_PROXY: '1',
    }
    // It draws its progress where errors are written.
    const stdio = ['ignore', 'ignore', 'inherit']
    await run(process.execPath, ['--stack-trace-limit=0', join(home, 'install.js')], {
      env,
      stdio,
      timeout: FETCH_MS,
    })
  }).catch(() => {}) // Nothing can be written, not even the lock.
  const program = await electron()
  failed = !program
  if (failed) console.error('mivo: não deu para buscar o Electron; abrindo sobre o Chromium instalado')
  return program
}
