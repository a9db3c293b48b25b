// Gets everything ready for the installer of a system and a processor, as in `node scripts/carry.mjs win x64`: builds the
// application and brings what the installer carries: Node and git to carried/, and the packages made for that machine.
import { createHash } from 'node:crypto'
import { mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { missingPackages } from './check-package.mjs'
import { fail, npm, prepare, root, run } from './prepare.mjs'

const NODE = 'https://nodejs.org/dist/latest-v24.x'
const GIT = 'https://www.kernel.org/pub/software/scm/git'
const GIT_FOR_WINDOWS = 'https://api.github.com/repos/git-for-windows/git/releases/latest'

const [system, processor] = process.argv.slice(2)
const platform = { linux: 'linux', mac: 'darwin', win: 'win32' }[system]
if (!platform || !['x64', 'arm64'].includes(processor))
  fail('diga o sistema (linux, mac ou win) e o processador (x64 ou arm64): node scripts/carry.mjs win x64')
if (system === 'mac' && process.platform !== 'darwin') fail('um instalador para Mac só se faz num Mac.')

const onWindows = process.platform === 'win32'
const carried = join(root, 'carried', `${system}-${processor}`)
const downloads = join(root, 'carried', 'downloads')

async function get(url) {
  try {
    const answer = await fetch(url)
    if (answer.ok) return Buffer.from(await answer.arrayBuffer())
    throw new Error(answer.status)
  } catch (error) {
    fail(`não deu para buscar ${url} (${error.cause?.message ?? error.message}).`)
  }
}

/** Answers where the file lies, once it has the published checksum. */
async function download(url, sha256) {
  console.error(`mivo: buscando ${url}`)
  const data = await get(url)
  if (createHash('sha256').update(data).digest('hex') !== sha256) fail(`${url} não tem a soma publicada.`)
  const file = join(downloads, basename(url))
  await writeFile(file, data)
  return file
}

/** Downloads the latest file whose name fits, from a folder with a list of checksums. */
async function latest(folder, list, name) {
  const lines = String(await get(`${folder}/${list}`)).matchAll(RegExp(`^(\\w{64}) +(${name})$`, 'gm'))
  const files = [...lines].sort(([, , a], [, , b]) => a.localeCompare(b, 'en', { numeric: true }))
  const [, sha256, file] = files.at(-1) ?? fail(`não há ${name} em ${folder}.`)
  return download(`${folder}/${file}`, sha256)
}

async function must(command, args, options) {
  if (await run(command, args, options)) fail(`isto não deu certo: ${[command, ...args].join(' ')}`)
}

async function untar(archive, folder, tar = 'tar') {
  await mkdir(folder)
  await must(tar, ['-xf', archive, '-C', folder, '--strip-components=1'])
}

async function bringNode(folder) {
  const ending = system === 'win' ? `win-${processor}.zip` : `${platform}-${processor}.tar.gz`
  const archive = await latest(NODE, 'SHASUMS256.txt', `node-v[\\d.]+-${ending}`)
  if (system !== 'win') return untar(archive, folder)
  // The tar that comes with Windows reads .zip; others may not.
  if (onWindows) return untar(archive, folder, join(process.env.SystemRoot, 'System32', 'tar.exe'))
  await must('7z', ['x', `-o${downloads}`, archive])
  await rename(archive.replace('.zip', ''), folder)
}

/** Not the smaller MinGit: it has no Bash, in which Claude runs its commands. */
async function bringPortableGit(folder) {
  const { assets } = JSON.parse(await get(GIT_FOR_WINDOWS))
  const ending = processor === 'x64' ? '64-bit.7z.exe' : 'arm64.7z.exe'
  const { browser_download_url: url, digest } = assets.find(
    ({ name }) => name.startsWith('PortableGit') && name.endsWith(ending),
  )
  const archive = await download(url, digest.replace('sha256:', ''))
  // On Windows, the archive unpacks itself. It knows quotation marks only around the folder.
  if (onWindows) await must(archive, ['-y', `-o"${folder}"`], { windowsVerbatimArguments: true })
  else await must('7z', ['x', `-o${folder}`, archive])
}

/** Builds git for Macs: none can be downloaded that runs from any folder. */
async function buildGit(folder) {
  const source = join(downloads, 'git')
  await untar(await latest(GIT, 'sha256sums.asc', 'git-2[\\d.]+\\.tar\\.gz'), source)
  const options = [
    ...['RUNTIME_PREFIX', 'INSTALL_SYMLINKS', 'SKIP_DASHED_BUILT_INS'],
    ...['NO_GETTEXT', 'NO_PERL', 'NO_PYTHON', 'NO_RUST', 'NO_TCLTK'],
    // Libraries that people install themselves are on this Mac alone.
    ...['NO_HOMEBREW', 'NO_DARWIN_PORTS', 'NO_FINK'],
  ].map(name => `${name}=1`)
  const systemOnly = ['USE_HOMEBREW_LIBICONV=', 'NEEDS_GOOD_LIBICONV=']
  const machine = [`CC=cc -arch ${processor === 'x64' ? 'x86_64' : 'arm64'}`, 'MACOSX_DEPLOYMENT_TARGET=13.0']
  const install = ['install', 'prefix=', `DESTDIR=${folder}`]
  await must('make', ['-j8', '-C', source, ...install, ...options, ...systemOnly, ...machine])
}

// The build comes first: it can't be made with another system's packages.
await prepare()
for (const folder of [carried, downloads]) {
  await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  await mkdir(folder, { recursive: true })
}
await bringNode(join(carried, 'node'))
// On Linux the installer has the system bring git.
if (system === 'win') await bringPortableGit(join(carried, 'git'))
if (system === 'mac') await buildGit(join(carried, 'git'))
await rm(downloads, { recursive: true, maxRetries: 5 })

// Brings Claude's program and the image library for that machine. npm counts them as optional, and says
// nothing when it can't get them.
const lacking = () => missingPackages(join(root, 'node_modules'), platform, processor).length > 0
if (lacking()) {
  const failed = await npm(['ci', `--os=${platform}`, `--cpu=${processor}`, '--libc=glibc'])
  if (failed || lacking()) fail('não deu para instalar os pacotes.')
}
