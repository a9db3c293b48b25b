import type { ForcaId } from '../../shared/forca'
import type { ModeloId } from '../../shared/modelos'
import type { ProjectSummary } from '../../shared/registros/sites'
import { mudarAjustes, useAjustes } from '../ajustes/ajustes'
import type { Conversa } from '../chat/conversa'
import type { Observavel } from '../observavel'
import { BarraChat } from './BarraChat'
import { CaixaDoChat } from './CaixaDoChat'
import { porNaCaixa } from './caixa'
import { Medidor } from './Medidor'
import { SeletorDeForca } from './SeletorDeForca'
import { useUso } from './useUso'
import './compositor.css'

type Props = {
  projeto: ProjectSummary
  conversa: Conversa
  caixa: Observavel<string>
  semCredencial: boolean
  /** Leaves only the box and its button. */
  modoEdicao: boolean
  modelo: ModeloId
  onModelo: (id: ModeloId) => void
  forca: ForcaId
  onForca: (id: ForcaId) => void
  /** Spent on this site, in dollars. */
  custo: number
  teto: number | null
  onPainel: (qual: 'conexoes' | 'skills' | 'editar') => void
}

/** The bottom of the chat column: what the next message costs and may do, the message itself, and what is left. */
export function Compositor(props: Props) {
  const { projeto, conversa, caixa, semCredencial, modoEdicao } = props
  const { mostrarCusto = true, sessaoAberta = false } = useAjustes() ?? {}
  const uso = useUso(projeto.id)
  return (
    <div className="compositor">
      {!modoEdicao && (
        <>
          <BarraChat
            projeto={projeto}
            contexto={conversa.contexto}
            modelo={props.modelo}
            onModelo={props.onModelo}
            plano={uso?.plano ?? null}
            onPrompt={texto => porNaCaixa(caixa, texto)}
            custo={props.custo}
            teto={props.teto}
            mostrarCusto={mostrarCusto}
            onPainel={props.onPainel}
          />
          <SeletorDeForca forca={props.forca} onForca={props.onForca} desabilitado={semCredencial} />
        </>
      )}
      <CaixaDoChat conversa={conversa} caixa={caixa} semCredencial={semCredencial} />
      {!modoEdicao && (
        <Medidor uso={uso} aberto={sessaoAberta} onAberto={sessaoAberta => mudarAjustes({ sessaoAberta })} />
      )}
    </div>
  )
}
