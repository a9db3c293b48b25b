// The displays, as known so far. The application asks before any window is open, when only the X server can tell;
// Chromium knows them better, with scale and panels, from its first window on.
import type * as Electron from 'electron'
import { options } from './options'
import { findProgram, run } from './programs'

type Display = Pick<Electron.Display, 'id' | 'bounds' | 'workArea' | 'scaleFactor'>

/** The part we read of what Chromium answers to `Emulation.getScreenInfos`. */
export interface ScreenInfo {
  id: string
  left: number
  top: number
  width: number
  height: number
  availLeft: number
  availTop: number
  availWidth: number
  availHeight: number
  devicePixelRatio: number
  isPrimary: boolean
}

const LIMIT_MS = 1000

interface Found {
  display: Display
  isPrimary: boolean
}

/** The primary one first; until anyone tells, and without a display, one of a common size. */
let displays: readonly Display[] = [display(0, { x: 0, y: 0, width: 1920, height: 1080 })]

function display(id: number, bounds: Electron.Rectangle, workArea = bounds, scaleFactor = 1): Display {
  return { id, bounds, workArea, scaleFactor }
}

function know(found: readonly Found[]): void {
  if (found.length === 0) return
  displays = found.toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary)).map(({ display }) => display)
}

/** To be awaited before the application is ready. Never fails. */
export async function prepareScreens(): Promise<void> {
  if (options.headless || !process.env.DISPLAY || !findProgram('xrandr')) return
  // Asked for anything but the current state, xrandr probes every cable, which takes long and may flicker.
  const asked = run('xrandr', ['--current'], { signal: AbortSignal.timeout(LIMIT_MS) })
  const text = await asked.then(
    ({ stdout }) => stdout,
    () => '',
  )
  const outputs = [...text.matchAll(/ connected (primary )?(\d+)x(\d+)\+(\d+)\+(\d+)/g)]
  know(
    outputs.map(([, primary, ...numbers], id) => {
      const [width = 0, height = 0, x = 0, y = 0] = numbers.map(Number)
      return { display: display(id, { x, y, width, height }), isPrimary: primary !== undefined }
    }),
  )
}

/** To be told by the windows' Chromium once it runs, and again when a window has moved or changed size. */
export function screensAre(infos: readonly ScreenInfo[]): void {
  know(
    infos.map(info => ({
      display: display(
        Number(info.id),
        { x: info.left, y: info.top, width: info.width, height: info.height },
        { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
        info.devicePixelRatio,
      ),
      isPrimary: info.isPrimary,
    })),
  )
}

function overlap(a: Electron.Rectangle, b: Electron.Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y)
  return Math.max(0, width) * Math.max(0, height)
}

export const screen = {
  getAllDisplays: () => [...displays],

  getPrimaryDisplay: () => displays[0]!,

  /** The display that holds most of the rectangle; the primary one when none holds any. */
  getDisplayMatching: (rectangle: Electron.Rectangle) =>
    displays.reduce((best, next) =>
      overlap(next.bounds, rectangle) > overlap(best.bounds, rectangle) ? next : best,
    ),
}
