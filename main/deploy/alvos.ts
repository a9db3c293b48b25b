// The places to which a site can be published. The list lies in the essentials folder and holds no password.
import { join } from 'node:path'
import { TargetIdSchema } from '../../shared/esquemas/base'
import type { DeployTarget } from '../../shared/registros/deploy'
import { Arquivo, json } from '../disco/disco'
import { essenciaisDaCopia } from '../projetos/pastas'

const ehAlvo = (alvo: unknown) => TargetIdSchema.safeParse(Object(alvo).id).success

const FORMATO = json<{ targets: DeployTarget[] }>(
  lido => {
    const { targets } = Object(lido)
    return { targets: Array.isArray(targets) ? targets.filter(ehAlvo) : [] }
  },
  { fim: '\n' },
)

/** Never fails. */
export const lerDeploy = (realRoot: string): Promise<{ targets: DeployTarget[] }> =>
  new Arquivo(join(essenciaisDaCopia(realRoot), 'deploy.json'), FORMATO).ler()
