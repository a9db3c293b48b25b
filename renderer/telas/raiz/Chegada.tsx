import { useEffect } from 'react'
import { focarTitulo } from '../../base/controles/foco'

/** Somewhere new: the focus goes to its title. */
export function Chegada() {
  useEffect(() => {
    // The screen may have put the focus somewhere better by itself. The view of a site that was left lies beside the body.
    const { activeElement, body } = document
    if (activeElement === body || !body.contains(activeElement)) focarTitulo()
  }, [])
  return null
}
