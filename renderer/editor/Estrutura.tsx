/*
 * Draws nothing: it takes the tree, the chosen place and two callbacks, and returns null.
 */
import type { SecaoDaArvore } from '../../shared/registros/editor'
import type { Alvo } from './tipos'

type Props = {
  arvore: readonly SecaoDaArvore[]
  alvo: Alvo | null
  onAlvo: (alvo: Alvo) => void
  onFechar: () => void
}

export const Estrutura = (_props: Props) => null
