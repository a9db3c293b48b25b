// The view in which the map is read. It lies over the application's own map, so that the person can watch. Where they don't see
// it, because they are on another tab or have scrolled on, it works on: a page without room, or one that counts as hidden, would
// load no more results.
import type { BrowserWindow, Rectangle } from 'electron'
import { umaPorJanela } from '../../../aplicativo/vistas/porJanela'
import { sobrepor } from '../../../aplicativo/vistas/sobreposta'
import { passarPorNavegador } from '../../../aplicativo/vistas/vistas'
import { ENDERECOS } from '../../../base/rede/enderecos'
import { lerUrl, VAZIA } from '../../../base/security/windows/enderecos'

export type VistaDoMapa = ReturnType<typeof criarVistaDoMapa>

const ORIGENS: readonly string[] = [
  ENDERECOS.google,
  ENDERECOS.googleBrasil,
  ENDERECOS.googleMaps,
  ENDERECOS.googleCookies,
]

export const noGoogle = (url: string): boolean => ORIGENS.includes(lerUrl(url)?.origin ?? '')

const CARGA_MS = 20_000

/** The view's place until the application's page says where its map is. */
const SEM_LUGAR: Rectangle = { x: 0, y: 0, width: 1080, height: 470 }

export function criarVistaDoMapa(janela: BrowserWindow) {
  const vista = sobrepor(janela, {
    particao: 'mivo-scrapper',
    permitida: noGoogle,
  })
  const wc = vista.view.webContents
  passarPorNavegador(wc)
  let aberto = false
  let aVista = false
  /** The last place that wasn't empty. */
  let lugar = SEM_LUGAR

  function colocar(): void {
    if (aVista) vista.colocar(lugar)
    else vista.afastar(lugar)
  }

  return {
    view: vista.view,

    /** Where the map is on the page. */
    mover(novo: Rectangle): void {
      if (wc.isDestroyed()) return
      const temTamanho = novo.width > 0 && novo.height > 0
      if (temTamanho) lugar = novo
      aVista = temTamanho && novo.y + novo.height > 0
      if (aberto) colocar()
    },

    async ir(url: string): Promise<void> {
      if (wc.isDestroyed()) throw new Error('o navegador do Scrapper já foi fechado')
      if (!aberto) {
        aberto = true
        wc.setBackgroundThrottling(false)
        colocar()
      }
      await vista.irNoPrazo(url, CARGA_MS).catch(cause => {
        throw new Error('o Google Maps não abriu. Confira a sua internet.', { cause })
      })
    },

    /** The value of a script; nothing if the page doesn't answer. */
    ler: vista.perguntar,

    /** Hides the view and leaves the page that was open in it. */
    esconder(): void {
      if (wc.isDestroyed()) return
      aberto = false
      aVista = false
      lugar = SEM_LUGAR
      vista.esconder()
      wc.setBackgroundThrottling(true)
      vista.ir(VAZIA).catch(() => {})
    },
  }
}

export const [vistaDoMapa, ensureVistaDoMapa] = umaPorJanela(criarVistaDoMapa)
