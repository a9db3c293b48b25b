import { useEffect } from 'react'
import { useObservavel } from '../../base/observavel'
import { Conectores } from './Conectores'
import { alternarEmTodos, daMaquina, lerConexoes } from './daMaquina'

/** The connectors of this machine. A switch holds for every site. */
export function BibliotecaDeConexoes() {
  const lidas = useObservavel(daMaquina)
  useEffect(() => void lerConexoes(), [])
  return <Conectores ligadas={lidas?.ativas} onLer={() => lerConexoes()} onAlternar={alternarEmTodos} />
}
