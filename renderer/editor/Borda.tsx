import { type KeyboardEvent, type PointerEvent, useState } from 'react'

const ALTURA_MIN = 120
const ALTURA_MAX = 620
const ALTURA_PADRAO = 208
const ONDE = 'mivo.estrutura.altura'

const alturaPossivel = (pedida: number) => Math.min(Math.max(Math.round(pedida), ALTURA_MIN), ALTURA_MAX)

/** How high the person wants the structure below the editor's fields. */
export function lerAltura(): number {
  const guardada = Number(localStorage.getItem(ONDE))
  return guardada >= ALTURA_MIN ? alturaPossivel(guardada) : ALTURA_PADRAO
}

const guardarAltura = (altura: number): void => localStorage.setItem(ONDE, `${altura}`)

const PASSO = 16

type Props = { altura: number; onMudar: (altura: number) => void }

/** The upper edge of the structure. */
export function Borda({ altura, onMudar }: Props) {
  /** Where the lower edge lies, while the pointer holds this one. */
  const [pe, setPe] = useState<number | null>(null)
  // A low window shows less than the person chose, and a change begins with what is seen.
  const visivel = ({ currentTarget }: { currentTarget: Element }) => currentTarget.parentElement!.offsetHeight

  function pegar(evento: PointerEvent<HTMLHRElement>) {
    evento.currentTarget.setPointerCapture(evento.pointerId)
    setPe(evento.clientY + visivel(evento))
  }
  function soltar() {
    setPe(null)
    guardarAltura(altura)
  }
  function tecla(evento: KeyboardEvent<HTMLHRElement>) {
    const pedida = {
      ArrowUp: visivel(evento) + PASSO,
      ArrowDown: visivel(evento) - PASSO,
      Home: ALTURA_MIN,
      End: ALTURA_MAX,
    }[evento.key]
    if (pedida === undefined) return
    evento.preventDefault()
    const nova = alturaPossivel(pedida)
    onMudar(nova)
    guardarAltura(nova)
  }

  return (
    <hr
      className="estrutura-borda"
      aria-label="altura da estrutura"
      aria-valuenow={altura}
      aria-valuemin={ALTURA_MIN}
      aria-valuemax={ALTURA_MAX}
      tabIndex={0}
      data-arrastando={pe !== null || undefined}
      onPointerDown={pegar}
      onPointerMove={evento => pe !== null && onMudar(alturaPossivel(pe - evento.clientY))}
      onLostPointerCapture={soltar}
      // The keyboard's focus stays in the field where the person was.
      onMouseDown={evento => evento.preventDefault()}
      onKeyDown={tecla}
    />
  )
}
