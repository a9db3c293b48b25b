import { type ReactNode, useId } from 'react'
import { enxuto } from '../../../shared/formatos'
import { Botao } from '../../base/controles/Botao'
import { Busca } from '../../base/controles/Campos'
import { IconeFiltro } from '../../base/controles/icones'
import { Flutuante } from '../../base/controles/Menu'

type Props = {
  valor: string
  onValor: (valor: string) => void
  placeholder: string
  /** How many filters are in force. */
  ligados: number
  /** The filters. */
  children: ReactNode
}

/**
 * A search with its filters behind a button. The browser itself closes them, on Escape and on a press elsewhere. They lie over all
 * else, balloons too, so that their hints are the system's own.
 */
export function BarraBusca({ valor, onValor, placeholder, ligados, children }: Props) {
  const id = useId()
  return (
    <search className="fila barra-busca">
      <Busca placeholder={placeholder} valor={valor} onMudar={onValor} />
      <Botao tom="quieto" className="barra-busca-filtros" data-ligados={ligados > 0} popoverTarget={id}>
        <IconeFiltro />
        filtros
        {ligados > 0 && <small>{ligados}</small>}
      </Botao>
      <div id={id} popover="auto" className="barra-busca-painel">
        <Flutuante>{children}</Flutuante>
      </div>
    </search>
  )
}

export type Opcao = { id: string; rotulo: string; quantas?: number; dica?: string }

type PropsDoGrupo = {
  rotulo: string
  dica?: string
  opcoes: readonly Opcao[]
  atual: string
  onEscolher: (id: string) => void
}

export const Grupo = ({ rotulo, dica, opcoes, atual, onEscolher }: PropsDoGrupo) => (
  <fieldset className="grupo" aria-label={dica ?? rotulo}>
    <p className="menu-titulo miudo" title={dica}>
      {rotulo}
    </p>
    {opcoes.map(opcao => (
      <button
        key={opcao.id}
        type="button"
        aria-pressed={opcao.id === atual}
        title={opcao.dica}
        onClick={() => onEscolher(opcao.id)}
      >
        {opcao.rotulo}
        {opcao.quantas !== undefined && <small>{enxuto(opcao.quantas)}</small>}
      </button>
    ))}
  </fieldset>
)
