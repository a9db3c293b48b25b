import { useEffectEvent, useLayoutEffect, useMemo, useRef } from 'react'
import type { Medida, Retrato } from './pecaViva'
import './miniatura.css'

type Props = Pick<Retrato, 'markup' | 'css'> &
  Partial<Pick<Retrato, 'ajuste' | 'encaixe' | 'dePerto'>> & {
    /** How high the box is, in pixels. */
    altura?: number
    /** Called with the size of a UI piece each time that it's put in place. */
    onMedida?: (medida: Medida) => void
  }

/** The code that cleans and draws pieces is loaded with the first of them. */
let pecaViva: typeof import('./pecaViva') | undefined

/**
 * A piece, live. Made to fit its box, it's only a picture: the control around it has the name and takes the
 * clicks. At real size it can be tried.
 */
export function MiniaturaAsset(props: Props) {
  const { markup, css, altura = 96, ajuste = 'pagina', encaixe = 'cabe', dePerto, onMedida } = props
  const lugar = useRef<HTMLDivElement>(null)
  const aoMedir = useEffectEvent((medida: Medida) => onMedida?.(medida))

  useLayoutEffect(() => {
    const apresentar = () =>
      pecaViva!.apresentar(lugar.current!, { markup, css, ajuste, encaixe, dePerto }, aoMedir)
    if (pecaViva) return apresentar()
    let saiu = false
    let parar: (() => void) | undefined
    void import('./pecaViva').then(vinda => {
      pecaViva = vinda
      if (!saiu) parar = apresentar()
    })
    return () => {
      saiu = true
      parar?.()
    }
  }, [markup, css, ajuste, encaixe, dePerto])

  const soParaVer = encaixe === 'cabe'
  return (
    <div
      className="miniatura-viva"
      style={{ '--altura': `${altura}px` } as React.CSSProperties}
      data-encaixe={encaixe}
      aria-hidden={soParaVer}
    >
      <div ref={lugar} tabIndex={soParaVer ? -1 : undefined} />
    </div>
  )
}

/** How high a bar an element is worth, in pixels, and how wide, in percent. */
const PESO: readonly (readonly [elemento: RegExp, altura: number, largura: number])[] = [
  [/^h1$/, 13, 78],
  [/^h2$/, 11, 62],
  [/^h[34]$/, 9, 48],
  [/^(img|figure|picture|video)$/, 34, 100],
  [/^(button|a)$/, 10, 26],
  [/^(ul|ol|li)$/, 6, 70],
  [/^(p|span)$/, 6, 92],
]
const SEM_NADA: typeof PESO = [
  [/./, 10, 70],
  [/./, 6, 90],
]
const MAX_BARRAS = 7

function barrasDe(html: string): typeof PESO {
  const barras = []
  for (const [, elemento = ''] of html.matchAll(/<([a-z]\w*)/gi)) {
    const barra = PESO.find(([qual]) => qual.test(elemento.toLowerCase()))
    if (barra) barras.push(barra)
    if (barras.length === MAX_BARRAS) break
  }
  return barras.length ? barras : SEM_NADA
}

/** What a saved block is made of, as grey bars: its pictures lie in the site that it comes from. */
export function MiniaturaBloco({ html, altura = 96 }: { html: string; altura?: number }) {
  const barras = useMemo(() => barrasDe(html), [html])
  return (
    <div className="miniatura-barras" style={{ height: altura }} aria-hidden="true">
      {barras.map(([, alta, larga], i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never move
        <div key={i} style={{ height: alta, width: `${larga}%` }} />
      ))}
    </div>
  )
}
