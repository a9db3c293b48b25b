import { useEffect } from 'react'
import { focarTitulo } from '../../base/controles/foco'

/** Shown with each new screen: the focus goes to its title. */
export function Chegada() {
  useEffect(() => {
    // The screen may have put the focus somewhere better by itself. An element that still has it but lies beside the body is
    // the view of the site that was left.
    const { activeElement, body } = document
    if (activeElement === body || !body.contains(activeElement)) focarTitulo()
  }, [])
  return null
}
