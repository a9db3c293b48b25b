import { Observavel } from '../observavel'

const caixas = new Map<string, Observavel<string>>()

/** The chat box of a site. What was typed and not sent is there again when the person comes back. */
export function caixaDe(projectId: string): Observavel<string> {
  const caixa = caixas.get(projectId) ?? new Observavel('')
  caixas.set(projectId, caixa)
  return caixa
}

/** How every prepared text gets into the chat box: an empty one takes it, otherwise it follows after a blank line. */
export function porNaCaixa(projectId: string, texto: string): void {
  const caixa = caixaDe(projectId)
  caixa.mudar(caixa.valor ? `${caixa.valor}\n\n${texto}` : texto)
}

/** Back where it was written, before what was typed meanwhile. */
export function devolver(projectId: string, texto: string): void {
  const caixa = caixaDe(projectId)
  caixa.mudar([texto, caixa.valor].filter(Boolean).join('\n\n'))
}

/** A request may come to nothing when the person has long gone to another site. */
export function acompanharDevolvidos(): void {
  mivo.agent.onEvent(evento => {
    if (evento.type === 'devolvido') devolver(evento.projectId, evento.texto)
  })
}
