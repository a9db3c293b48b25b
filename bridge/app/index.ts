// The bridge of the application's own window: it runs before the page, in a world of its own, and is the page's only
// way to the main process.
import { contextBridge, ipcRenderer } from 'electron'
import { criarApi } from './api'

function congelar<T extends object>(objeto: T): T {
  for (const valor of Object.values(objeto)) if (valor && typeof valor === 'object') congelar(valor)
  return Object.freeze(objeto)
}

const api = criarApi({
  invoke: (channel, payload) => ipcRenderer.invoke(channel, payload),
  on(channel, callback) {
    const listener = (_evento: unknown, payload: unknown) => callback(payload)
    ipcRenderer.on(channel, listener)
    return () => {
      ipcRenderer.removeListener(channel, listener)
    }
  },
})

contextBridge.exposeInMainWorld('mivo', congelar(api))
