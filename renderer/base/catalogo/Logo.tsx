import { useEffect, useRef, useState } from 'react'
import type { Monograma } from '../../../shared/registros/catalogo'
import './logo.css'

type Props = {
  url: string | null
  /** Stands there until the logo comes, and in its place when there is none. */
  mono: Monograma
}

/** A logo from the outside. It is asked for when it comes into sight: a catalog has hundreds. */
export function Logo({ url, mono: { letras, matiz } }: Props) {
  const lugar = useRef<HTMLSpanElement>(null)
  const [logo, setLogo] = useState<string | null>(null)

  useEffect(() => {
    setLogo(null)
    if (!url) return
    let atual = true
    const olho = new IntersectionObserver(([entrada]) => {
      if (!entrada?.isIntersecting) return
      olho.disconnect()
      mivo.catalogo.logo(url, null).then(
        lido => atual && setLogo(lido),
        () => {},
      )
    })
    olho.observe(lugar.current!)
    return () => {
      atual = false
      olho.disconnect()
    }
  }, [url])

  return (
    <span
      ref={lugar}
      className="logo-do-catalogo"
      style={{ '--matiz': matiz } as React.CSSProperties}
      aria-hidden="true"
    >
      {logo ? <img src={logo} alt="" /> : letras}
    </span>
  )
}
