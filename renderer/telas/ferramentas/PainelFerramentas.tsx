/*
 * Puts three tools for one site under tabs and mounts just the chosen one. A change of tab
 * therefore drops what a tab keeps locally, such as a half-typed command, while photos, comments
 * and terminal output live on in observables per site.
 */
import { useState } from 'react'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Painel } from '../../base/controles/Painel'
import { useObservavel } from '../../base/observavel'
import type { Conversa } from '../../claude/chat/conversa'
import { AbaFotos } from './AbaFotos'
import { AbaRevisao } from './AbaRevisao'
import { AbaTerminal } from './AbaTerminal'
import { esperandoDe } from './revisao'
import './ferramentas.css'

/**
 * `as const` makes the ids literal types, from which the state of `aba` gets its type. A further
 * tab also needs its own line in the JSX below.
 */
const ABAS = [
  { id: 'fotos', texto: 'fotos' },
  { id: 'revisao', texto: 'link de aprovação' },
  { id: 'terminal', texto: 'terminal' },
] as const

type Props = {
  projeto: ProjectSummary
  /** The conversation, which has the terminal's commands that wait for approval. */
  conversa: Conversa
  /** Puts a text into the chat box and closes the panel. */
  onPrompt: (texto: string) => void
  onFechar: () => void
}

export function PainelFerramentas({ projeto, conversa, onPrompt, onFechar }: Props) {
  const [aba, setAba] = useState<(typeof ABAS)[number]['id']>('fotos')
  // Turns 0 into undefined, so the tab gets no count when nothing waits; 3 stays 3.
  const comentarios = useObservavel(esperandoDe(projeto.id)) || undefined
  // Copies the one entry that gets a count, as `ABAS` is shared by all renders.
  const abas = ABAS.map(uma => (uma.id === 'revisao' ? { ...uma, quantos: comentarios } : uma))
  return (
    <Painel
      titulo="ferramentas"
      subtitulo="fotos do cliente, link de aprovação e terminal"
      abas={{ abas, atual: aba, onTrocar: setAba }}
      onFechar={onFechar}
    >
      {aba === 'fotos' && <AbaFotos projeto={projeto} onPrompt={onPrompt} />}
      {aba === 'revisao' && <AbaRevisao projeto={projeto} onPrompt={onPrompt} />}
      {aba === 'terminal' && <AbaTerminal projeto={projeto} conversa={conversa} />}
    </Painel>
  )
}
