// The places to which a site can be published. The list lies in the essentials folder and holds no password.
import { join } from 'node:path'
import { TargetIdSchema } from '../../../shared/esquemas/base'
import type { DeployTarget } from '../../../shared/registros/deploy'
import { Arquivo, json, type Mudanca } from '../../base/disco/disco'
import { essenciaisDaCopia } from '../projetos/pastas'

const ehAlvo = (alvo: unknown) => TargetIdSchema(Object(alvo).id) !== undefined

const FORMATO = json<{ targets: DeployTarget[] }>(
  lido => {
    const { targets } = Object(lido)
    return { targets: Array.isArray(targets) ? targets.filter(ehAlvo) : [] }
  },
  { fim: '\n' },
)

const arquivo = (realRoot: string) => new Arquivo(join(essenciaisDaCopia(realRoot), 'deploy.json'), FORMATO)

/** Never fails. */
export const lerDeploy = (realRoot: string): Promise<{ targets: DeployTarget[] }> => arquivo(realRoot).ler()

const mudarAlvos = (realRoot: string, muda: Mudanca<DeployTarget[]>) =>
  arquivo(realRoot).mudar(({ targets }) => ({ targets: muda(targets) }))

const menos = (alvos: readonly DeployTarget[], id: string) => alvos.filter(alvo => alvo.id !== id)

/** Takes the place of the one with the same id, and comes last. */
export const guardarAlvo = (realRoot: string, alvo: DeployTarget) =>
  mudarAlvos(realRoot, alvos => [...menos(alvos, alvo.id), alvo])

export const esquecerAlvo = (realRoot: string, id: string) => mudarAlvos(realRoot, alvos => menos(alvos, id))
