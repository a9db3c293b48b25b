import { join } from 'node:path'
import { existe } from '../../base/disco/caminhos'
import { gitEmbarcado } from '../../base/processos/embarcados'
import { runSafe } from '../../base/processos/processos'
import { localizar } from './localizar'

/**
 * Every Mac has this git. Until Apple's developer tools are installed, all it does is to open a dialog that offers them.
 * The other program tells where they are.
 */
const DA_APPLE = { git: '/usr/bin/git', xcodeSelect: '/usr/bin/xcode-select' }

/** The git of Apple's developer tools themselves. */
async function dasFerramentas({ xcodeSelect }: typeof DA_APPLE): Promise<string | null> {
  const { code, stdout } = await runSafe({ command: xcodeSelect, args: ['-p'], cwd: '/', env: {} })
  const git = join(stdout.trim(), 'usr/bin/git')
  return code === 0 && (await existe(git)) ? git : null
}

/** The git that ships with the application, else the machine's own; null without either. */
export async function findGit(apple = DA_APPLE): Promise<string | null> {
  const git = gitEmbarcado() ?? (await localizar('git'))
  return process.platform === 'darwin' && git === apple.git ? dasFerramentas(apple) : git
}
