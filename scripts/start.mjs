// Opens the application: over Electron when its program is there or can be had, and otherwise over our own desktop
// layer and the Chromium that is installed. Whatever follows `--` reaches the application.
import { existsSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { alone, prepare, root, run } from './prepare.mjs'

const args = process.argv.slice(2)

/** An Electron that ends with an error this soon never got its window up: a library or a display is missing. */
const EARLY_MS = 10_000

await prepare()
if (!(await overElectron())) await import(pathToFileURL(join(root, 'out', 'shell', 'index.js')).href)

/** Answers whether Electron ran the application. */
async function overElectron() {
  // Only our own layer can do without a display or a person at the pickers.
  if (args.includes('--headless') || process.env.MIVO_RESPOSTAS) return false
  const program = await electron()
  if (!program) return false
  const begun = Date.now()
  const code = await run(program, [root, ...args])
  if (code !== 0 && Date.now() - begun < EARLY_MS) {
    console.error('mivo: o Electron não abriu a janela aqui; abrindo sobre o Chromium instalado')
    return false
  }
  process.exit(code)
}

/** The path of Electron's program, fetched once if that can be done; null where it can't. */
async function electron() {
  const home = join(root, 'node_modules', 'electron')
  const unavailable = join(home, '.unavailable')
  const program = async () => {
    const name = await readFile(join(home, 'path.txt'), 'utf8').catch(() => '')
    const path = join(home, 'dist', name)
    return name && existsSync(path) ? path : null
  }
  const isSettled = async () => (await program()) !== null || existsSync(unavailable)
  const fetch = async () => {
    if (await isSettled()) return
    console.error('mivo: buscando o Electron (só na primeira vez)')
    await run(process.execPath, [join(home, 'install.js')], { stdio: 'ignore', timeout: 180_000 })
    if (!(await program())) await writeFile(unavailable, '')
  }
  if (!(await isSettled())) await alone(fetch)
  return program()
}
