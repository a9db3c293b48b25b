// electron-builder calls this with each application that it has packed. It would make an installer as well when Node, git,
// Claude's program or the image library are missing, or made for another machine; whoever installs it would find out. Nor
// would it mind a program that only somebody who works on Mivo may have, or one that runs on the Mac alone where it was built.
import { closeSync, openSync, readdirSync, readFileSync, readSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { fail } from './prepare.mjs'

const NPM = 'node_modules/npm/bin/npm-cli.js'

/**
 * What an application carries, where main/base/processos/embarcados.ts and main/aplicativo/maquina/node.ts
 * look for it. On Linux the installer has the system bring git.
 */
const CARRIED = {
  linux: ['node/bin/node', `node/lib/${NPM}`],
  darwin: ['node/bin/node', `node/lib/${NPM}`, 'git/bin/git'],
  win32: ['node/node.exe', `node/${NPM}`, 'git/cmd/git.exe', 'git/bin/bash.exe'],
}

/**
 * How programs begin on each kind of machine, unless they are scripts. Windows for ARM runs those for x64
 * too, and has them in its git.
 */
const BEGINNINGS = {
  'linux-x64': /^\x7fELF.{14}\x3e/s,
  'linux-arm64': /^\x7fELF.{14}\xb7/s,
  'darwin-x64': /^\xcf\xfa\xed\xfe\x07/,
  'darwin-arm64': /^\xcf\xfa\xed\xfe\x0c/,
  'win32-x64': /^MZ.*PE\0\0\x64\x86/s,
  'win32-arm64': /^MZ.*PE\0\0\x64[\x86\xaa]/s,
}

function runsOn(machine, file) {
  const bytes = Buffer.alloc(1024)
  try {
    const folder = dirname(file)
    // A library's name goes on with its version.
    const [name] = readdirSync(folder)
      .filter(name => name.startsWith(basename(file)))
      .sort()
    const opened = openSync(join(folder, name))
    readSync(opened, bytes)
    closeSync(opened)
  } catch {
    return false
  }
  const beginning = bytes.toString('latin1')
  return beginning.startsWith('#!') || BEGINNINGS[machine]?.test(beginning) === true
}

/** What a folder of packages lacks of those that npm installs for one kind of machine: Claude's program, the image library. */
export function missingPackages(folder, platform, processor) {
  const machine = `${platform}-${processor}`
  const files = [
    `@anthropic-ai/claude-agent-sdk-${machine}/claude${platform === 'win32' ? '.exe' : ''}`,
    `@img/sharp-${machine}/lib/sharp-${machine}`,
    `@img/sharp-${platform === 'win32' ? '' : 'libvips-'}${machine}/lib/libvips-cpp`,
  ]
  return files.filter(path => !runsOn(machine, join(folder, path)))
}

/** The programs and libraries that a packed application lacks on such a machine, as paths in its folder of resources. */
export function missing(resources, platform, processor) {
  const packages = 'app/node_modules'
  return [
    ...CARRIED[platform].filter(path => !runsOn(`${platform}-${processor}`, join(resources, path))),
    ...missingPackages(join(resources, packages), platform, processor).map(path => `${packages}/${path}`),
  ]
}

/** Whoever sets one of these plays an outside host, the updates, the page or the person: see main/ensaio/ and shell/dialog.ts. */
const STAND_INS = /MIVO_(HOSTS|ATUALIZADOR|DEV_URL|RESPOSTAS)/

/** The files below a folder of built programs that heed such a variable. */
export const trialPrograms = folder =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(file => file.isFile())
    .map(file => join(file.parentPath, file.name))
    .filter(path => STAND_INS.test(readFileSync(path, 'latin1')))

/** The commands in the head of a Mac's program that each name a library: how it's loaded makes no difference here. */
const LOADS_LIBRARY = [0xc, 0x20, 0x80000018, 0x8000001f, 0x80000023]

/** The libraries that a Mac's program loads when it starts; none if the file is something else. */
function librariesOf(file) {
  const program = readFileSync(file)
  if (program.length < 32 || program.readUInt32LE() !== 0xfeedfacf) return []
  const libraries = []
  let at = 32
  for (let left = program.readUInt32LE(16); left > 0; left--) {
    const command = program.subarray(at, (at += program.readUInt32LE(at + 4)))
    if (LOADS_LIBRARY.includes(command.readUInt32LE()))
      libraries.push(command.toString('utf8', command.readUInt32LE(8)).replace(/\0.*/s, ''))
  }
  return libraries
}

/** The libraries that a carried git asks for and that don't come with every Mac. */
export const foreignLibraries = folder => [
  ...new Set(
    readdirSync(folder, { recursive: true, withFileTypes: true })
      .filter(file => file.isFile())
      .flatMap(file => librariesOf(join(file.parentPath, file.name)))
      .filter(library => !/^\/(usr\/lib|System\/Library)\//.test(library)),
  ),
]

/** The processors, in the order in which electron-builder counts them. */
const PROCESSORS = ['ia32', 'x64', 'armv7l', 'arm64', 'universal']

export default function check({ packager, appOutDir, electronPlatformName, arch }) {
  const machine = `${packager.platform.buildConfigurationKey} ${PROCESSORS[arch]}`
  const resources = packager.getResourcesDir(appOutDir)
  const surplus = trialPrograms(join(resources, 'app/out'))
  if (surplus.length) fail(`isto é só para quem desenvolve, e não pode ir no pacote: ${surplus.join(', ')}`)
  const paths = missing(resources, electronPlatformName, PROCESSORS[arch])
  if (paths.length)
    fail(
      `falta, feito para ${machine}: ${paths.join(', ')}. Isto traz tudo: node scripts/carry.mjs ${machine}`,
    )
  const foreign = electronPlatformName === 'darwin' ? foreignLibraries(join(resources, 'git')) : []
  if (foreign.length)
    fail(`o git só roda neste Mac, porque usa o que está instalado nele: ${foreign.join(', ')}`)
}
