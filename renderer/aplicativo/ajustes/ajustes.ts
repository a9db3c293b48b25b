// The settings of the application, as every screen follows them.
import type { Ajustes } from '../../../shared/registros/aplicacao'
import { avisar } from '../../base/avisos/avisos'
import { Observavel, useObservavel } from '../../base/observavel'

/** Null until they have been read. */
export const ajustes = new Observavel<Ajustes | null>(null)

export const useAjustes = () => useObservavel(ajustes)

/**
 * Changes that show already and aren't stored yet, the oldest first. Settings that come from the main process meanwhile
 * don't have them.
 */
const aCaminho = new Set<Partial<Ajustes>>()

const receber = (lidos: Ajustes) => ajustes.mudar(Object.assign({ ...lidos }, ...aCaminho))

/** Answers whether the settings could be read. */
export const lerAjustes = (): Promise<boolean> =>
  mivo.ajustes.ler().then(
    lidos => {
      receber(lidos)
      return true
    },
    () => false,
  )

export function acompanharAjustes(): void {
  mivo.ajustes.onMudou(receber)
  void lerAjustes() // every screen has its own way to do without
}

/**
 * A change shows at once on every screen, so that nothing has to be locked while it is stored. If that fails, the person is
 * told and the stored settings show again. Answers whether it was stored.
 */
export async function mudarAjustes(parte: Partial<Ajustes>, recado?: string): Promise<boolean> {
  if (ajustes.valor) ajustes.mudar({ ...ajustes.valor, ...parte })
  aCaminho.add(parte)
  try {
    const guardados = await mivo.ajustes.set(parte)
    aCaminho.delete(parte)
    receber(guardados)
  } catch {
    aCaminho.delete(parte)
    naoGuardou()
    await lerAjustes()
    return false
  }
  if (recado) avisar(recado, 'ok', 'ajustes')
  return true
}

export const naoGuardou = () => avisar('não deu para guardar o ajuste. confira o espaço em disco', 'erro')
