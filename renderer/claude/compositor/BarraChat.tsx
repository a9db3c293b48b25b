/*
 * Draws the bar's buttons and, over them, at most one open box: the model menu, the command menu
 * or the context panel. Which one is open is the only state kept in the bar. The model, the cost
 * and the context come in through the props, and what the person picks goes out through the
 * callbacks. A pick closes the box before it is passed on. The box also closes itself, through
 * listeners on the window that last only while it is mounted.
 */
import { type ReactNode, useEffect, useState } from 'react'
import type { Modelo, ModeloId } from '../../../shared/modelos'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { avisar } from '../../base/avisos/avisos'
import { Chip } from '../../base/controles/Botao'
import { IconeConexoes, IconeEditar, IconeSkills } from '../../base/controles/icones'
import { Menu } from '../../base/controles/Menu'
import { type Observavel, useObservavel } from '../../base/observavel'
import type { ContextoMedido } from '../chat/conversa'
import { CirculoDeContexto, Contexto } from './Contexto'
import { COMANDOS, type Comando } from './comandos'
import { textoDoCusto } from './medidas'
import { modelosDoPlano, nomeDoModelo } from './modelos'
import './barra-chat.css'

type Props = {
  projeto: ProjectSummary
  /**
   * Handed over as the observable and not as its value, so that the bar itself listens and a new
   * measurement needs no new drawing of the parent.
   */
  contexto: Observavel<ContextoMedido | null>
  modelo: ModeloId
  onModelo: (id: ModeloId) => void
  /** The account's plan, if it has one. */
  plano: string | null
  /**
   * Gets the text of a command for the field. Sending it stays a step of its own.
   */
  onPrompt: (texto: string) => void
  custo: number
  teto: number | null
  mostrarCusto: boolean
  onPainel: (qual: 'conexoes' | 'skills' | 'editar') => void
}

/**
 * One value instead of three flags, so two boxes can't be open together. In the state, null stands
 * for none.
 */
type Qual = 'modelo' | 'comandos' | 'contexto'

/**
 * Two rows of buttons. The upper one has what changes the next message, the lower one what the agent can reach and how the
 * conversation stands.
 */
export function BarraChat(props: Props) {
  const { projeto, modelo, onModelo, plano, onPrompt, custo, teto, mostrarCusto, onPainel } = props
  // Null as long as nothing has been measured. The circle then gets null tokens and shows a dash,
  // and its undefined limit makes it fall back on its own default.
  const contexto = useObservavel(props.contexto)
  const [aberto, setAberto] = useState<Qual | null>(null)
  const fechar = () => setAberto(null)
  // Makes the click handler of one button. With 'modelo' open, a click on the same button gives
  // null and closes it, while a click on "comandos" goes straight to that menu without a closed
  // state in between.
  const alternar = (qual: Qual) => () => setAberto(aberto === qual ? null : qual)

  // The notice takes its name from the chosen item and not from the `modelo` prop, which still
  // holds the earlier choice while this runs.
  function escolherModelo({ id, nome }: Modelo) {
    fechar()
    onModelo(id)
    avisar(`modelo agora é ${nome}`, 'ok', 'modelo')
  }
  // The menu items are the commands spread with a `nome` added from `rotulo`, so the chosen item
  // still carries the `texto` that is needed here.
  function escolherComando({ texto }: Comando) {
    fechar()
    onPrompt(texto)
  }

  return (
    <div className="barra-chat">
      <div className="barra-chat-linha">
        <Chip dica="modelo do agente" aberto={aberto === 'modelo'} onClick={alternar('modelo')}>
          <i className="barra-chat-ponto" />
          {nomeDoModelo(modelo)}
        </Chip>
        <Chip aberto={aberto === 'comandos'} onClick={alternar('comandos')}>
          comandos
        </Chip>
      </div>
      <div className="barra-chat-linha barra-chat-alcance">
        <Chip
          aria-label="conexões"
          dica="conexões — o que o agente pode alcançar fora da pasta"
          onClick={() => onPainel('conexoes')}
        >
          <IconeConexoes />
        </Chip>
        <Chip
          aria-label="skills"
          dica="skills — o que o agente sabe fazer neste projeto"
          onClick={() => onPainel('skills')}
        >
          <IconeSkills />
        </Chip>
        <Chip
          aria-label="editar"
          dica="editar — seções e elementos do site"
          onClick={() => onPainel('editar')}
        >
          <IconeEditar />
        </Chip>
        <span className="barra-chat-vao" />
        <CirculoDeContexto
          tokens={contexto?.tokens ?? null}
          limite={contexto?.limite}
          ativo={aberto === 'contexto'}
          onClick={alternar('contexto')}
        />
        {mostrarCusto && (
          <span className="barra-chat-custo mono" data-dica="custo acumulado neste projeto">
            {textoDoCusto(custo, teto)}
          </span>
        )}
      </div>
      {aberto && (
        <Sobreposto lado={aberto === 'contexto' ? 'direita' : 'esquerda'} onFechar={fechar}>
          {aberto === 'modelo' && (
            <Menu
              nome="modelo do agente"
              titulo="o modelo nunca muda sozinho — é o seu dinheiro"
              itens={modelosDoPlano(plano).map(um => ({ ...um, atual: um.id === modelo }))}
              onEscolher={escolherModelo}
            />
          )}
          {aberto === 'comandos' && (
            <Menu
              nome="comandos"
              titulo="preenchem o campo — não enviam sozinhos"
              itens={COMANDOS.map(comando => ({ ...comando, nome: comando.rotulo }))}
              onEscolher={escolherComando}
            />
          )}
          {aberto === 'contexto' && <Contexto projeto={projeto} medido={contexto} />}
        </Sobreposto>
      )}
    </div>
  )
}

type PropsDoSobreposto = { lado: 'esquerda' | 'direita'; onFechar: () => void; children: ReactNode }

/** A box that opens upwards over the conversation: to the side, the site would cover it. */
function Sobreposto({ lado, onFechar, children }: PropsDoSobreposto) {
  // Everything is heard on the window, because the press, the focus or the key that closes the box
  // may come from anywhere in the page.
  useEffect(() => {
    const fim = new AbortController()
    const { signal } = fim
    // Inside means the whole bar, not just the box. If a press on the button of the open box
    // counted as outside, it would close the box, and the click that follows would find nothing
    // open and open it again.
    const fora = ({ target }: Event) => {
      if (!(target as Element).closest('.barra-chat')) onFechar()
    }
    // Escape is used up here: it closes the box and goes no further. Other keys pass untouched to
    // the menu or panel inside.
    const tecla = (evento: KeyboardEvent) => {
      if (evento.key !== 'Escape') return
      evento.stopPropagation()
      onFechar()
    }
    window.addEventListener('pointerdown', fora, { signal })
    // Moving on with Tab makes no pointer event, so focus that lands outside the bar has to close
    // the box too.
    window.addEventListener('focusin', fora, { signal })
    // The capture phase lets the window see the key before any element in the page does. Without
    // it, stopPropagation would come too late to keep Escape from their handlers.
    window.addEventListener('keydown', tecla, { signal, capture: true })
    // A press in an embedded frame or in another window makes no pointerdown here, but it takes
    // the focus from this window. Blur doesn't bubble, so fields that lose the focus within the
    // page don't set this off.
    window.addEventListener('blur', onFechar, { signal })
    // A single abort takes off all four listeners, both when the box goes and before the effect
    // runs again for another `onFechar`.
    return () => fim.abort()
  }, [onFechar])
  return <div className={`barra-chat-sobreposto barra-chat-${lado}`}>{children}</div>
}
