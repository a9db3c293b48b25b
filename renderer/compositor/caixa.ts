import type { Observavel } from '../observavel'

/** How every prepared text gets into the chat box: an empty one takes it, otherwise it follows after a blank line. */
export function porNaCaixa(caixa: Observavel<string>, texto: string): void {
  caixa.mudar(caixa.valor ? `${caixa.valor}\n\n${texto}` : texto)
}
