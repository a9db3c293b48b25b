// The settings of the application, as every screen follows them.
import type { Ajustes } from '../../shared/registros/aplicacao'
import { avisar } from '../avisos/avisos'
import { Observavel, useObservavel } from '../observavel'

/** Null until they have been read. */
export const ajustes = new Observavel<Ajustes | null>(null)

export const useAjustes = () => useObservavel(ajustes)

const ler = () =>
  mivo.ajustes.ler().then(
    lidos => ajustes.mudar(lidos),
    () => undefined, // every screen has its own way to do without
  )

export function acompanharAjustes(): void {
  mivo.ajustes.onMudou(novos => ajustes.mudar(novos))
  void ler()
}

/**
 * Shows at once on every screen, so that nothing has to be locked meanwhile, and tells whether it was kept. What wasn't is
 * told, and goes back to what holds.
 */
export async function mudarAjustes(parte: Partial<Ajustes>, recado?: string): Promise<boolean> {
  if (ajustes.valor) ajustes.mudar({ ...ajustes.valor, ...parte })
  try {
    await mivo.ajustes.set(parte)
  } catch {
    naoGuardou()
    await ler()
    return false
  }
  if (recado) avisar(recado)
  return true
}

export const naoGuardou = () => avisar('não deu para guardar o ajuste. confira o espaço em disco', 'erro')
