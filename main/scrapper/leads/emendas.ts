// Changes to a list that has tens of MB in its file: what stays is copied as it stands there, and neither read nor written anew.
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

const letra = (qual: string) => qual.charCodeAt(0)
const [ASPAS, BARRA, VIRGULA] = [letra('"'), letra('\\'), letra(',')]
const [ABRE_LISTA, FECHA_LISTA, ABRE_REGISTRO, FECHA_REGISTRO] = [
  letra('['),
  letra(']'),
  letra('{'),
  letra('}'),
]
const ESPACO = letra(' ')

/** Where each entry of a list in JSON begins and ends. */
export function entradas(json: Uint8Array): [de: number, ate: number][] {
  const achadas: [number, number][] = []
  let de = json.indexOf(ABRE_LISTA) + 1
  for (let i = de, nivel = 1; nivel > 0 && i < json.length; i++) {
    const aqui = json[i]
    if (aqui === ASPAS) i = fimDoTexto(json, i)
    else if (aqui === ABRE_REGISTRO || aqui === ABRE_LISTA) nivel += 1
    else if (aqui === FECHA_REGISTRO || aqui === FECHA_LISTA) nivel -= 1
    if (nivel > 1 || (nivel === 1 && aqui !== VIRGULA)) continue
    if (json.subarray(de, i).some(letra => letra > ESPACO)) achadas.push([de, i])
    de = i + 1
  }
  return achadas
}

function fimDoTexto(json: Uint8Array, comeco: number): number {
  let i = comeco + 1
  while (i < json.length && json[i] !== ASPAS) i += json[i] === BARRA ? 2 : 1
  return i
}

export function emendar(json: Uint8Array, feitas: readonly Emenda[]): Uint8Array {
  const lugares = entradas(json)
  const partes = feitas.map(emenda =>
    Array.isArray(emenda)
      ? json.subarray(lugares[emenda[0]]![0], lugares[emenda[1] - 1]![1])
      : Buffer.from(JSON.stringify(emenda)),
  )
  const entre = Buffer.from(',')
  return Buffer.concat([
    Buffer.from('['),
    ...partes.flatMap((parte, i) => (i ? [entre, parte] : parte)),
    Buffer.from(']'),
  ])
}
