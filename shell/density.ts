// A picture of a page has the pixels of the screen that the page is on. A process without a display makes up its
// screens, so it gets one for each density that a view is seen at.
import type { CdpSession } from './cdp'
import type { Host } from './host'

/** Wider than any window, in pixels. */
const SCREEN = 10_000

/** Where a window goes for a density. */
const screens = new WeakMap<Host, Map<number, number>>()

/** Moves the window that a page is in, unseen as it is, to a screen of the given density. */
export async function moveToDensity(host: Host, page: CdpSession, density: number): Promise<void> {
  const known = screens.get(host) ?? new Map([[1, 0]])
  screens.set(host, known)
  let place = known.get(density)
  if (place === undefined) {
    const left = known.size * SCREEN
    // At its edge Chromium may take the window for one on the screen beside it.
    place = left + SCREEN / 2
    known.set(density, place)
    const size = { width: SCREEN, height: SCREEN }
    await page.send('Emulation.addScreen', { left, top: 0, ...size, devicePixelRatio: density })
  }
  const { targetId } = page.target
  const { windowId } = await host.connection.send<{ windowId: number }>('Browser.getWindowForTarget', {
    targetId,
  })
  // Chromium counts in the pixels of the screen that the window is on, which are known only of the first one.
  for (const left of new Set([0, place]))
    await host.connection.send('Browser.setWindowBounds', { windowId, bounds: { left, top: 0 } })
}
