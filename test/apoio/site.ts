import { mkdir, readdir, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { ProjectRecord } from '../../main/site/projetos/projeto'
import { scaffoldProject } from '../../main/site/scaffold/scaffold'

const PACOTES = fileURLToPath(new URL('../../node_modules', import.meta.url))

/** A new site whose packages are there, without a network: its development server is the one that builds Mivo's own page. */
export async function novoSite(pasta: string, name: string): Promise<ProjectRecord> {
  const realRoot = join(pasta, 'site')
  const modulos = join(realRoot, 'node_modules')
  await mkdir(modulos, { recursive: true })
  for (const nome of await readdir(PACOTES))
    if (!nome.startsWith('.')) await symlink(join(PACOTES, nome), join(modulos, nome), 'junction')
  // The packages are links here. Node would follow them out of the site's folder.
  const dev = 'node --preserve-symlinks --preserve-symlinks-main node_modules/vite/bin/vite.js'
  const pacote = { type: 'module', scripts: { dev }, devDependencies: { vite: '*' } }
  await writeFile(join(realRoot, 'package.json'), JSON.stringify(pacote))
  await scaffoldProject(realRoot, name)
  return { id: name.toLowerCase(), name, realRoot } as ProjectRecord
}
