// Electron's program, which npm doesn't bring along: where it is, how it is fetched, and what keeps it from opening.
import { existsSync } from 'node:fs'
import { readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { alone } from './alone.mjs'
import { root, run } from './prepare.mjs'

/** Enough for 100 MB on a slow line. */
const FETCH_MS = 15 * 60_000
/** Where Electron couldn't be had, nobody waits for another attempt before the next day. */
const RETRY_MS = 24 * 60 * 60_000

const home = join(root, 'node_modules', 'electron')
const unavailable = join(home, '.unavailable')

/** The path of the program, once it's there. */
async function installed() {
  const name = await readFile(join(home, 'path.txt'), 'utf8').catch(() => '')
  const path = join(home, 'dist', name)
  return name && existsSync(path) ? path : undefined
}

async function isUnavailable() {
  const tried = await stat(unavailable).catch(() => undefined)
  return tried !== undefined && Date.now() - tried.mtimeMs < RETRY_MS
}

/** The path of the program, which is fetched if need be; nothing where it can't be had. */
export async function findElectron() {
  const program = await installed()
  if (program || (await isUnavailable())) return program
  return alone(async () => (await installed()) ?? fetchElectron())
}

/**
 * Puts off the next attempt to fetch Electron. To be called when the application has opened without it: where
 * nothing else opens, each start tries again.
 */
export async function fetchLater() {
  if (!(await isUnavailable())) await writeFile(unavailable, '').catch(() => {})
}

async function fetchElectron() {
  console.error('mivo: buscando o Electron (mais de 100 MB, só na primeira vez)')
  const env = {
    ...process.env,
    // On a Mac, Electron's installer would choose the processor's kind, which isn't always that of the other
    // packages.
    npm_config_arch: process.arch,
    // Has newer versions of Node use the proxy that the system's settings name, and trust whom the system trusts.
    NODE_USE_ENV_PROXY: '1',
    NODE_USE_SYSTEM_CA: '1',
  }
  // The installer draws its progress where errors are written.
  const stdio = ['ignore', 'ignore', 'inherit']
  const installer = ['--stack-trace-limit=0', join(home, 'install.js')]
  await run(process.execPath, installer, { env, stdio, timeout: FETCH_MS })
  const program = await installed()
  if (!program) console.error('mivo: não deu para buscar o Electron; tentando com o Chromium')
  return program
}

/**
 * The path of Electron's sandbox program, when that has to be made root's first: many Linux systems ask for
 * it, and npm can't do it.
 */
export async function missingHelper() {
  if (process.platform !== 'linux' || process.getuid() === 0) return undefined
  const helper = join(home, 'dist', 'chrome-sandbox')
  const file = await stat(helper).catch(() => undefined)
  if (!file || (file.uid === 0 && file.mode & 0o4000)) return undefined
  const canDoWithout = (await run('unshare', ['--map-root-user', 'true'], { stdio: 'ignore' })) === 0
  return canDoWithout ? undefined : helper
}
