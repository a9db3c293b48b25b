import type { GitDeps } from '../../main/base/git/checkpoints'
import type { ProjectManifest } from '../../main/site/projetos/listaDeSites'
import type { ProjectRecord } from '../../main/site/projetos/projeto'
import { Sites } from '../../main/site/sites'

/**
 * The way to the files of sites that stand in no registry: `achar` answers what a registry would know of one.
 */
export const sitesDoTeste = (
  achar: (id: string) => Partial<ProjectRecord> | Promise<Partial<ProjectRecord>>,
  { git = null, agenteTrabalha = () => false }: { git?: GitDeps | null; agenteTrabalha?: () => boolean } = {},
): Sites => {
  const verify = async (id: string) => ({ id, ...(await achar(id)) }) as ProjectRecord
  const manifest = { verify, remover: async () => true } as Pick<ProjectManifest, 'verify' | 'remover'>
  return new Sites(manifest, async () => git, agenteTrabalha)
}
