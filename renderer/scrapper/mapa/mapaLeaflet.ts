// The map itself, by Leaflet. Whoever shows it says what lies on it, and hears where the person has clicked and dragged.
import * as L from 'leaflet'
import type { Pin } from '../../../shared/registros/scrapper'
import type { EstadoDoPin } from '../busca/busca'

const BRASIL: L.LatLngBoundsLiteral = [
  [-33.8, -74],
  [5.3, -34.8],
]
/** There are no images for a nearer look. */
const ZOOM_MAXIMO = 19
/** How near the map goes by itself, to show the areas. */
const ZOOM_NAS_AREAS = 13
/** As long as it takes to zoom, and a little more. */
const ZOOM_MS = 400

/** The colours of the areas. They lie on the map, not on the page, so they are the same in both themes. */
const CORES: Record<EstadoDoPin, L.PathOptions> = {
  parado: { color: '#7c7c7c', fillColor: '#5a5a5a', fillOpacity: 0.16, dashArray: '6 4' },
  buscando: { color: '#eba57f', fillColor: '#eba57f', fillOpacity: 0.15, className: 'mapa-buscando' },
  pronto: { color: '#5fd08a', fillColor: '#5fd08a', fillOpacity: 0.1 },
}

const PIN = L.divIcon({ className: 'mapa-pin', iconSize: [22, 22] })

const PARADO = matchMedia('(prefers-reduced-motion: reduce)')

type AoMarcar = (lat: number, lng: number) => void
type Eventos = {
  onAdicionar: AoMarcar
  onMover: (i: number, ...onde: Parameters<AoMarcar>) => void
  /** Whether the last image that was asked for has come. */
  onImagem: (veio: boolean) => void
}

/** A point as the world has it: the map repeats the world to the east and west, and its copies count on. */
const noMundo = (onde: L.LatLng): Parameters<AoMarcar> => {
  const { lat, lng } = onde.wrap()
  return [lat, lng]
}

export class MapaLeaflet {
  private readonly mapa: L.Map
  private readonly areas = L.featureGroup()
  private imagens: L.TileLayer | undefined
  private relogio = 0

  private readonly observador = new ResizeObserver(() => {
    this.mapa.invalidateSize()
    if (!this.areas.getLayers().length) this.enquadrar()
  })

  constructor(
    private readonly quadro: HTMLElement,
    private readonly eventos: Eventos,
  ) {
    this.mapa = L.map(quadro, {
      attributionControl: false,
      zoomControl: false,
      // The first of two clicks has placed an area already.
      doubleClickZoom: false,
      zoomAnimation: !PARADO.matches,
      inertia: !PARADO.matches,
    })
    L.control.zoom({ zoomInTitle: 'aproximar', zoomOutTitle: 'afastar' }).addTo(this.mapa)
    this.areas.addTo(this.mapa)
    this.enquadrar()
    this.observador.observe(quadro)

    this.mapa.on('click', ({ latlng, originalEvent }) => {
      if (originalEvent.detail < 2) eventos.onAdicionar(...noMundo(latlng))
    })
    this.mapa.on('keypress', ({ originalEvent: { key, target } }) => {
      if (key === 'Enter' && target === quadro) eventos.onAdicionar(...noMundo(this.mapa.getCenter()))
    })
    quadro.addEventListener('mousedown', this.focar, true)
    addEventListener('online', this.deNovo)
  }

  /** Leaflet itself would focus the map with a jump of the page, away from under the pointer. */
  private readonly focar = () => this.quadro.focus({ preventScroll: true })

  /** Shows the whole country, beyond which nobody can zoom out. */
  private enquadrar(): void {
    this.mapa.setMinZoom(0)
    this.mapa.fitBounds(BRASIL, { animate: false })
    this.mapa.setMinZoom(this.mapa.getZoom())
  }

  /** Takes the tiles from this address; from nowhere when it is empty. */
  usarImagens(endereco: string): void {
    this.imagens?.remove()
    this.imagens = endereco
      ? L.tileLayer(`${endereco}/{z}/{x}/{y}.png`, { maxZoom: ZOOM_MAXIMO })
          .on('tileload', () => this.eventos.onImagem(true))
          .on('tileerror', () => this.eventos.onImagem(false))
          .addTo(this.mapa)
      : undefined
  }

  /** Asks for the images again that couldn't be had without a network. */
  private readonly deNovo = () => this.imagens?.redraw()

  desenhar(pins: readonly Pin[], estados: readonly EstadoDoPin[]): void {
    this.areas.clearLayers()
    for (const [i, { lat, lng, raioKm }] of pins.entries()) {
      const cores = CORES[estados[i] ?? 'parado']
      L.circle([lat, lng], { radius: raioKm * 1_000, weight: 2, interactive: false, ...cores }).addTo(
        this.areas,
      )
      L.marker([lat, lng], { icon: PIN, draggable: true, keyboard: false })
        .on('dragend', ({ target }) => this.eventos.onMover(i, ...noMundo(target.getLatLng())))
        .addTo(this.areas)
    }
    clearTimeout(this.relogio)
    if (!pins.length) return
    this.mostrarAreas()
    // Once more after the zoom: while it zooms, Leaflet ignores where it should go next.
    this.relogio = window.setTimeout(() => this.mostrarAreas(), ZOOM_MS)
  }

  private mostrarAreas(): void {
    this.mapa.fitBounds(this.areas.getBounds(), {
      padding: [40, 40],
      maxZoom: ZOOM_NAS_AREAS,
      ...(PARADO.matches && { animate: false }),
    })
  }

  fechar(): void {
    clearTimeout(this.relogio)
    this.observador.disconnect()
    this.quadro.removeEventListener('mousedown', this.focar, true)
    removeEventListener('online', this.deNovo)
    this.mapa.remove()
  }
}
