import { useState } from 'react'
import type { CampoDeIa, Pin, Requisito } from '../../../shared/registros/scrapper'
import { avisar } from '../../base/avisos/avisos'
import { useResposta } from '../../base/catalogo/useResposta'
import { Observavel, useObservavel } from '../../base/observavel'
import type { Escolhas } from './busca'

const MAX_PINS = 10
const MAX_NICHOS = 20
const RAIO_KM = 10
/** A slider that is being dragged, or several clicks in a row, ask for one estimate. */
const ESPERA_MS = 150

/**
 * What the person has chosen for the next search. It stays when the screen is left, since it takes a while.
 */
const guardadas = new Observavel<Escolhas>({
  fonte: 'api',
  nichos: [],
  pins: [],
  alvo: 60,
  exige: [],
  obriga: [],
  campos: [],
})

export const alternar = <T>(lista: readonly T[], item: T): T[] =>
  lista.includes(item) ? lista.filter(outro => outro !== item) : [...lista, item]

/** Has Claude look a contact up, or no longer. Then it can't be required either. */
export const alternarCampo = ({ campos, obriga }: Escolhas, campo: CampoDeIa): Partial<Escolhas> => ({
  campos: alternar(campos, campo),
  obriga: campos.includes(campo) ? obriga.filter(outro => outro !== campo) : obriga,
})

/**
 * Requires a contact, or no longer. What is required has to be looked up, and still is when it is no longer
 * required.
 */
export const obrigarCampo = (
  { campos, obriga }: Escolhas,
  campo: CampoDeIa & Requisito,
): Partial<Escolhas> => ({
  obriga: alternar(obriga, campo),
  campos: campos.includes(campo) ? campos : [...campos, campo],
})

export function useEscolhas() {
  const escolhas = useObservavel(guardadas)
  /** What was typed to find a niche. */
  const [nichoDigitado, setNichoDigitado] = useState('')
  const { fonte, nichos, pins, alvo, campos } = escolhas

  const podeBuscar = nichos.length > 0 && pins.length > 0
  const pedido = { fonte, pins, nichos: nichos.length, alvo, campos }
  const estimativa = useResposta(
    podeBuscar ? JSON.stringify(pedido) : null,
    () => mivo.scrapper.estimar(pedido),
    { esperaMs: ESPERA_MS },
  )

  const mudar = (mudou: Partial<Escolhas>) => guardadas.mudar({ ...guardadas.valor, ...mudou })
  const mudarPins = (novos: (pins: Pin[]) => Pin[]) => mudar({ pins: novos(guardadas.valor.pins) })
  const mudarPin = (i: number, mudou: Partial<Pin>) =>
    mudarPins(pins => pins.map((pin, j) => (i === j ? { ...pin, ...mudou } : pin)))

  /** Asks for the name of a pin's place. When it comes, the pin may have been moved or removed. */
  async function nomear(lat: number, lng: number) {
    const { rotulo } = await mivo.scrapper.lugar(lat, lng).catch(() => ({ rotulo: '' }))
    if (rotulo)
      mudarPins(pins => pins.map(pin => (pin.lat === lat && pin.lng === lng ? { ...pin, rotulo } : pin)))
  }

  return {
    escolhas,
    podeBuscar,
    estimativa,
    nichoDigitado,
    setNichoDigitado,
    mudar,
    mudarRaio: (i: number, raioKm: number) => mudarPin(i, { raioKm }),
    removerPin: (i: number) => mudarPins(pins => pins.filter((_, j) => i !== j)),

    adicionarPin(lat: number, lng: number) {
      if (pins.length === MAX_PINS)
        return avisar('dez áreas é o máximo — cada uma multiplica o custo da busca', 'erro')
      mudarPins(pins => [...pins, { lat, lng, raioKm: RAIO_KM, rotulo: '' }])
      void nomear(lat, lng)
    },

    /**
     * The old name goes at once: it is part of what is searched for, and would bring businesses from there.
     */
    moverPin(i: number, lat: number, lng: number) {
      mudarPin(i, { lat, lng, rotulo: '' })
      void nomear(lat, lng)
    },

    alternarNicho(nicho: string) {
      if (nichos.length === MAX_NICHOS && !nichos.includes(nicho))
        return avisar(`no máximo ${MAX_NICHOS} nichos por busca`, 'erro')
      mudar({ nichos: alternar(nichos, nicho) })
    },
  }
}

export type EstadoDasEscolhas = ReturnType<typeof useEscolhas>
