import type { BrowserWindow } from 'electron'
import { EMIT, type Evento } from '../../shared/canais'
import type { Carga } from '../../shared/contrato'

/** Tells the application page something; without a window nobody is there to hear it. */
export function enviar<E extends Evento>(janela: BrowserWindow | null, evento: E, carga: Carga<E>): void {
  if (janela && !janela.isDestroyed()) janela.webContents.send(EMIT[evento], carga)
}
