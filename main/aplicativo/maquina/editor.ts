import { homedir } from 'node:os'
import { join } from 'node:path'
import { existe } from '../../base/disco/caminhos'
import { localizar } from './localizar'

/** On a Mac the command comes inside the application, and few people put it on the path. */
const NO_MAC = 'Applications/Visual Studio Code.app/Contents/Resources/app/bin/code'

/** The command that opens a folder in VSCode; null without it. */
export async function findEditor(): Promise<string | null> {
  const noCaminho = await localizar('code')
  if (noCaminho) return noCaminho
  for (const pasta of [homedir(), '/']) if (await existe(join(pasta, NO_MAC))) return join(pasta, NO_MAC)
  return null
}
