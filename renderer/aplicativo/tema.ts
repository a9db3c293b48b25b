// The look that the person chose, and which one that is at the moment.
import type { Tema, ThemePreference } from '../../shared/registros/aplicacao'
import { Observavel, useObservavel } from '../base/observavel'
import { naoGuardou } from './ajustes/ajustes'

const tema = new Observavel<Tema>({ preference: 'dark', resolved: 'dark' })

export const useTema = () => useObservavel(tema)

/** Keeps the page's colours on the resolved theme; answers once the first one is in place. */
export async function seguirTema(): Promise<void> {
  mivo.theme.onChanged(resolved => aplicar({ ...tema.valor, resolved }))
  await mivo.theme.get().then(aplicar, () => undefined) // the document's own theme, dark, stays
}

function aplicar(novo: Tema): void {
  document.documentElement.dataset.theme = novo.resolved
  // Everything at once: what fades under the pointer would keep its old colours for a moment.
  for (const animacao of document.getAnimations()) if (animacao instanceof CSSTransition) animacao.finish()
  tema.mudar(novo)
}

/** The page takes its new colours from the event that follows. */
export async function mudarTema(preference: ThemePreference): Promise<void> {
  tema.mudar({ ...tema.valor, preference })
  await mivo.theme.set(preference).catch(naoGuardou)
}
