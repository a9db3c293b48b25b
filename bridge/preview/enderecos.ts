// Where an element stands on the page that is on screen, by the rules that also read the page's file.
import { LIMITES } from '../../shared/limites'
import type { EnderecoDoNo } from '../../shared/registros/editor'
import { filhosDe, secoesDe } from '../../shared/secoes'

export const secoesDaPagina = (): Element[] => (document.body ? secoesDe<Element>(document.body) : [])

/** An element with its address and the section in which it stands. */
export interface Lugar extends EnderecoDoNo {
  elemento: Element
  raiz: Element
}

/** Null outside every section. What has no address of its own, such as a part of a drawing, counts as its section. */
export function lugarNaPagina(alvo: Element): Lugar | null {
  const secoes = secoesDaPagina()
  const secao = secoes.findIndex(candidata => candidata.contains(alvo))
  const raiz = secoes[secao]
  if (!raiz) return null
  const caminho: number[] = []
  for (let atual = alvo; atual !== raiz; atual = atual.parentElement!)
    caminho.unshift(filhosDe<Element>(atual.parentElement!).indexOf(atual))
  return caminho.includes(-1) || caminho.length > LIMITES.passos
    ? { secao, caminho: [], elemento: raiz, raiz }
    : { secao, caminho, elemento: alvo, raiz }
}
