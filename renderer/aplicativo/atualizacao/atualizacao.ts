// A new version of Mivo on its way. The main process looks for it; the person says when to download it and to restart.
import type { EstadoDaAtualizacao } from '../../../shared/registros/aplicacao'
import { avisar } from '../../base/avisos/avisos'
import { Observavel, useObservavel } from '../../base/observavel'

export type Novidade = EstadoDaAtualizacao & { fase: 'disponivel' | 'baixando' | 'pronta' }

const novidade = new Observavel<Novidade | null>(null)

/** Null while there is nothing to tell. */
export const useAtualizacao = () => useObservavel(novidade)

export function acompanharAtualizacao(): void {
  const seguir = (estado: EstadoDaAtualizacao) => {
    const baixava = novidade.valor?.fase === 'baixando'
    novidade.mudar(ehNovidade(estado) ? estado : null)
    if (baixava && estado.fase === 'disponivel') avisar(NAO_BAIXOU, 'erro')
    if (baixava && estado.fase === 'em-dia') avisar(NAO_CONFERE, 'erro')
  }
  mivo.atualizacao.onMudou(seguir)
  void mivo.atualizacao.estado().then(seguir, () => undefined) // if this fails, `onMudou` still tells of a new version
}

const NAO_BAIXOU = 'não deu para baixar a versão nova. tente de novo'
/** Said of a package that isn't signed by us, or was damaged on its way. */
const NAO_CONFERE = 'a versão nova não passou na conferência e foi apagada. o Mivo procura de novo mais tarde'

const ehNovidade = (estado: EstadoDaAtualizacao): estado is Novidade =>
  estado.fase !== 'em-dia' && estado.fase !== 'procurando'

/** Downloads the new version, and answers whether it is there. */
export async function baixar(): Promise<boolean> {
  try {
    return (await mivo.atualizacao.baixar()).fase === 'pronta'
  } catch {
    avisar(NAO_BAIXOU, 'erro')
    return false
  }
}

/**
 * Restarts in the new version. With `semInterromper`, it answers "espera" while an agent works, of whatever site: then it
 * has to be called again.
 */
export async function reiniciar(semInterromper = false): Promise<'fechando' | 'espera' | 'falhou'> {
  try {
    const { ok } = await mivo.atualizacao.instalar(semInterromper)
    if (ok) avisar('fechando para atualizar…', 'trabalho')
    return ok ? 'fechando' : 'espera'
  } catch {
    avisar('não deu para reiniciar. feche o Mivo, e ele volta atualizado quando você abrir', 'erro')
    return 'falhou'
  }
}
