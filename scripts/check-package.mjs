// electron-builder calls this with each application that it has packed. It would make an installer as well when Node, git
// or Claude's program are missing, or made for another machine; whoever installs it would find out.
import { closeSync, openSync, readSync } from 'node:fs'
import { join } from 'node:path'
import { fail } from './prepare.mjs'

const NPM = 'node_modules/npm/bin/npm-cli.js'

/** Where main/processos/embarcados.ts and main/maquina/node.ts look. On Linux the installer has the system bring git. */
const CARRIED = {
  linux: ['node/bin/node', `node/lib/${NPM}`],
  darwin: ['node/bin/node', `node/lib/${NPM}`, 'git/bin/git'],
  win32: ['node/node.exe', `node/${NPM}`, 'git/cmd/git.exe', 'git/bin/bash.exe'],
}

/** How programs begin, unless they are scripts. Windows for ARM runs those for x64 too, and has them in its git. */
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
    const opened = openSync(file)
    readSync(opened, bytes)
    closeSync(opened)
  } catch {
    return false
  }
  const beginning = bytes.toString('latin1')
  return beginning.startsWith('#!') || BEGINNINGS[machine]?.test(beginning) === true
}

/** The programs that a packed application lacks on such a machine, as paths in its folder of resources. */
export function missing(resources, platform, processor) {
  const machine = `${platform}-${processor}`
  const claude = `app/node_modules/@anthropic-ai/claude-agent-sdk-${machine}/claude`
  const programs = [...CARRIED[platform], platform === 'win32' ? `${claude}.exe` : claude]
  return programs.filter(path => !runsOn(machine, join(resources, path)))
}

/** In electron-builder's order. */
const PROCESSORS = ['ia32', 'x64', 'armv7l', 'arm64', 'universal']

export default function check({ packager, appOutDir, electronPlatformName, arch }) {
  const machine = `${packager.platform.buildConfigurationKey} ${PROCESSORS[arch]}`
  const paths = missing(packager.getResourcesDir(appOutDir), electronPlatformName, PROCESSORS[arch])
  if (paths.length)
    fail(
      `falta, feito para ${machine}: ${paths.join(', ')}. Isto traz tudo: node scripts/carry.mjs ${machine}`,
    )
}
