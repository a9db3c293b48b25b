import { shell } from 'electron'
import type { Atendentes } from '../../shared/contrato'
import { caminhoDoAcervo } from '../claude/acervo/acervo'
import { esquecerAcervo, estadoDoAcervo, sincronizarAcervo } from '../claude/acervo/sincronizar'
import type { HandlerDeps } from './deps'

export const acervo = (deps: HandlerDeps) =>
  ({
    ACERVO_ESTADO: () => estadoDoAcervo(),
    // The state tells whether the rebuild has done anything.
    ACERVO_ATUALIZAR: async () => {
      await sincronizarAcervo(deps, true)
      return estadoDoAcervo()
    },
    ACERVO_ABRIR: async () => ({ ok: (await shell.openPath(caminhoDoAcervo())) === '' }),
    ACERVO_APAGAR: async () => {
      await esquecerAcervo()
      return estadoDoAcervo()
    },
  }) satisfies Partial<Atendentes>
