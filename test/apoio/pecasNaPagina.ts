// Gives a test's page what draws and cleans the UI pieces, by the names under which the test calls it.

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
