import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { existe } from '../../base/disco/caminhos'

/** The ids of the skills that the agent finds in a working copy. */
export async function skillsInstaladas(realRoot: string): Promise<string[]> {
  const pasta = join(realRoot, '.claude', 'skills')
  const ids = await readdir(pasta).catch(() => [])
  const tem = await Promise.all(ids.map(id => existe(join(pasta, id, 'SKILL.md'))))
  return ids.filter((_, i) => tem[i]).sort()
}
