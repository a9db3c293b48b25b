import { documento } from '../../../aplicativo/vistas/pagina/leitura'

/**
 * Measures the page as it will stand once its movement is over, and puts the movement back: a text that is half way
 * through its entrance is neither faint nor out of place. What ends by itself is taken at its end; what follows the
 * scroll or never ends is taken without the animation, as browsers that lack it show the page.
 */
export function emRepouso<T>(medir: () => T): T {
  const voltar: (() => void)[] = []
  for (const animacao of documento.getAnimations()) {
    const { effect, currentTime } = animacao
    const fim = effect?.getComputedTiming().endTime
    if (typeof currentTime === 'number' && typeof fim === 'number' && Number.isFinite(fim)) {
      if (currentTime >= fim) continue
      animacao.currentTime = fim
      voltar.push(() => {
        animacao.currentTime = currentTime
      })
    } else {
      // An effect that does nothing; with none at all the page would be told that the animation has ended.
      animacao.effect = new KeyframeEffect(null, null, effect?.getTiming())
      voltar.push(() => {
        animacao.effect = effect
      })
    }
  }
  try {
    return medir()
  } finally {
    for (const devolver of voltar) devolver()
  }
}
