// The agent's program finds skills only where it also reads settings, and the settings in a site's folder can run
// commands, or send the person's key to whoever made the site, from the moment they appear. So the program is shown a
// folder of ours, through which it sees the site's skills and sub-agents and nothing else.
import { mkdir, symlink, unlink } from 'node:fs/promises'
import { join } from 'node:path'
import { essenciaisDaCopia } from '../../../site/projetos/pastas'

const A_MOSTRA = ['skills', 'agents']

/** Answers the folder, which is made anew because the site may have moved since. */
export async function montarVitrine(realRoot: string): Promise<string> {
  const vitrine = join(essenciaisDaCopia(realRoot), 'agente')
  await mkdir(join(vitrine, '.claude'), { recursive: true })
  // Taken for the top of a repository, the folder isn't searched beyond: the person's own skills may lie above it.
  await mkdir(join(vitrine, '.git'), { recursive: true })
  for (const nome of A_MOSTRA) {
    const elo = join(vitrine, '.claude', nome)
    await unlink(elo).catch(() => {})
    await symlink(join(realRoot, '.claude', nome), elo, 'junction')
  }
  return vitrine
}
