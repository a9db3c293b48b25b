import { comHifens } from '../../../shared/letras'
import type { BrandKit } from '../../../shared/registros/biblioteca'

const MAXIMO_DO_ID = 40

/**
 * A client's name as it is compared. In another script it has none of the letters of an id, and is compared
 * as it is.
 */
const nomeDe = (cliente: string) => comHifens(cliente) || cliente

/** The same client has the same id, and so one kit, in whatever hurry the name was typed. */
export function idDoKit(cliente: string, kits: readonly Pick<BrandKit, 'id' | 'cliente'>[]): string {
  const nome = comHifens(cliente) || 'cliente'
  for (let vez = 1; ; vez++) {
    const fim = vez === 1 ? '' : `-${vez}`
    const id = nome.slice(0, MAXIMO_DO_ID - fim.length) + fim
    const outro = kits.find(kit => kit.id === id)
    if (!outro || nomeDe(outro.cliente) === nomeDe(cliente)) return id
  }
}
