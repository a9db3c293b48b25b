/*
 * Gives the page two functions that time the same round trips, each over its own channel.
 */
import { contextBridge, ipcRenderer } from 'electron'
import { INVOKE } from '../../shared/canais'

/** Milliseconds for `vezes` messages, one after another. */
async function medir(canal: string, vezes: number): Promise<number> {
  const inicio = performance.now()
  // The width runs from 420 to 519 and starts over: message 100 sends 420 again.
  for (let i = 0; i < vezes; i++) await ipcRenderer.invoke(canal, { chatW: 420 + (i % 100) })
  return performance.now() - inicio
}

contextBridge.exposeInMainWorld('bench', {
  nu: (vezes: number) => medir('bench:nu', vezes),
  portao: (vezes: number) => medir(INVOKE.LAYOUT_SET, vezes),
})
