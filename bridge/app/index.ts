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
      // The page's callback often holds this function. Each world would keep the other's alive for ever, and with them all
      // that the callback knows, such as the conversation of a site that was left.
      callback = () => undefined
    }
  },
})

contextBridge.exposeInMainWorld('mivo', congelar(api))
