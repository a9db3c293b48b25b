// What every command needs first: the packages of the lock file, and everything built from the sources as they are.
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { readdir, readFile, stat, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { alone } from './alone.mjs'

export const root = fileURLToPath(new URL('..', import.meta.url))

const SOURCES = ['main', 'bridge', 'shared', 'renderer', 'shell', 'scripts', 'package-lock.json']

const hash = data => createHash('sha256').update(data).digest('hex')

const ENDINGS = ['SIGINT', 'SIGTERM', 'SIGHUP']

/**
 * Runs a program in the project's folder with our own input and output, unless `hear` is to get what it complains of;
 * answers its exit code. Whoever ends us ends the program, and we go when it has tidied up: an installation that is
 * still being undone would spoil the next one.
 */
export function run(command, args, { hear, ...options } = {}) {
  return new Promise(done => {
    const stdio = hear ? ['inherit', 'ignore', 'pipe'] : 'inherit'
    const child = spawn(command, args, { cwd: root, stdio, ...options })
    if (hear) child.stderr.setEncoding('utf8').on('data', hear)
    let ending
    const end = signal => {
      ending = signal
      // The other signals come from the terminal, which sends them to the program as well.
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

export function npm(args, options) {
  const script = process.env.npm_execpath
  if (script) return run(process.execPath, [script, ...args], options)
  // On Windows npm is a script, which takes a shell.
  if (process.platform === 'win32') return run(['npm', ...args].join(' '), [], { shell: true, ...options })
  return run('npm', args, options)
}

/** Faults that people can mend. Node, npm and the build tell of them in many words and in English. */
const FAULTS = [
  [/ENOSPC|EDQUOT|No space left/, 'o disco está cheio'],
  [/EROFS|EACCES|(^|code )EPERM|Read-only file|Permission denied/, 'não há permissão para escrever'],
]

const faultIn = text => FAULTS.find(([pattern]) => pattern.test(text))?.[1]

export async function prepare() {
  if ((await isInstalled()) && (await isBuilt())) return
  await alone(async () => {
    if (!(await isInstalled())) await install()
    if (!(await isBuilt())) await build()
  }).catch(error => {
    if (!error.syscall) throw error
    fail(`${faultIn(error.message) ?? 'não deu para escrever'}: ${error.path}`)
  })
}

const installed = join(root, 'node_modules', '.mivo-installed')
const built = join(root, 'out', '.built')

const lockFile = async () => hash(await readFile(join(root, 'package-lock.json')))

async function isInstalled() {
  return (await readFile(installed, 'utf8').catch(() => '')) === (await lockFile())
}

async function install() {
  console.error('mivo: instalando os pacotes (só na primeira vez e quando mudam)')
  let complaints = ''
  // npm only warns of a full disk, and by default takes over a minute to give up on a network.
  const args = ['ci', '--loglevel=warn', '--fetch-retry-mintimeout=1000']
  // An antivirus that opens what is encrypted vouches for it by an authority that only the system knows.
  const env = { ...process.env, NODE_USE_SYSTEM_CA: '1' }
  if ((await npm(args, { hear: text => (complaints += text), env })) !== 0) {
    const advice = faultIn(complaints) ?? 'confira a internet e tente de novo'
    fail(`não deu para instalar os pacotes: ${advice} ("npm ci" mostra o motivo).`)
  }
  await writeFile(installed, await lockFile())
}

async function isBuilt() {
  const stamp = await stat(built).catch(() => undefined)
  return stamp !== undefined && stamp.mtimeMs > (await newest(SOURCES.map(name => join(root, name))))
}

async function build() {
  const begun = new Date()
  let complaints = ''
  const hear = text => (complaints += text)
  const code = await run(process.execPath, [join(root, 'scripts', 'build.mjs')], { hear })
  const fault = code && faultIn(complaints)
  if (fault) fail(`a construção falhou: ${fault}.`)
  process.stderr.write(complaints)
  if (code) fail('a construção falhou.')
  // The stamp has the time at which the build began: a file saved meanwhile counts as newer.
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
