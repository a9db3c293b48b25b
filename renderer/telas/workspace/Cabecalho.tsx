/*
 * Draws the bar with the way back, the agent's state, the name and the settings button. It decides
 * nothing itself: both buttons call what the parent passed in.
 */
import { Botao, BotaoIcone } from '../../base/controles/Botao'
import { IconeVoltar } from '../../base/controles/icones'
import { Ponto } from '../../base/controles/Sinais'
import { type Observavel, useObservavel } from '../../base/observavel'

type Props = {
  nome: string
  /**
   * Passed as an observable and read in here, so the parent need not hand down a new value
   * whenever the agent starts or stops.
   */
  trabalhando: Observavel<boolean>
  onVoltar: () => void
  onAjustes: () => void
}

/** The chat column's own header. */
export function Cabecalho({ nome, trabalhando, onVoltar, onAjustes }: Props) {
  const ocupado = useObservavel(trabalhando)
  return (
    <header className="chat-cabecalho">
      <BotaoIcone nome="voltar para os sites" onClick={onVoltar}>
        <IconeVoltar />
      </BotaoIcone>
      <Ponto
        tom={ocupado ? 'trabalhando' : 'parado'}
        nome={ocupado ? 'o agente está trabalhando' : 'o agente espera por você'}
      />
      <h1 className="uma-linha">{nome}</h1>
      <Botao tom="quieto" data-dica="ajustes do projeto" onClick={onAjustes}>
        ajustes
      </Botao>
    </header>
  )
}
