import { iniciais } from '../../../base/controles/iniciais'
import { MARCAS } from './marcas'
import './marcas.css'

/** A connector from elsewhere has no mark here: its name's first letter stands in for it. */
export function LogoMcp({ id, nome }: { id: string; nome: string }) {
  const Marca = MARCAS.get(id)
  return Marca ? (
    <Marca />
  ) : (
    <span className="marca-letra" aria-hidden="true">
      {iniciais(nome, 1)}
    </span>
  )
}
