import { useState } from 'react'
import { Botao } from '../../base/controles/Botao'

type Props = { children: string; onExcluir: () => Promise<unknown> }

/** The button waits for the deletion: a second press would take what comes next, where it is just like the first. */
export function BotaoExcluir({ children, onExcluir }: Props) {
  const [excluindo, setExcluindo] = useState(false)
  async function excluir() {
    setExcluindo(true)
    await onExcluir()
    setExcluindo(false)
  }
  return (
    <Botao tom="perigo" ocupado={excluindo} onClick={excluir}>
      {children}
    </Botao>
  )
}
