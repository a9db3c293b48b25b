import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { lugarDaDica } from './lugarDaDica'
import './camadas.css'

const ESPERA_MS = 400

/**
 * The balloon: what a control is for, while the pointer rests on it or the keyboard is there. One serves the whole page; a
 * control only carries its words in `data-dica`. It stays inside the nearest `data-dicas`, since nothing shows over the
 * preview, and stands at the right of what lies in a `data-dicas-ao-lado`, where another control follows below.
 */
export function Dicas() {
  const [alvo, setAlvo] = useState<HTMLElement | null>(null)
  const balao = useRef<HTMLDivElement>(null)

  useEffect(() => vigiar(setAlvo), [])
  useLayoutEffect(() => {
    if (!alvo || !balao.current) return
    const area = alvo.closest('[data-dicas]') ?? document.documentElement
    const aoLado = !!alvo.closest('[data-dicas-ao-lado]')
    const { offsetWidth: largura, offsetHeight: altura, style } = balao.current
    const { x, y } = lugarDaDica(
      alvo.getBoundingClientRect(),
      { largura, altura },
      area.getBoundingClientRect(),
      aoLado,
    )
    style.left = `${x}px`
    style.top = `${y}px`
    // Over the dialog whose control it explains.
    style.zIndex = alvo.closest('.veu') ? '41' : ''
  }, [alvo])

  return (
    alvo && (
      // Screen readers have the same words as the control's name or description.
      <div key={alvo.dataset.dica} ref={balao} className="dica" aria-hidden="true">
        {alvo.dataset.dica}
      </div>
    )
  )
}

/** Tells which control's balloon is to be seen; answers the function that ends it. */
function vigiar(mostrar: (alvo: HTMLElement | null) => void): () => void {
  let atual: HTMLElement | null = null
  let espera = 0
  const esconder = () => {
    clearTimeout(espera)
    mostrar(null)
  }
  const esperar = () => {
    esconder()
    if (atual) espera = window.setTimeout(() => atual?.isConnected && mostrar(atual), ESPERA_MS)
  }
  const ir = (elemento: EventTarget | null) => {
    const alvo = elemento instanceof Element ? elemento.closest<HTMLElement>('[data-dica]') : null
    if (alvo === atual) return
    atual = alvo
    esperar()
  }

  const fim = new AbortController()
  const quando = <T extends keyof DocumentEventMap>(tipo: T, escuta: (evento: DocumentEventMap[T]) => void) =>
    document.addEventListener(tipo, escuta, { capture: true, signal: fim.signal })
  quando('pointerover', evento => ir(evento.target))
  quando('pointerout', evento => evento.relatedTarget || ir(null))
  quando(
    'focusin',
    ({ target }) => target instanceof Element && target.matches(':focus-visible') && ir(target),
  )
  quando('focusout', () => ir(null))
  // The control stays the current one, so that its balloon doesn't come back after the press.
  quando('pointerdown', esconder)
  quando('keydown', esconder)
  quando('scroll', ({ target }) => target instanceof Node && target.contains(atual) && esperar())
  return () => {
    fim.abort()
    esconder()
  }
}
