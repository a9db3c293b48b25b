/*
 * Carries a page's IPC as encoded text. What goes out is an id, a channel and arguments; what
 * comes in is gathered by `receive`, decoded, and handed to the channel's listeners or to the
 * promise waiting under its id. Both maps last as long as the returned modules.
 */
import type { codec } from './codec'

type Listener = (event: object, ...args: unknown[]) => void
type Answer = { resolve(value: unknown): void; reject(error: Error): void }

/**
 * What a preload gets from `require('electron')`: the side of the IPC that lives with the page. `call` is the
 * only way out to the main process, and the function returned here the only way in.
 */
export function preloadModules(
  { encode, decode }: ReturnType<typeof codec>,
  exposeInMainWorld: (name: string, api: unknown) => void,
  call: (message: string) => void,
) {
  const listeners = new Map<string, Listener[]>()
  const answers = new Map<number, Answer>()
  let lastId = 0

  const off = (channel: string, listener: Listener) => {
    // A new array each time, so a listener that removes itself while `receive` loops doesn't make
    // it skip the next.
    const left = (listeners.get(channel) ?? []).filter(known => known !== listener)
    listeners.set(channel, left)
    return ipcRenderer
  }
  const on = (channel: string, listener: Listener) => {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener])
    return ipcRenderer
  }
  const ipcRenderer = {
    on,
    addListener: on,
    off,
    removeListener: off,
    once(channel: string, listener: Listener) {
      const first: Listener = (...args) => {
        off(channel, first)
        listener(...args)
      }
      return on(channel, first)
    },
    removeAllListeners(channel: string) {
      listeners.delete(channel)
      return ipcRenderer
    },
    // Id 0 never waits for an answer: `invoke` counts up first, so its ids start at 1.
    send: (channel: string, ...args: unknown[]) => call(encode([0, channel, args])),
    invoke(channel: string, ...args: unknown[]) {
      const message = encode([++lastId, channel, args])
      return new Promise((resolve, reject) => {
        // Runs at once, while `lastId` is still the id just encoded, and before `call`, so no
        // reply can come too early.
        answers.set(lastId, { resolve, reject })
        call(message)
      })
    },
  }

  let begun = ''
  const receive = (piece: string, isLast: boolean) => {
    begun += piece
    if (!isLast) return
    const text = begun
    // Emptied before decoding, so a text that fails to decode isn't glued to the next.
    begun = ''
    const [kind, target, value] = decode(text) as
      | ['message', string, unknown[]]
      | ['result', number, unknown]
      | ['error', number, string]
    if (kind === 'message') {
      for (const listener of listeners.get(target) ?? []) listener({ sender: ipcRenderer }, ...value)
      return
    }
    const answer = answers.get(target)
    answers.delete(target)
    if (kind === 'result') answer?.resolve(value)
    else answer?.reject(new Error(value))
  }

  return { modules: { ipcRenderer, contextBridge: { exposeInMainWorld } }, receive }
}
