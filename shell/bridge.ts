// Puts a preload script into a page: its text runs in a script world of its own before any script of the page,
// with the bridge to the page's world and the IPC to this process at hand.
import { randomUUID } from 'node:crypto'
import type { CdpSession } from './cdp'
import { bridge, codec, preloadModules } from './page'

/** The preload's world and the one function in it that reaches this process. */
export const PRELOAD = { world: 'mivo-preload', binding: '__mivoSend', receiver: '__mivoReceive' }

const key = randomUUID()

export async function installPreload(session: CdpSession, preload: string): Promise<void> {
  const source = `(() => {
    if (window !== window.top) return
    const call = globalThis.${PRELOAD.binding}
    delete globalThis.${PRELOAD.binding}
    const base64 = { from: text => Uint8Array.fromBase64(text), to: bytes => bytes.toBase64() }
    const expose = (${bridge})('${key}', 'preload')
    const { modules, receive } = (${preloadModules})((${codec})(base64), expose, call)
    globalThis.${PRELOAD.receiver} = receive
    const require = name => {
      if (name === 'electron') return modules
      throw new Error('module not found: ' + name)
    }
    const module = { exports: {} };
    (function (require, module, exports) {${preload}
    })(require, module, module.exports)
  })()`
  await Promise.all([
    session.send('Runtime.addBinding', { name: PRELOAD.binding, executionContextName: PRELOAD.world }),
    // The page's side first: it must be listening when the preload's side hands over the port.
    session.send('Page.addScriptToEvaluateOnNewDocument', { source: `(${bridge})('${key}', 'page')` }),
    session.send('Page.addScriptToEvaluateOnNewDocument', { source, worldName: PRELOAD.world }),
  ])
}
