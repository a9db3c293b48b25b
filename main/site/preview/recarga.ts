// When the site in the preview is loaded again: never in the place of another page that is on its way, never while the
// person types into it or its files are being written, and in the end always as new as its files.

import type { sobrepor } from '../../aplicativo/vistas/sobreposta'
import { soltar } from '../../aplicativo/vistas/vistas'
import { VAZIA } from '../../base/security/windows/enderecos'

/** Why a page has to stay as it is. */
type Motivo = 'digitando' | 'gravando'

const semAncora = (url: string) => url.replace(/#.*/, '')

// All times are those of `performance.now`.
export function createRecarga({ view, esperando }: ReturnType<typeof sobrepor>) {
  const wc = view.webContents
  /** The page that is there is being asked to go. */
  let soltando = false
  let recarregando = false
  /** When the page that is there, or on its way, was asked for. */
  let pedidaEm = 0
  /** While another page is on its way: when the one that is still there was asked for. */
  let pedidaAntes: number | null = null
  /** The page has to be as new as this. */
  let queridaEm = 0
  const motivos = new Set<Motivo>()
  /** Until this moment, the site may not load itself again: its page shows the change already. */
  let dispensadaAte = 0

  function naoVem(): void {
    pedidaEm = pedidaAntes ?? pedidaEm
    pedidaAntes = null
  }
  wc.on('did-start-loading', () => {
    pedidaAntes = pedidaEm
    pedidaEm = performance.now()
  })
  wc.on('will-navigate', (event, url) => {
    const agora = performance.now()
    const dispensada = agora < dispensadaAte && semAncora(url) === semAncora(wc.getURL())
    if (dispensada || motivos.size) {
      event.preventDefault()
      naoVem()
      if (!dispensada) queridaEm = agora
    }
    // When one page takes the place of another that is still on its way, no `did-start-loading` tells of it.
    else pedidaEm = agora
  })
  wc.on('did-stop-loading', naoVem)
  wc.on('did-navigate', (_event, url) => {
    pedidaAntes = null
    recarregando = false
    motivos.delete('digitando')
    if (url !== VAZIA) void renovar()
  })

  /**
   * The page on its way may have been read before the last change, so another one follows it, however often this is
   * called meanwhile. Reloading at once would bring back the page before it.
   */
  async function renovar(): Promise<void> {
    const precisa = () => queridaEm > pedidaEm && !motivos.size && !esperando()
    if (!precisa() || soltando || (recarregando && wc.isLoading())) return
    soltando = true
    await soltar(wc)
    soltando = false
    if (wc.isDestroyed() || !precisa()) return
    recarregando = true
    wc.reload()
  }

  function recarregarSeForAnteriorA(quando: number): void {
    queridaEm = Math.max(queridaEm, quando)
    void renovar()
  }

  return {
    recarregar: () => recarregarSeForAnteriorA(performance.now()),
    /** To be called when a file has been written that the page is read from. */
    recarregarSeForAnteriorA,

    /** Neither the site nor `recarregar` loads the page again before it is let go. */
    segurar(sim: boolean, motivo: Motivo = 'digitando'): void {
      if (sim) motivos.add(motivo)
      else motivos.delete(motivo)
      // A page that is on its way already would take the text with it that the person has just begun.
      const aCaminho = recarregando || pedidaAntes !== null
      if (sim && motivo === 'digitando' && aCaminho && !esperando()) {
        queridaEm = Math.max(queridaEm, pedidaEm)
        recarregando = false
        wc.stop()
      }
      void renovar()
    },

    /** The site is about to load itself again for a change that its page shows already. For so long, it doesn't. */
    dispensar(ms: number): void {
      dispensadaAte = performance.now() + ms
    },
  }
}
