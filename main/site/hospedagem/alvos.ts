// The places to which a site can be sent. The list lies in the essentials folder and holds no password.
import { join } from 'node:path'
import { TargetIdSchema } from '../../../shared/esquemas/base'
import type { AlvoDeEnvio } from '../../../shared/registros/hospedagem'
import { Arquivo, json, type Mudanca } from '../../base/disco/disco'
import { essenciaisDaCopia } from '../projetos/pastas'

const ehAlvo = (alvo: unknown) => TargetIdSchema(Object(alvo).id) !== undefined

const FORMATO = json<{ targets: AlvoDeEnvio[] }>(
  lido => {
    const { targets } = Object(lido)
    return { targets: Array.isArray(targets) ? targets.filter(ehAlvo) : [] }
  },
  { fim: '\n' },
)

const arquivo = (realRoot: string) =>
  new Arquivo(join(essenciaisDaCopia(realRoot), 'deploy.json'), FORMATO, { copiaAnterior: true })

/** Never fails. */
export const lerAlvos = async (realRoot: string): Promise<AlvoDeEnvio[]> =>
  (await arquivo(realRoot).ler()).targets

const mudarAlvos = (realRoot: string, muda: Mudanca<AlvoDeEnvio[]>) =>
  arquivo(realRoot).mudar(({ targets }) => ({ targets: muda(targets) }))

const menos = (alvos: readonly AlvoDeEnvio[], id: string) => alvos.filter(alvo => alvo.id !== id)

/** Puts a target at the end of the list, and takes out the one that had the same id. */
export const guardarAlvo = (realRoot: string, alvo: AlvoDeEnvio) =>
  mudarAlvos(realRoot, alvos => [...menos(alvos, alvo.id), alvo])

export const esquecerAlvo = (realRoot: string, id: string) => mudarAlvos(realRoot, alvos => menos(alvos, id))
