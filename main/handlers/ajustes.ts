import type { Atendentes } from '../../shared/contrato'
import { sincronizarAcervo } from '../acervo/sincronizar'
import { gravar, ler } from '../ajustes/ajustes'
import { enviar } from '../eventos'
import { sincronizarIndiceDeMemoria } from '../memoria/sincronizar'
import type { HandlerDeps } from './deps'

async function memoriaMudou(deps: HandlerDeps): Promise<void> {
  await sincronizarIndiceDeMemoria(deps.manifest)
  // It reads every site, which is nothing to wait for.
  void sincronizarAcervo(deps, true)
}

export const ajustes = (deps: HandlerDeps) =>
  ({
    AJUSTES_LER: () => ler(),
    // Whatever else hangs on a setting follows the change in here, before the event: the page hears of a setting
    // only once it is in force.
    AJUSTES_SET: async mudanca => {
      const antes = await ler()
      const novos = await gravar(mudanca)
      try {
        if (novos.memoriaCompartilhada !== antes.memoriaCompartilhada) await memoriaMudou(deps)
      } finally {
        deps.aplicarPreferencias(novos)
        enviar(deps.mainWindow(), 'AJUSTES_MUDOU', novos)
      }
      return novos
    },
  }) satisfies Partial<Atendentes>
