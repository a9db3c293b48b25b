// From where a model is seen. It turns by itself until the person takes hold of it; what they do comes to
// rest softly.

const PARADO = matchMedia('(prefers-reduced-motion: reduce)')

/** How fast the model turns by itself, in radians a second: once round in half a minute. */
const RITMO = (2 * Math.PI) / 30
const POR_PIXEL = 0.008
const POR_TECLA = 0.25
const PERTO_POR_PIXEL = 0.0012
const PERTO_POR_TECLA = 0.15
/** The larger, the sooner a movement has come to rest. */
const PRESSA = 12
const QUIETO = 0.0005

const LIMITES = { altura: [-1.5, 1.5], perto: [-0.4, 1.2] } as const

const TECLAS: Record<string, readonly [volta: number, altura: number, perto: number]> = {
  ArrowLeft: [-POR_TECLA, 0, 0],
  ArrowRight: [POR_TECLA, 0, 0],
  ArrowUp: [0, -POR_TECLA, 0],
  ArrowDown: [0, POR_TECLA, 0],
  '+': [0, 0, PERTO_POR_TECLA],
  '=': [0, 0, PERTO_POR_TECLA],
  '-': [0, 0, -PERTO_POR_TECLA],
}

interface Vista {
  /** How far the model has turned, and how far above it the eye stands, in radians. */
  volta: number
  altura: number
  /** How near the eye is: at 0 all of the model shows, and each step of 1 is e times nearer. */
  perto: number
}

const entre = (valor: number, [min, max]: readonly [number, number]) => Math.min(Math.max(valor, min), max)

export class PontoDeVista {
  readonly vista: Vista = { volta: -0.6, altura: 0.3, perto: 0 }
  private readonly alvo = { ...this.vista }
  private sozinha = !PARADO.matches
  private readonly fim = new AbortController()

  constructor(
    quadro: HTMLElement,
    private readonly aoMexer: () => void,
  ) {
    const { signal } = this.fim
    quadro.addEventListener('pointerdown', ({ pointerId }) => quadro.setPointerCapture(pointerId), { signal })
    quadro.addEventListener(
      'pointermove',
      ({ pointerId, movementX, movementY }) => {
        if (quadro.hasPointerCapture(pointerId)) this.mexer(movementX * POR_PIXEL, movementY * POR_PIXEL, 0)
      },
      { signal },
    )
    quadro.addEventListener(
      'wheel',
      evento => {
        evento.preventDefault()
        this.mexer(0, 0, -evento.deltaY * PERTO_POR_PIXEL)
      },
      { signal, passive: false },
    )
    quadro.addEventListener(
      'keydown',
      evento => {
        const passo = TECLAS[evento.key]
        if (!passo || evento.ctrlKey || evento.metaKey) return
        evento.preventDefault()
        this.mexer(...passo)
      },
      { signal },
    )
  }

  private mexer(volta: number, altura: number, perto: number): void {
    const { alvo } = this
    this.sozinha = false
    alvo.volta += volta
    alvo.altura = entre(alvo.altura + altura, LIMITES.altura)
    alvo.perto = entre(alvo.perto + perto, LIMITES.perto)
    this.aoMexer()
  }

  /** Moves on by so many seconds; answers whether there is more to come. */
  passar(segundos: number): boolean {
    const { vista, alvo } = this
    if (this.sozinha) alvo.volta += RITMO * segundos
    const parte = 1 - Math.exp(-PRESSA * segundos)
    let move = this.sozinha
    for (const qual of ['volta', 'altura', 'perto'] as const) {
      const falta = alvo[qual] - vista[qual]
      if (Math.abs(falta) > QUIETO) move = true
      vista[qual] += falta * parte
    }
    return move
  }

  fechar(): void {
    this.fim.abort()
  }
}
