import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Pin } from '../../../shared/registros/scrapper'
import type { EstadoDoPin } from '../busca/busca'
import { MapaLeaflet } from './mapaLeaflet'
import 'leaflet/dist/leaflet.css'
import './mapa.css'

type Props = {
  /** The element with the map alone, without what stands around it. */
  area: RefObject<HTMLDivElement | null>
  pins: readonly Pin[]
  /** The state of each pin, in the same order. */
  estados: readonly EstadoDoPin[]
  /** The address of the map's images; empty when their server didn't start. */
  mapa: string
  onAdicionar: (lat: number, lng: number) => void
  onMover: (i: number, lat: number, lng: number) => void
}

/** The areas of a search, each as a pin and a circle. A click places one more. */
export function Mapa({ area, pins, estados, mapa, ...eventos }: Props) {
  const widget = useRef<MapaLeaflet>(null)
  const [temImagens, setTemImagens] = useState(true)
  const onAdicionar = useEffectEvent(eventos.onAdicionar)
  const onMover = useEffectEvent(eventos.onMover)

  useEffect(() => {
    const novo = new MapaLeaflet(area.current!, {
      onAdicionar: (lat, lng) => onAdicionar(lat, lng),
      onMover: (i, lat, lng) => onMover(i, lat, lng),
      onImagem: setTemImagens,
    })
    widget.current = novo
    return () => novo.fechar()
  }, [area])

  useEffect(() => widget.current!.usarImagens(mapa), [mapa])

  const desenhar = useEffectEvent(() => widget.current!.desenhar(pins, estados))
  const desenhadas = pins.map(({ lat, lng, raioKm }, i) => [lat, lng, raioKm, estados[i]]).join()
  // Drawn only when the areas have changed: until then the map stays as the person has moved and zoomed it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: that is when
  useEffect(() => desenhar(), [desenhadas])

  const comoMarcar = pins.length ? '' : 'clique no mapa para marcar onde procurar'
  const dica = temImagens ? comoMarcar : 'parte do mapa não carregou. confira a sua internet'
  return (
    <div className="mapa">
      <div
        ref={area}
        className="mapa-quadro"
        role="application"
        aria-label="mapa das áreas"
        aria-description="as setas andam pelo mapa, mais e menos aproximam e afastam, e Enter marca uma área no meio"
      />
      {dica && <p className="mapa-dica">{dica}</p>}
      <p className="mapa-credito">mapa © OpenStreetMap · as imagens vêm do seu computador, em cache</p>
    </div>
  )
}
