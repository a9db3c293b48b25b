import { porSite } from '../../base/observavel'

/** The chat box of a site, with what was typed and not sent. */
export const caixaDe = porSite('')

/** The texts that have been put into chat boxes since the start. */
const preparados = new Set<string>()

/** How every prepared text gets into the chat box: an empty one takes it, otherwise it follows after a blank line. */
export function porNaCaixa(projectId: string, texto: string): void {
  const caixa = caixaDe(projectId)
  preparados.add(texto.trim())
  caixa.mudar(caixa.valor ? `${caixa.valor}\n\n${texto}` : texto)
}

/** What of a message the person has written: all but the prepared texts that stand in it unchanged. */
export function daPessoa(mensagem: string): string {
  // One may begin as another does, so the longest go first.
  const textos = [...preparados].sort((a, b) => b.length - a.length)
  return textos.reduce((resto, texto) => resto.replaceAll(texto, ''), mensagem).trim()
}

/** Gives a text back to the chat box, before what was typed meanwhile. */
export function devolver(projectId: string, texto: string): void {
  const caixa = caixaDe(projectId)
  caixa.mudar([texto, caixa.valor].filter(Boolean).join('\n\n'))
}

/** Gives back requests that came to nothing, also when the person has long gone to another site. */
export function acompanharDevolvidos(): void {
  mivo.agent.onEvent(evento => {
    if (evento.type === 'devolvido') devolver(evento.projectId, evento.texto)
  })
}
