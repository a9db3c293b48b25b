import { type CSSProperties, type RefObject, useEffect } from 'react'
import type { AutorDoTemplate, TemplateDeSite } from '../../../shared/registros/templates'
import { vigiarVista } from '../../base/catalogo/vista'
import { useObservavel } from '../../base/observavel'
import { cartaoDe, falta, pedirAutor, voltas } from './autores'
import './autor.css'

/** Who made a template; null until it's known, which is asked while the place is in sight. */
export function useAutor(lugar: RefObject<HTMLElement | null>, id: string): AutorDoTemplate | null {
  const autor = useObservavel(cartaoDe(id))
  const pedir = falta(autor)
  const volta = useObservavel(voltas)
  // biome-ignore lint/correctness/useExhaustiveDependencies: back in a network, those in sight ask again
  useEffect(() => {
    if (!pedir) return
    let desistir = () => {}
    const parar = vigiarVista(lugar.current!, dentro => {
      desistir()
      if (dentro) desistir = pedirAutor(id)
    })
    return () => {
      parar()
      desistir()
    }
  }, [lugar, id, pedir, volta])
  return autor
}

type Props = { template: TemplateDeSite; autor: AutorDoTemplate | null }

/** The author's name, with a photograph or letters as soon as there are any. */
export function CreditoDoAutor({ template, autor }: Props) {
  const nome = template.autor || autor?.nome
  return (
    <span className="autor" data-dica={`feito por ${nome}`}>
      <span
        className="autor-figura"
        style={autor ? ({ '--matiz': autor.matiz } as CSSProperties) : undefined}
        aria-hidden="true"
      >
        {autor?.foto ? <img src={autor.foto} alt="" /> : autor?.letras}
      </span>
      <span className="uma-linha">{nome}</span>
    </span>
  )
}
