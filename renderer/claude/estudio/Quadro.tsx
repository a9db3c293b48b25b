import { useEffect, useRef, useState } from 'react'
import type { Estudo } from '../../../shared/registros/estudio'
import { vigiarPerto } from '../../base/catalogo/vista'

type Props = { estudo: Estudo; porta: number }

/**
 * A study as on a computer's screen, made smaller as a whole. It is loaded only while it is near what the person sees.
 * Nothing in it takes the pointer or the keyboard: it may be a long page, with fields and links that lead nowhere.
 */
export function Quadro({ estudo: { id, titulo }, porta }: Props) {
  const caixa = useRef<HTMLDivElement>(null)
  const [perto, setPerto] = useState(false)
  useEffect(() => vigiarPerto(caixa.current!, setPerto), [])
  return (
    <div ref={caixa} className="quadro">
      {perto && (
        <iframe
          title={titulo}
          src={`http://127.0.0.1:${porta}/${encodeURIComponent(id)}`}
          sandbox=""
          tabIndex={-1}
          scrolling="no"
        />
      )}
    </div>
  )
}
