// Where one niche is looked for around a pin. Google gives 20 businesses a page and 60 for one question, so whoever wants more
// has to ask again about parts of the area. Each question counts in the month's allowance: what a search may ask is laid down
// here, beside what it is said to cost.
import type { Limites, Pin } from '../../../../shared/registros/scrapper'

export const POR_PAGINA = 20
const POR_AREA = 60
/** How many of the 60 are new: the first pages bring some businesses twice. */
const UTEIS_POR_AREA = 55

const KM_POR_GRAU = 111
const MAX_RAIO_EM_METROS = 50_000

/** A search ends after so many parts in a row with hardly anything new: the next ones have no more. */
export const MAX_SECAS = 3

interface Ponto {
  latitude: number
  longitude: number
}

export interface ParteDaArea {
  /** A bias also brings businesses from around the circle, a restriction none from outside the rectangle. */
  onde:
    | { locationBias: { circle: { center: Ponto; radius: number } } }
    | { locationRestriction: { rectangle: { low: Ponto; high: Ponto } } }
  /** How many pages of results may be asked for. */
  paginas: number
}

/** The whole circle, then squares in it, the nearest to the pin first. */
export function dividirArea(pin: Pin, alvo: number): ParteDaArea[] {
  const center = { latitude: pin.lat, longitude: pin.lng }
  const radius = Math.min(pin.raioKm * 1_000, MAX_RAIO_EM_METROS)
  const circulo = {
    onde: { locationBias: { circle: { center, radius } } },
    paginas: Math.ceil(Math.min(alvo, POR_AREA) / POR_PAGINA),
  }
  return alvo <= POR_AREA || pin.raioKm <= 3 ? [circulo] : [circulo, ...gerarQuadrados(pin, alvo)]
}

function gerarQuadrados({ lat, lng, raioKm }: Pin, alvo: number): ParteDaArea[] {
  const lado = Math.min(Math.max(raioKm / 3, 3), 7)
  const maximo = Math.ceil((alvo - UTEIS_POR_AREA) / 30) + 2
  const porLado = Math.ceil(raioKm / lado)
  const passos = Array.from({ length: 2 * porLado + 1 }, (_, i) => i - porLado)
  const grausLat = lado / KM_POR_GRAU
  const grausLng = grausLat / Math.cos((lat * Math.PI) / 180)
  /** A corner of the square that lies so many steps from the pin's. */
  const canto = (dx: number, dy: number): Ponto => ({
    latitude: lat + dy * grausLat,
    longitude: lng + dx * grausLng,
  })
  return passos
    .flatMap(dy => passos.map(dx => ({ dx, dy, distancia: Math.hypot(dx, dy) * lado })))
    .filter(({ distancia }) => distancia <= raioKm)
    .sort((a, b) => a.distancia - b.distancia)
    .slice(0, maximo)
    .map(({ dx, dy }) => {
      const rectangle = { low: canto(dx - 0.5, dy - 0.5), high: canto(dx + 0.5, dy + 0.5) }
      return { onde: { locationRestriction: { rectangle } }, paginas: POR_AREA / POR_PAGINA }
    })
}

/**
 * How many requests it takes to search for so many niches around these pins; `min` is for where there is next
 * to nothing.
 */
export function estimarRequisicoes(pins: readonly Pin[], nichos: number, alvo: number): Limites {
  const areas = pins.map(pin => dividirArea(pin, alvo))
  const min = areas.reduce((soma, { length }) => soma + Math.min(length, MAX_SECAS), 0)
  const max = areas.flat().reduce((soma, { paginas }) => soma + paginas, 0)
  return { min: min * nichos, max: max * nichos }
}
