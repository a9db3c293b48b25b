// The zoom of the window's page is the browser's own, so that media queries and sizes are those of a smaller window.
import { setTimeout } from 'node:timers/promises'
import type { CdpSession, TargetInfo } from './cdp'
import type { WebContents } from './contents'
import { evaluate } from './evaluate'
import { addExtension } from './extension'
import type { Host } from './host'

const helpers = new WeakMap<Host, Promise<CdpSession>>()

async function startHelper(host: Host): Promise<CdpSession> {
  const { connection } = host
  // With this permission the extension learns which tab a page is.
  const address = await addExtension(host, { name: 'mivo-zoom', permissions: ['debugger'] })
  const worker = await until(async () => {
    const { targetInfos } = await connection.send<{ targetInfos: TargetInfo[] }>('Target.getTargets')
    return targetInfos.find(({ url }) => url === address)
  })
  const session = await connection.attach(worker.targetId)
  // The worker is there a moment before what it may call.
  await until(() => evaluate(session, `typeof chrome === 'object'`))
  return session
}

async function until<Value>(look: () => Promise<Value>): Promise<NonNullable<Value>> {
  for (;;) {
    const found = await look()
    if (found) return found
    await setTimeout(5)
  }
}

async function currentZoom({ cdp }: WebContents): Promise<number> {
  const { visualViewport } = await cdp.send<{ visualViewport: { zoom: number } }>('Page.getLayoutMetrics')
  return visualViewport.zoom
}

const isSame = (one: number, other: number) => Math.abs(one - other) < 0.001

export async function zoomWindow(contents: WebContents, factor: number): Promise<void> {
  const { host, targetId } = contents
  const isThere = isSame(await currentZoom(contents), factor)
  // A change that is under way may not be seen yet.
  if (isThere && !helpers.has(host)) return
  const helper = helpers.get(host) ?? startHelper(host)
  helpers.set(host, helper)
  await evaluate(
    await helper,
    `chrome.debugger.getTargets().then(targets =>
      chrome.tabs.setZoom(targets.find(({ id }) => id === '${targetId}').tabId, ${factor}))`,
  )
}

/** Chromium remembers the zoom between runs, and takes a moment to change it. Emits `zoomed` when it has. */
export function followZoom(contents: WebContents): void {
  let known = 1
  contents.on('content-size', async () => {
    const zoom = await currentZoom(contents).catch(() => known)
    if (isSame(zoom, known)) return
    known = zoom
    // Of several steps close together, the page passes through each on its way to the last.
    const passing = contents.zoom !== contents.seenZoom && !isSame(zoom, contents.zoom)
    if (!passing) contents.zoom = zoom
    contents.seenZoom = zoom
    contents.emit('zoomed')
  })
}
