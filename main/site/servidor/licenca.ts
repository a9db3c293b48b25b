// Whether a site may run programs of its own here: those of its packages, from the moment that npm installs them, its build
// and its development server. Whoever made the site wrote them or chose them, and the person may not know who that was.
import { readdir } from 'node:fs/promises'
import { IPC_ERROR, IpcError } from '../../../shared/erros'
import type { ProjectRecord } from '../projetos/projeto'
import { trazProgramas } from './programas'

async function estaLiberado({ liberado, realRoot, origem }: ProjectRecord): Promise<boolean> {
  if (liberado !== undefined) return liberado
  // No copy of a folder brings installed packages along: where there are some, the site has run here.
  if ((await readdir(realRoot)).includes('node_modules')) return true
  return origem !== undefined && !(await trazProgramas(origem.realRoot))
}

/** To be called before anything of a site runs. Refuses the request as long as the person has to be asked. */
export async function exigirLicenca(site: ProjectRecord): Promise<void> {
  if (!(await estaLiberado(site))) throw new IpcError(IPC_ERROR.E_PROGRAMAS)
}
