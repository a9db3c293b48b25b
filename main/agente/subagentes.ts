// Helpers that the agent of a new site can hand work to. They lie in the site as files, where the agent's program looks
// for them, so the person can change them or put others in their place.
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import auditor from './subagentes/auditor.md?raw'
import revisorVisual from './subagentes/revisor-visual.md?raw'
import seoBuild from './subagentes/seo-build.md?raw'

const AGENTES = [
  { id: 'revisor-visual', corpo: revisorVisual },
  { id: 'auditor', corpo: auditor },
  { id: 'seo-build', corpo: seoBuild },
]

/** Writes the ones that are missing and answers how many it wrote. */
export async function instalarAgentes(copia: string): Promise<number> {
  const pasta = join(copia, '.claude', 'agents')
  await mkdir(pasta, { recursive: true })
  let escritos = 0
  for (const { id, corpo } of AGENTES) {
    const escrito = await writeFile(join(pasta, `${id}.md`), corpo, { flag: 'wx' }).then(
      () => true,
      () => false,
    )
    if (escrito) escritos += 1
  }
  return escritos
}
