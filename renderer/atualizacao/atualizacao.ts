// A new version of Mivo on its way. The main process looks for it; the person says when to download it and to restart.
import type { EstadoDaAtualizacao } from '../../shared/registros/aplicacao'
import { avisar } from '../avisos/avisos'
import { Observavel, useObservavel } from '../observavel'

export type Novidade = EstadoDaAtualizacao & { fase: 'disponivel' | 'baixando' | 'pronta' }

const novidade = new Observavel<Novidade | null>(null)

/** Null while there is nothing to tell. */
export const useAtualizacao = () => useObservavel(novidade)

export function acompanharAtualizacao(): void {
  const seguir = (estado: EstadoDaAtualizacao) => novidade.mudar(ehNovidade(estado) ? estado : null)
  mivo.atualizacao.onMudou(seguir)
  void mivo.atualizacao.estado().then(seguir, () => undefined) // it tells of itself when there is something new
}

const ehNovidade = (estado: EstadoDaAtualizacao): estado is Novidade =>
  estado.fase !== 'em-dia' && estado.fase !== 'procurando'

/** Ends with the download; answers whether there could be one. */
export async function baixar(): Promise<boolean> {
  try {
    await mivo.atualizacao.baixar()
    return true
  } catch {
    avisar('não deu para baixar a versão nova. tente de novo', 'erro')
    return false
  }
}

/** `semInterromper` has it wait while an agent works, of whatever site: it's to be asked again. */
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
