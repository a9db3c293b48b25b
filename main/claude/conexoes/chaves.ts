// The keys that the person gives for connectors. They lie among the person's secrets, and `servidores.ts` hands each connector
// its own.
import type { SecretStore } from '../../base/security/secrets'

/** What the person stored for a connector under the name of a variable. */
export type LerChave = (id: string, variavel: string) => string | null

/** The name of such a key among the person's secrets. */
export const segredoDe = (id: string, variavel: string): string => `mcp.${id}.${variavel}`

export const chavesGuardadas =
  (secrets: Pick<SecretStore, 'get'>): LerChave =>
  (id, variavel) =>
    secrets.get(segredoDe(id, variavel))
