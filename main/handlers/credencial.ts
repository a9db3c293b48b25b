import { IPC_ERROR, IpcError } from '../../shared/erros'
import { detectLocalSubscription } from '../conta/conta'
import type { SecretStore } from '../security/secrets'

/** Lets a request pass only when there is a Claude to work with: a key stored here, or a subscription signed in. */
export async function exigeCredencial(secrets: SecretStore): Promise<void> {
  if (!secrets.get('anthropic.apiKey') && !(await detectLocalSubscription()))
    throw new IpcError(IPC_ERROR.E_SEM_CLAUDE)
}
