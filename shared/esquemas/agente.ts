// The conversation with the agent, the person's answers to its approval cards, and commands typed by the person.
import { id, ProjectIdSchema } from './base'
import { objeto, texto, um, umDestes } from './tipos'

const projectId = ProjectIdSchema

export const SendMessageSchema = objeto({ projectId, text: texto(1, 100_000) })

export const ApprovalRespondSchema = objeto({
  id,
  answer: umDestes(objeto({ kind: um('allow'), scope: um('once', 'session') }), objeto({ kind: um('deny') })),
})

export const TerminalSchema = objeto({ projectId, comando: texto(1, 2_000) })
