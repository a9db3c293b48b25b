// What draws and cleans the pieces, for tests in a page of its own: they call it there by these names.

import { limparParaCopiar, limparParaVer } from '../../renderer/catalogos/pecas/limpeza'
import { apresentar } from '../../renderer/catalogos/pecas/pecaViva'

const pecas = { apresentar, limparParaCopiar, limparParaVer }

declare global {
  interface Window {
    pecas: typeof pecas
  }
}

export default () => {
  window.pecas = pecas
}
