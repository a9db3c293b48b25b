// A site that is loaded again is where the person left it. In the edit mode it is also as they left it: they load it with
// each change, and its entrance would keep them waiting.
import { documento } from './dom'
import { folha } from './marcas'

/** Holds what the edit mode leaves to the next document. It's gone before a script of the site runs there. */
const EDITADA = '__mivo_editada__'

/** What the edit mode left in the document before this one, when this is the same page again. */
export let deixado: string | null = null

/** Without this, a site that scrolls smoothly would run from its top to where the person was. */
const semCorrer = folha('html { scroll-behavior: auto !important }')

export function voltar(): void {
  const recado = tirarRecado()
  const [chegada] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  if (chegada?.type !== 'reload') return
  deixado = recado
  semCorrer(true)
  // The browser scrolls with the first picture after the load.
  let quadros = 2
  requestAnimationFrame(function quadro() {
    if (deixado !== null) terminarAnimacoes()
    if (documento.readyState === 'complete') quadros--
    if (quadros) requestAnimationFrame(quadro)
    else semCorrer(false)
  })
}

function terminarAnimacoes(): void {
  for (const animacao of documento.getAnimations()) {
    const { playState, currentTime, timeline, effect } = animacao
    // Entrances that wait to be seen stand at their beginning. Animations that go on for ever or follow the
    // scrolling are left alone.
    const entra = playState === 'running' || currentTime === 0
    if (entra && timeline === documento.timeline && Number.isFinite(effect?.getComputedTiming().endTime))
      animacao.finish()
  }
}

export function deixar(recado: string): void {
  try {
    sessionStorage.setItem(EDITADA, recado)
  } catch {
    // Some sites have no storage.
  }
}

function tirarRecado(): string | null {
  try {
    const recado = sessionStorage.getItem(EDITADA)
    sessionStorage.removeItem(EDITADA)
    return recado
  } catch {
    return null
  }
}
