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
