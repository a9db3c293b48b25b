// The Claude account that is signed in on this machine. Its files belong to the agent's own program: they are looked
// at here and never changed.
import { homedir } from 'node:os'
import { join } from 'node:path'
import { existe } from '../disco/caminhos'

/** Where the agent's program keeps its configuration and its login. */
export const claudeConfigDir = (env: NodeJS.ProcessEnv = process.env): string =>
  env.CLAUDE_CONFIG_DIR || join(homedir(), '.claude')

/** Whether somebody is signed in with a subscription. Only that the files exist counts; nothing is read. */
export async function detectLocalSubscription(platform = process.platform): Promise<boolean> {
  const pasta = claudeConfigDir()
  if (await existe(join(pasta, '.credentials.json'))) return true
  // macOS keeps the login itself in its keychain.
  return platform === 'darwin' && existe(join(pasta, 'sessions'))
}
