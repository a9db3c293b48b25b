import type { BrowserWindow } from 'electron'
import { ouvirDisco } from '../../base/disco/recados'
import { enviar } from '../../base/eventos'

/** A page hears nothing before it has loaded. */
export function contarDoDisco(janela: BrowserWindow): void {
  janela.webContents.on('did-navigate', () => ouvirDisco(null))
  janela.webContents.on('did-finish-load', () => ouvirDisco(recado => enviar(janela, 'DISCO_RECADO', recado)))
}
