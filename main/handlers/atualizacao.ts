import type { Atendentes } from '../../shared/contrato'
import { Atualizacao } from '../aplicativo/atualizacao/atualizacao'
import { ensaio } from '../aplicativo/ensaio'
import type { HandlerDeps } from './deps'

export const atualizacao = ({ mainWindow, runtimes }: HandlerDeps) => {
  const atualizacao = new Atualizacao({ janela: mainWindow, ...ensaio.atualizador })
  // The window doesn't wait for the update client, which takes long to load.
  setImmediate(() => atualizacao.iniciar())
  return {
    ATUALIZACAO_ESTADO: () => atualizacao.estado,
    ATUALIZACAO_PROCURAR: () => atualizacao.procurar(),
    ATUALIZACAO_BAIXAR: () => atualizacao.baixar(),
    ATUALIZACAO_INSTALAR: ({ semInterromper }) => ({
      ok: !(semInterromper && runtimes.algumOcupado()) && atualizacao.instalar(),
    }),
  } satisfies Partial<Atendentes>
}
