// The places to which a site can be published. The list lies in the essentials folder and holds no password.
import { join } from 'node:path'
import type { DeployTarget } from '../../shared/registros/deploy'
import { Arquivo, json } from '../disco/disco'
import { essenciaisDaCopia } from '../projetos/pastas'

const targetIdValido = (id: unknown): id is string =>
  typeof id === 'string' && /^[a-z0-9][a-z0-9-]{0,39}$/.test(id)

const FORMATO = json<{ targets: DeployTarget[] }>(
  lido => {
    const { targets } = Object(lido)
    return { targets: Array.isArray(targets) ? targets.filter(alvo => targetIdValido(Object(alvo).id)) : [] }
  },
  { fim: '\n' },
)

/** Never fails. */
export const lerDeploy = (copia: string): Promise<{ targets: DeployTarget[] }> =>
  new Arquivo(join(essenciaisDaCopia(copia), 'deploy.json'), FORMATO).ler()
