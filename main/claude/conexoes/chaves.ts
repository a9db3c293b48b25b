// The keys that the person gives for connectors. They lie among the person's secrets, and `servidores.ts` hands each connector
// its own.
import { SEGREDO } from '../../../shared/segredos'
import type { SecretStore } from '../../base/security/secrets'

/** What the person stored for a connector under the name of a variable. */
export type LerChave = (id: string, variavel: string) => string | null

export const chavesGuardadas =
  (secrets: Pick<SecretStore, 'get'>): LerChave =>
  (id, variavel) =>
    secrets.get(SEGREDO.daConexao(id, variavel))
