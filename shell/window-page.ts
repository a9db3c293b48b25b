// What the page of a window on the screen gets beside its own preload, so that it behaves as an application's page
// and not as a browser's.
import { readFile } from 'node:fs/promises'
import { OVERLAY, type WebContents } from './contents'
import { openByLink, takeLinks, windowEvents } from './page'

export async function installWindowScripts({ cdp }: WebContents, icon: unknown): Promise<void> {
  // The icon is an ornament; the window opens without it too.
  const picture = typeof icon === 'string' ? await readFile(icon, 'base64').catch(() => '') : ''
  const address = picture && `data:image/png;base64,${picture}`
  const inOwnWorld = `(${windowEvents})('${address}'); (${takeLinks})()`
  await Promise.all([
    cdp.send('Page.addScriptToEvaluateOnNewDocument', { source: inOwnWorld, worldName: OVERLAY.world }),
    cdp.send('Page.addScriptToEvaluateOnNewDocument', { source: `(${openByLink})()` }),
  ])
}
