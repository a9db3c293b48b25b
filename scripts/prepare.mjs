// What every command needs first: the packages of the lock file, and everything built from the sources as they are.
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { readdir, readFile, stat, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const SOURCES = ['main', 'bridge', 'shared', 'renderer', 'shell', 'scripts', 'package-lock.json']

/** Runs a program in the project's folder with our own input and output; answers its exit code. */
export function run(command, args, options = {}) {
  return new Promise(done => {
    const child = spawn(command, args, { cwd: root, stdio: 'inherit', ...options })
    child.on('error', () => done(127))
    child.on('close', (code, signal) => done(signal ? 1 : code))
  })
}

const npm = args =>
  process.env.npm_execpath
    ? run(process.execPath, [process.env.npm_execpath, ...args])
    : run('npm', args, { shell: process.platform === 'win32' })

export async function prepare() {
  await install()
  await build()
}

async function install() {
  const stamp = join(root, 'node_modules', '.mivo-installed')
  const lock = createHash('sha256')
    .update(await readFile(join(root, 'package-lock.json')))
    .digest('hex')
  if ((await readFile(stamp, 'utf8').catch(() => '')) === lock) return
  console.error('mivo: instalando os pacotes (só na primeira vez e quando mudam)')
  if ((await npm(['ci', '--loglevel=error'])) !== 0)
    fail('não deu para instalar os pacotes. confira a internet e tente de novo.')
  await writeFile(stamp, lock)
}

async function build() {
  const stamp = join(root, 'out', '.built')
  const built = await stat(stamp).then(
    s => s.mtimeMs,
    () => 0,
  )
  if (built > (await newest(SOURCES.map(name => join(root, name))))) return
  const begun = new Date()
  if ((await run(process.execPath, [join(root, 'scripts', 'build.mjs')])) !== 0) fail('a construção falhou.')
  // Stamped with its beginning: a file saved meanwhile counts as newer.
  await writeFile(stamp, '')
  await utimes(stamp, begun, begun)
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
