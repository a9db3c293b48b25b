// The settings of the application, as every screen follows them.
import type { Ajustes } from '../../shared/registros/aplicacao'
import { avisar } from '../avisos/avisos'
import { Observavel, useObservavel } from '../observavel'

/** Null until they have been read. */
export const ajustes = new Observavel<Ajustes | null>(null)

export const useAjustes = () => useObservavel(ajustes)

export function acompanharAjustes(): void {
  mivo.ajustes.onMudou(novos => ajustes.mudar(novos))
  mivo.ajustes.ler().then(
    lidos => ajustes.mudar(lidos),
    () => undefined, // every screen has its own way to do without
  )
}

/** Shows at once on every screen; what can't be kept is told. */
export async function mudarAjustes(parte: Partial<Ajustes>): Promise<void> {
  if (ajustes.valor) ajustes.mudar({ ...ajustes.valor, ...parte })
  await mivo.ajustes.set(parte).catch(naoGuardou)
}

export const naoGuardou = () => avisar('não deu para guardar o ajuste. confira o espaço em disco', 'erro')
