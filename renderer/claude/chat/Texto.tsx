import { memo, useLayoutEffect, useRef } from 'react'

/** The lines of a text, each with its line break. */
const emLinhas = (texto: string) => texto.trim().match(/[^\n]*\n|[^\n]+/g) ?? []

/**
 * What the agent says, as plain text. Each line is a block of its own, so that while text arrives only the last one is
 * laid out again, and a screen reader hears each line once, when it is complete.
 */
export const Texto = memo(({ text, fechado }: { text: string; fechado: boolean }) => {
  const linhas = emLinhas(text)
  // A guess at the height, near enough for the scroll bar until the text has been on the screen.
  const altura = { containIntrinsicHeight: `auto ${Math.round(text.length * 0.4)}px` }
  return (
    <div className="fluxo-agente" style={fechado ? altura : undefined}>
      {linhas.map((linha, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines are only ever added at the end
        <Linha key={i} texto={linha} cresce={!fechado && i === linhas.length - 1} />
      ))}
    </div>
  )
})

/** New text is appended to the old one instead of replacing it, which would undo what the person is selecting there. */
const Linha = memo(({ texto, cresce }: { texto: string; cresce: boolean }) => {
  const linha = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const escrita = (linha.current!.firstChild ?? linha.current!.appendChild(new Text())) as Text
    escrita.appendData(texto.slice(escrita.length))
  }, [texto])
  return <div ref={linha} className={cresce ? 'fluxo-cresce' : undefined} aria-hidden={cresce || undefined} />
})
