// The theme that the person chose, and whether that is light or dark at the moment.
import type { Tema, ThemePreference } from '../../shared/registros/aplicacao'
import { Observavel, useObservavel } from '../base/observavel'
import { naoGuardou } from './ajustes/ajustes'

const tema = new Observavel<Tema>({ preference: 'dark', resolved: 'dark' })

export const useTema = () => useObservavel(tema)

/** Keeps the page's colours on the resolved theme; answers once the first one is in place. */
export async function seguirTema(): Promise<void> {
  mivo.theme.onChanged(resolved => aplicar({ ...tema.valor, resolved }))
  await mivo.theme.get().then(aplicar, () => undefined) // without an answer, the document's own theme stays: dark
}

function aplicar(novo: Tema): void {
  document.documentElement.dataset.theme = novo.resolved
  // Ends all transitions: what fades under the pointer would keep its old colours for a moment.
  for (const animacao of document.getAnimations()) if (animacao instanceof CSSTransition) animacao.finish()
  tema.mudar(novo)
}

/** Stores the choice. The page takes its new colours from `onChanged`, which follows. */
export async function mudarTema(preference: ThemePreference): Promise<void> {
  tema.mudar({ ...tema.valor, preference })
  await mivo.theme.set(preference).catch(naoGuardou)
}
