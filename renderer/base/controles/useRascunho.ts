import { type KeyboardEvent, useRef, useState } from 'react'
import { useAoSair } from './aoSair'

type Texto = HTMLInputElement | HTMLTextAreaElement

/**
 * A text field keeps what is typed until the person leaves it, by whatever way, or presses Enter. `guardar` answers whether
 * the text was taken: one that wasn't stays, to be mended. What the site's file says now never takes its place.
 */
export function useRascunho(valor: string, guardar: (texto: string) => boolean | Promise<boolean>) {
  /** Null while the field shows what is stored. */
  const [texto, setTexto] = useState<string | null>(null)
  const [naoGuardado, setNaoGuardado] = useState<string | null>(null)
  const recusado = texto !== null && texto === naoGuardado
  const aCaminho = useRef<string>(null)

  const desistir = () => setTexto(null)

  async function deixar() {
    if (texto === null || texto === aCaminho.current) return
    // While another text is on its way, the old one is a change as well.
    if (texto === valor && aCaminho.current === null) return desistir()
    aCaminho.current = texto
    const guardado = await guardar(texto)
    if (aCaminho.current === texto) aCaminho.current = null
    setNaoGuardado(guardado ? null : texto)
    // Whoever has gone on typing keeps that.
    if (guardado) setTexto(atual => (atual === texto ? null : atual))
  }
  // A refusal has been told already.
  const sair = () => void (recusado || deixar())
  useAoSair(sair)

  return {
    /** Null unless something was typed. */
    texto,
    /** Takes away what was typed, where another control says what holds. */
    desistir,
    campo: {
      value: texto ?? valor,
      'aria-invalid': recusado || undefined,
      onChange: ({ target }: { target: Texto }) => setTexto(target.value),
      onBlur: sair,
      onKeyDown: (evento: KeyboardEvent<Texto>) => {
        if (evento.key === 'Escape') desistir()
        if (evento.key !== 'Enter') return
        evento.preventDefault()
        void deixar()
      },
    },
  }
}
