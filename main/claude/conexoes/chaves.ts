// The keys that the person gives for connectors. They lie among the person's secrets, and `servidores.ts` hands each connector
// its own.
import { SEGREDO } from '../../../shared/segredos'
import type { SecretStore } from '../../base/security/secrets'
import type { Conexao } from './definicao'

/** What the person stored for a connector under the name of a variable. */
export type LerChave = (id: string, variavel: string) => string | null

export const FALTA_CHAVE = 'falta a chave. cole em Conexões'

/** Whether the person hasn't given a connector all that it can't do without. */
export const faltaChave = ({ id, exigidas }: Conexao, lerChave: LerChave): boolean =>
  exigidas.some(variavel => !lerChave(id, variavel))

export const chavesGuardadas =
  (secrets: Pick<SecretStore, 'get'>): LerChave =>
  (id, variavel) =>
    secrets.get(SEGREDO.daConexao(id, variavel))
