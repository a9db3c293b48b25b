// What a change has done to a list that takes tens of MB, so that only this has to go to the thread that looks after its file.
import type { Lead } from '../../../shared/registros/scrapper'

/** A part of a list that follows from an earlier one: a stretch of that, from one place up to another, or a new lead. */
export type Emenda = [de: number, ate: number] | Lead

export function emendas(antes: readonly Lead[], depois: readonly Lead[]): Emenda[] {
  const lugares = new Map(antes.map((lead, lugar) => [lead, lugar]))
  const feitas: Emenda[] = []
  for (const lead of depois) {
    const lugar = lugares.get(lead)
    const ultima = feitas.at(-1)
    if (lugar === undefined) feitas.push(lead)
    else if (Array.isArray(ultima) && ultima[1] === lugar) ultima[1] += 1
    else feitas.push([lugar, lugar + 1])
  }
  return feitas
}

export const emendar = (antes: readonly Lead[], feitas: readonly Emenda[]): Lead[] =>
  feitas.flatMap(emenda => (Array.isArray(emenda) ? antes.slice(...emenda) : emenda))
