// When the site in the preview is loaded again: never in the place of another page that is on its way, never while the
// person types into it, and in the end always as new as its files.
import { VAZIA } from '../security/windows/enderecos'
import type { sobrepor } from '../vistas/sobreposta'

export function createRecarga({ view, esperando }: ReturnType<typeof sobrepor>) {
  const wc = view.webContents
  let recarregando = false
  /** When the page that is there was asked for. */
  let pedidaEm = 0
  /** The page has to stay as it is. */
  let segura = false
  /** Somebody wanted the page anew while it was on its way or had to stay. */
  let denovo = false

  wc.on('will-navigate', event => {
    if (!segura) return
    event.preventDefault()
    denovo = true
  })
  wc.on('did-start-loading', () => {
    pedidaEm = Date.now()
  })
  wc.on('did-navigate', (_event, url) => {
    recarregando = false
    segura = false
    if (denovo && url !== VAZIA) recarregar()
  })

  /**
   * The page on its way may have been read before the last change, so another one follows it, however often this is
   * called meanwhile. Reloading at once would bring back the page before it.
   */
  function recarregar(): void {
    denovo = segura || esperando() || (recarregando && wc.isLoading())
    if (denovo) return
    recarregando = true
    wc.reload()
  }

  return {
    recarregar,

    /** Neither the site nor `recarregar` loads the page again before it is let go. */
    segurar(sim: boolean): void {
      segura = sim
      if (!sim && denovo) recarregar()
    },

    /** To be called when a file has been written that the page is read from. */
    recarregarSeForAnteriorA(quando: number): void {
      if (pedidaEm <= quando) recarregar()
    },
  }
}
