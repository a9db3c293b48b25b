/*
 * Joins the parts of the composer and wires each to where its values live, keeping no state of its
 * own. Model and force are both written through the site's `ajustes.mudar`, and whether the meter
 * is unfolded goes to the application's settings. A command's text reaches the field by way of the
 * project's id, not through a prop of the field.
 */
import type { ProjectSummary } from '../../../shared/registros/sites'
import { mudarAjustes, useAjustes } from '../../aplicativo/ajustes/ajustes'
import type { Conversa } from '../chat/conversa'
import { BarraChat } from './BarraChat'
import { CaixaDoChat } from './CaixaDoChat'
import { porNaCaixa } from './caixa'
import { MedidorDoPlano } from './MedidorDoPlano'
import { SeletorDeForca } from './SeletorDeForca'
import type { AjustesDoSite } from './useAjustesDoSite'
import { useUsoDoPlano } from './useUsoDoPlano'
import './compositor.css'

type Props = {
  projeto: ProjectSummary
  conversa: Conversa
  /**
   * The settings of this one site, such as model, force and budget. Those of `useAjustes` below
   * belong to the whole application.
   */
  ajustes: AjustesDoSite
  /**
   * Disables the field and the force slider. The buttons of the bar still work.
   */
  semCredencial: boolean
  /** In the edit mode only the chat box and its button are left. */
  modoEdicao: boolean
  onPainel: (qual: 'conexoes' | 'skills' | 'editar') => void
}

/** The bottom of the chat column: what the next message costs and may do, the message itself, and what is left. */
export function Compositor({ projeto, conversa, ajustes, semCredencial, modoEdicao, onPainel }: Props) {
  // The defaults hold while there are no settings at all, and also for a single one that is
  // undefined: the cost is shown and the meter is folded.
  const { mostrarCusto = true, sessaoAberta = false } = useAjustes() ?? {}
  // Read once here because two parts need it: the bar takes the plan's name for its list of
  // models, the meter takes the rest. As a hook it has to run in the edit mode too, where neither
  // is drawn.
  const uso = useUsoDoPlano(projeto.id)
  return (
    <div className="compositor">
      {!modoEdicao && (
        <>
          <BarraChat
            projeto={projeto}
            contexto={conversa.contexto}
            modelo={ajustes.model}
            onModelo={model => ajustes.mudar({ model })}
            plano={uso?.plano ?? null}
            onPrompt={texto => porNaCaixa(projeto.id, texto)}
            custo={ajustes.gastoUsd}
            teto={ajustes.budgetUsd}
            mostrarCusto={mostrarCusto}
            onPainel={onPainel}
          />
          <SeletorDeForca
            forca={ajustes.forca}
            onForca={forca => ajustes.mudar({ forca })}
            desabilitado={semCredencial}
          />
        </>
      )}
      <CaixaDoChat conversa={conversa} semCredencial={semCredencial} />
      {!modoEdicao && (
        <MedidorDoPlano
          uso={uso}
          aberto={sessaoAberta}
          onAberto={sessaoAberta => mudarAjustes({ sessaoAberta })}
        />
      )}
    </div>
  )
}
