import { useLayoutEffect, useRef } from 'react'
import './saida-de-programa.css'

type Props = { texto: string; className?: string }

/** What a program has printed, always at its end. */
export function SaidaDePrograma({ texto, className = '' }: Props) {
  const caixa = useRef<HTMLElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: new text moves the end
  useLayoutEffect(() => {
    caixa.current?.scrollTo(0, caixa.current.scrollHeight)
  }, [texto])
  return (
    <section
      ref={caixa}
      className={`saida-de-programa ${className}`}
      aria-label="saída"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
      tabIndex={0}
    >
      {texto || 'sem saída ainda'}
    </section>
  )
}
