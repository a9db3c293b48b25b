// What an agent is asked, and what has come of it so far.
import { randomUUID } from 'node:crypto'
import type { SDKUserMessage } from '@anthropic-ai/claude-agent-sdk'

export type Conteudo = SDKUserMessage['message']['content']

/** What the agent is to do with a message. */
export interface Tarefa {
  /** What the site's history calls it. */
  rotulo: string
  /** The agent draws for the Studio, and leaves the site as it is. */
  desenha: boolean
}

export interface Mensagem {
  conteudo: Conteudo
  /** The person's own words, which they get back when nothing comes of them; empty for what they didn't write. */
  pedido: string
  tarefa: Tarefa
}

/** What the agent was given and hasn't answered. Without a message, it is at work because a helper has reported to it. */
export type Turno = (
  | { comecou: false; mensagem: Mensagem }
  | { comecou: true; mensagem: Mensagem | null }
) & {
  /** Set once it was told to stop; when this runs out, the agent is ended by force. */
  parando?: NodeJS.Timeout
  /** The person has had a word in answer. */
  respondido?: boolean
  /** The person was told that no answer comes. */
  esperando?: boolean
}

export const daPessoa = ({ conteudo: content }: Pick<Mensagem, 'conteudo'>): SDKUserMessage => ({
  type: 'user',
  message: { role: 'user', content },
  parent_tool_use_id: null,
  uuid: randomUUID(), // Without one, no result says which message it answers.
})

/** What the person would have to write again if the turn ended now. */
export function semResposta({ comecou, mensagem, parando, respondido, esperando }: Turno): Mensagem | null {
  // Who stops a turn before it begins, or while it only waits, wants to try again. Who stops any other wants something else.
  return respondido || (parando && comecou && !esperando) ? null : mensagem
}
