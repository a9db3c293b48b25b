// Pages of the outside that the person looks at inside the application, such as the dashboard of a connector. Nothing of
// the application runs in them, and each stays on the site that it was opened on.
import type { BrowserWindow, Rectangle } from 'electron'
import { registerSender } from '../security/ipc'
import { isSameOrigin, lerUrl, VAZIA } from '../security/windows/enderecos'
import { setNavigationPolicy } from '../security/windows/windows'
import { PaginaTrocadaError, sobrepor } from './sobreposta'

export type Ferramenta = ReturnType<typeof createFerramenta>

export function createFerramenta(janela: BrowserWindow) {
  const vista = sobrepor(janela, { kind: 'ferramenta', prefixo: 'mivo-ferramenta-' })
  const wc = vista.view.webContents
  /** Of the page that is open; empty without one. */
  let origem = ''

  setNavigationPolicy(wc, url => url === VAZIA || isSameOrigin(url, origem), { relata: false })

  function esconder(): void {
    origem = ''
    vista.esconder()
    vista.ir(VAZIA).catch(() => {})
  }

  return {
    view: vista.view,
    seguirZoom: vista.seguirZoom,
    destroy: vista.destroy,
    esconder,

    /** Ends when the page has loaded. */
    async abrir(url: string, bounds: Rectangle): Promise<void> {
      const endereco = lerUrl(url)
      if (endereco?.protocol !== 'https:') throw new Error('endereço de ferramenta não permitido')
      origem = endereco.origin
      registerSender(wc, 'ferramenta', origem)
      vista.colocar(bounds)
      try {
        await vista.ir(url)
      } catch (erro) {
        if (erro instanceof PaginaTrocadaError) throw erro
        esconder()
        throw new Error('essa página não abriu', { cause: erro })
      }
    },

    setBounds(bounds: Rectangle): void {
      if (origem) vista.colocar(bounds)
    },
  }
}
