import type { ProjectSummary } from '../../shared/registros/sites'
import type { Conversa } from '../chat/conversa'
import { Painel } from '../controles/Painel'

type Props = {
  projeto: ProjectSummary
  /** Its cards that the terminal waits for stand here too. */
  conversa: Conversa
  /** Puts a text into the chat box and closes the panel. */
  onPrompt: (texto: string) => void
  onFechar: () => void
}

export const PainelFerramentas = ({ onFechar }: Props) => (
  <Painel titulo="ferramentas" subtitulo="fotos do cliente, link de aprovação e terminal" onFechar={onFechar}>
    {null}
  </Painel>
)
