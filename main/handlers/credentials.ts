import type { Atendentes } from '../../shared/contrato'
import { SEGREDO } from '../../shared/segredos'
import { detectLocalSubscription, diagnosticarConta } from '../aplicativo/conta/conta'
import { credentialStatus } from '../aplicativo/conta/credencial'
import { abrirLoginDoClaude } from '../aplicativo/conta/login'
import type { HandlerDeps } from './deps'

/** How Claude is reached: by a key that is stored here, or by the login of the agent's own program. */
export const credentials = ({ secrets, sonda }: HandlerDeps) => {
  // Looked for ahead of the first screen, which waits for the answer: macOS takes a moment to give it.
  void detectLocalSubscription()
  return {
    CREDENTIALS_STATUS: () => credentialStatus(secrets),
    CREDENTIALS_USE_SUBSCRIPTION: async () => {
      await secrets.clear(SEGREDO.claude)
      sonda.invalidar() // The person may have signed in a moment ago.
      return credentialStatus(secrets)
    },
    CREDENTIALS_DIAGNOSTICO: () => diagnosticarConta(),
    CREDENTIALS_ABRIR_LOGIN: () => abrirLoginDoClaude(),
  } satisfies Partial<Atendentes>
}
