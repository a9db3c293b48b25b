// What every command needs first: the packages of the lock file, and everything built from the sources as they are.
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { readdir, readFile, rm, stat, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const SOURCES = ['main', 'bridge', 'shared', 'renderer', 'shell', 'scripts', 'package-lock.json']

const hash = data => createHash('sha256').update(data).digest('hex')

const ENDINGS = ['SIGINT', 'SIGTERM', 'SIGHUP']

/**
 * Runs a program in the project's folder with our own input and output; answers its exit code. Whoever ends us ends the
 * program, and we go when it has tidied up: an installation that is still being undone would spoil the next one.
 */
export function run(command, args, options = {}) {
  return new Promise(done => {
    const child = spawn(command, args, { cwd: root, stdio: 'inherit', ...options })
    let ending
    const end = signal => {
      ending = signal
      // The others come from the terminal, which sends them to the program as well.
      if (signal === 'SIGTERM') child.kill()
    }
    for (const signal of ENDINGS) process.on(signal, end)
    child.on('error', () => done(127))
    child.on('close', (code, signal) => {
      for (const each of ENDINGS) process.off(each, end)
      if (ending) process.kill(process.pid, ending)
      else done(signal ? 1 : code)
    })
  })
}

const npm = args =>
  process.env.npm_execpath
    ? run(process.execPath, [process.env.npm_execpath, ...args])
    : run('npm', args, { shell: process.platform === 'win32' })

export async function prepare() {
  await checkNode()
  if ((await isInstalled()) && (await isBuilt())) return
  await alone(async () => {
    if (!(await isInstalled())) await install()
    if (!(await isBuilt())) await build()
  })
}

async function checkNode() {
  const { engines } = JSON.parse(await readFile(join(root, 'package.json'), 'utf8'))
  const needed = engines.node.replace('>=', '')
  if (process.versions.node.localeCompare(needed, 'en', { numeric: true }) < 0)
    fail(`é preciso o Node.js ${needed} ou mais novo; este é o ${process.versions.node}.`)
}

/** Longer than any installation: a process with the number of the one that held the lock may be another by then. */
const LOCKED_MS = 600_000

/** Two runs at once would pull the files from under each other, so one waits until the other is done or dead. */
export async function alone(task) {
  const lock = join(tmpdir(), `mivo-${hash(root).slice(0, 20)}.lock`)
  const isHeld = async () => {
    try {
      const { mtimeMs } = await stat(lock)
      return process.kill(Number(await readFile(lock, 'utf8')), 0) && Date.now() - mtimeMs < LOCKED_MS
    } catch (error) {
      // No such process; anything else is a lock that was just released, or another person's.
      return error.code !== 'ESRCH'
    }
  }
  const take = () =>
    writeFile(lock, `${process.pid}`, { flag: 'wx' }).then(
      () => true,
      error => {
        if (error.code !== 'EEXIST') throw error
      },
    )
  while (!(await take())) {
    if (await isHeld()) await setTimeout(100)
    else await rm(lock, { force: true })
  }
  try {
    return await task()
  } finally {
    await rm(lock, { force: true })
  }
}

const installed = join(root, 'node_modules', '.mivo-installed')
const built = join(root, 'out', '.built')

const lockFile = async () => hash(await readFile(join(root, 'package-lock.json')))

async function isInstalled() {
  return (await readFile(installed, 'utf8').catch(() => '')) === (await lockFile())
}

async function install() {
  console.error('mivo: instalando os pacotes (só na primeira vez e quando mudam)')
  // Its own words would be many and in English; by default it also takes over a minute to give up on a network.
  if ((await npm(['ci', '--silent', '--fetch-retry-mintimeout=1000'])) !== 0)
    fail('não deu para instalar os pacotes; confira a internet e tente de novo ("npm ci" mostra o motivo).')
  await writeFile(installed, await lockFile())
}

async function isBuilt() {
  const stamp = await stat(built).catch(() => undefined)
  return stamp !== undefined && stamp.mtimeMs > (await newest(SOURCES.map(name => join(root, name))))
}

async function build() {
  const begun = new Date()
  if ((await run(process.execPath, [join(root, 'scripts', 'build.mjs')])) !== 0) fail('a construção falhou.')
  // Stamped with its beginning: a file saved meanwhile counts as newer.
  await writeFile(built, '')
  await utimes(built, begun, begun)
}

/** The latest change among files and folders, a deletion included (it touches the folder). */
async function newest(paths) {
  const times = await Promise.all(
    paths.map(async path => {
      const info = await stat(path)
      if (!info.isDirectory()) return info.mtimeMs
      const names = await readdir(path)
      return Math.max(info.mtimeMs, await newest(names.map(name => join(path, name))))
    }),
  )
  return Math.max(0, ...times)
}

export function fail(sentence) {
  console.error(`mivo: ${sentence}`)
  process.exit(1)
}
