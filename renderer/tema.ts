import type { ResolvedTheme } from '../shared/registros/aplicacao'
import { Observavel, useObservavel } from './observavel'

const tema = new Observavel<ResolvedTheme>('dark')

/** Keeps the page's colours on the resolved theme; answers once the first one is in place. */
export async function seguirTema(): Promise<void> {
  mivo.theme.onChanged(aplicar)
  await mivo.theme.get().then(
    tema => aplicar(tema.resolved),
    () => undefined, // the document's own theme, dark, stays
  )
}

function aplicar(novo: ResolvedTheme): void {
  document.documentElement.dataset.theme = novo
  // Everything at once: what fades under the pointer would keep its old colours for a moment.
  for (const animacao of document.getAnimations()) if (animacao instanceof CSSTransition) animacao.finish()
  tema.mudar(novo)
}

export const useTemaEscuro = () => useObservavel(tema) === 'dark'
