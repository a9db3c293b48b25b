// Carries into the desktop shell what the settings say about it.
import { app, type BrowserWindow } from 'electron'
import type { Ajustes } from '../../../shared/registros/aplicacao'
import { type Ambiente, scrub } from '../../base/processos/env'
import { entregar } from '../../base/processos/iniciar'
import { openExternalIfSafe, setExternalOpener } from '../../base/security/windows/externo'
import { limparZoom } from './ajustes'
import { ondeEsta } from './navegadores'

export const zoomEmFator = (zoom: unknown) => limparZoom(zoom) / 100

/** A browser that doesn't start gives way to the system's own choice, for this link and the ones after it. */
function abrirCom(executavel: string, url: string): void {
  // The browser hands its environment on to whatever the person opens from it.
  const env = scrub(process.env as Ambiente)
  entregar({ command: executavel, args: [url], env }).catch(() => {
    setExternalOpener(null)
    openExternalIfSafe(url)
  })
}

export interface Sistema {
  app: Pick<typeof app, 'isPackaged' | 'setLoginItemSettings'>
  ondeEsta: typeof ondeEsta
}

export function aplicarPreferencias(
  ajustes: Ajustes,
  janela: BrowserWindow | null,
  sistema: Sistema = { app, ondeEsta },
): void {
  if (sistema.app.isPackaged) {
    try {
      sistema.app.setLoginItemSettings({ openAtLogin: ajustes.abrirComOSistema })
    } catch {
      // Some systems refuse to open applications at login. The other settings hold all the same.
    }
  }
  if (janela && !janela.isDestroyed()) janela.webContents.setZoomFactor(zoomEmFator(ajustes.zoom))
  const navegador = sistema.ondeEsta(ajustes.navegador)
  setExternalOpener(navegador === null ? null : url => abrirCom(navegador, url))
}
