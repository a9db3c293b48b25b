import { type KeyboardEvent, type PointerEvent, useState } from 'react'
import './separador.css'

const PASSO = 16

type Props = {
  nome: string
  className: string
  /** Between two columns it resizes the left one, and otherwise what lies below it. */
  vertical?: boolean
  valor: number
  min: number
  max: number
  /** What is seen by now, where that may be less than the person chose. */
  medir?: (separador: Element) => number
  onMudar: (pedido: number) => void
  /** The movement has come to its end. */
  onSoltar: () => void
  onDoubleClick?: () => void
}

/** An edge that the person moves, with the pointer or the arrow keys. */
export function Separador(props: Props) {
  const { nome, className, vertical = false, valor, min, max, medir = () => valor } = props
  const { onMudar, onSoltar, onDoubleClick } = props
  /** What the pointer's place has to be added to, while it holds the edge. */
  const [base, setBase] = useState<number | null>(null)
  const lugar = ({ clientX, clientY }: PointerEvent) => (vertical ? clientX : -clientY)

  function pegar(evento: PointerEvent<HTMLHRElement>) {
    evento.currentTarget.setPointerCapture(evento.pointerId)
    setBase(medir(evento.currentTarget) - lugar(evento))
  }
  function soltar() {
    setBase(null)
    onSoltar()
  }
  function tecla(evento: KeyboardEvent<HTMLHRElement>) {
    const atual = medir(evento.currentTarget)
    const pedido = {
      [vertical ? 'ArrowLeft' : 'ArrowDown']: atual - PASSO,
      [vertical ? 'ArrowRight' : 'ArrowUp']: atual + PASSO,
      Home: min,
      End: max,
    }[evento.key]
    if (pedido === undefined) return
    evento.preventDefault()
    onMudar(pedido)
  }

  return (
    <hr
      className={`separador ${className}`}
      aria-orientation={vertical ? 'vertical' : 'horizontal'}
      aria-label={nome}
      aria-valuenow={valor}
      aria-valuemin={min}
      aria-valuemax={max}
      tabIndex={0}
      data-arrastando={base !== null || undefined}
      onPointerDown={pegar}
      onPointerMove={evento => base !== null && onMudar(base + lugar(evento))}
      onLostPointerCapture={soltar}
      // The keyboard's focus stays where the person was.
      onMouseDown={evento => evento.preventDefault()}
      onDoubleClick={onDoubleClick}
      onKeyDown={tecla}
      // An arrow that is held moves many times and ends once.
      onKeyUp={onSoltar}
    />
  )
}
