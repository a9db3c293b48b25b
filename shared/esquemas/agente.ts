// The conversation with the agent, the person's answers to its approval cards, and commands typed by the person.
import { objeto, textoDe, um, umDestes } from '../leitores'
import { id, ProjectIdSchema } from './base'

const projectId = ProjectIdSchema

export const SendMessageSchema = objeto({ projectId, text: textoDe(1, 100_000) })

export const ApprovalRespondSchema = objeto({
  id,
  answer: umDestes(objeto({ kind: um('allow'), scope: um('once', 'session') }), objeto({ kind: um('deny') })),
})

export const TerminalSchema = objeto({ projectId, comando: textoDe(1, 2_000) })
