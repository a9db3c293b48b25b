// Pages of the outside that the person looks at inside the application, such as the dashboard of a connector. Nothing of
// the application runs in them, and each stays on the site that it was opened on.
import type { BrowserWindow, Rectangle } from 'electron'
import { isSameOrigin, lerUrl, VAZIA } from '../../base/security/windows/enderecos'
import { umaPorJanela } from './porJanela'
import { PaginaTrocadaError, sobrepor } from './sobreposta'

export type Ferramenta = ReturnType<typeof createFerramenta>

export function createFerramenta(janela: BrowserWindow) {
  /** The origin of the page that is open; empty without one. */
  let origem = ''
  const vista = sobrepor(janela, {
    particao: 'mivo-ferramenta',
    permitida: url => isSameOrigin(url, origem),
  })

  function esconder(): void {
    origem = ''
    vista.esconder()
    vista.ir(VAZIA).catch(() => {})
  }

  return {
    view: vista.view,
    esconder,

    /** Ends when the page has loaded. */
    async abrir(url: string, bounds: Rectangle): Promise<void> {
      const endereco = lerUrl(url)
      if (endereco?.protocol !== 'https:') throw new Error('endereço de ferramenta não permitido')
      origem = endereco.origin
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

/** One view for dashboards, template demos and the 3D viewer. */
export const [ferramenta, ensureFerramenta] = umaPorJanela(createFerramenta)
