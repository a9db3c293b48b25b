import { IPC_ERROR, IpcError } from '../../../shared/erros'
import type { CredentialStatus } from '../../../shared/registros/conta'
import { SEGREDO } from '../../../shared/segredos'
import { hint, type SecretStore } from '../../base/security/secrets'
import { contaLocal, detectLocalSubscription } from './conta'

/** Whether there is a Claude to work with: a key stored here, or a subscription signed in. */
export const temCredencial = async (secrets: SecretStore): Promise<boolean> =>
  Boolean(secrets.get(SEGREDO.claude)) || detectLocalSubscription()

/** Refuses a request while there is no Claude to work with. */
export async function exigeCredencial(secrets: SecretStore): Promise<void> {
  if (!(await temCredencial(secrets))) throw new IpcError(IPC_ERROR.E_SEM_CLAUDE)
}

/** How the agent reaches Claude. A stored key wins over a subscription. */
export async function credentialStatus(secrets: SecretStore): Promise<CredentialStatus> {
  const assinaturaDetectada = await detectLocalSubscription()
  const chave = secrets.get(SEGREDO.claude)
  const modoAtivo = chave ? 'chave' : assinaturaDetectada ? 'assinatura' : 'nenhum'
  return {
    assinaturaDetectada,
    chaveConfigurada: modoAtivo === 'chave',
    modoAtivo,
    conta: modoAtivo === 'assinatura' ? await contaLocal() : null,
    ...(chave && { hint: hint(chave) }),
  }
}
