// What the person changes in a lead's message. Each letter is kept, and a campaign doesn't send what is still being typed.
import { type Canal, novaAbordagem } from '../../../shared/mensagem'
import { mudarLead } from '../leads/leads'

/** Each letter that is typed is a change, and each write takes the whole base. */
const GUARDAR_MS = 2_000
/** Whoever has typed a moment ago hasn't finished. */
const SOSSEGO_MS = 60_000

let ultima = { id: '', quando: Number.NEGATIVE_INFINITY }

export async function guardarAbordagem(id: string, canal: Canal, texto: string): Promise<void> {
  if (canal === 'whatsapp') ultima = { id, quando: performance.now() }
  await mudarLead(id, lead => ({ ...lead, ...novaAbordagem(canal, texto) }), GUARDAR_MS)
}

/** Whether the person is at work on what this lead gets on WhatsApp. */
export const estaCorrigindo = (id: string): boolean =>
  id === ultima.id && performance.now() - ultima.quando < SOSSEGO_MS
