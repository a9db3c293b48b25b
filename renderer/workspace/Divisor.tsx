import { type KeyboardEvent, type PointerEvent, useState } from 'react'
import { CHAT_MAX, CHAT_MIN, CHAT_PADRAO } from '../../shared/larguraDoChat'
import { useObservavel } from '../observavel'
import { guardarLargura, larguraDoChat, larguraPossivel } from './largura'

const PASSO = 16

/** Between conversation and preview. */
export function Divisor() {
  // A window made narrower shows less than the person chose.
  const atual = larguraPossivel(useObservavel(larguraDoChat), window.innerWidth)
  /** Where the chat column begins, while the pointer holds the divider. */
  const [inicio, setInicio] = useState<number | null>(null)

  const mudar = (pedida: number) => larguraDoChat.mudar(larguraPossivel(pedida, window.innerWidth))

  function pegar(evento: PointerEvent<HTMLHRElement>) {
    evento.currentTarget.setPointerCapture(evento.pointerId)
    setInicio(evento.currentTarget.getBoundingClientRect().left - atual)
  }
  function soltar() {
    setInicio(null)
    guardarLargura()
  }
  function tecla(evento: KeyboardEvent) {
    const pedida = {
      ArrowLeft: atual - PASSO,
      ArrowRight: atual + PASSO,
      Home: CHAT_MIN,
      End: CHAT_MAX,
    }[evento.key]
    if (pedida === undefined) return
    evento.preventDefault()
    mudar(pedida)
  }

  return (
    <hr
      className="divisor"
      aria-orientation="vertical"
      aria-label="largura da coluna do chat"
      aria-valuenow={atual}
      aria-valuemin={CHAT_MIN}
      aria-valuemax={CHAT_MAX}
      tabIndex={0}
      data-arrastando={inicio !== null || undefined}
      onPointerDown={pegar}
      onPointerMove={evento => inicio !== null && mudar(evento.clientX - inicio)}
      onLostPointerCapture={soltar}
      // The keyboard's focus stays where the person was writing.
      onMouseDown={evento => evento.preventDefault()}
      onDoubleClick={() => {
        mudar(CHAT_PADRAO)
        guardarLargura()
      }}
      onKeyDown={tecla}
      // An arrow that is held moves many times and is stored once.
      onKeyUp={guardarLargura}
    />
  )
}
