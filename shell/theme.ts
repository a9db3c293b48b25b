// Light or dark: the application's choice or, when it leaves that to the system, the desktop's, as the desktop portal
// tells it. Without a portal the desktop counts as light.
import type { ChildProcessWithoutNullStreams } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { createInterface } from 'node:readline'
import type * as Electron from 'electron'
import { end, findProgram, run, start } from './programs'

const PORTAL = [
  '--session',
  '--dest=org.freedesktop.portal.Desktop',
  '--object-path=/org/freedesktop/portal/desktop',
]
const READ = ['--method=org.freedesktop.portal.Settings.Read', 'org.freedesktop.appearance', 'color-scheme']

/** A portal that is only starting may take long, and the window waits for the first answer. */
const LIMIT_MS = 1000

/** Emits `updated`, also for the core, which then applies `shouldUseDarkColors` to every page. */
class NativeTheme
  extends EventEmitter
  implements Pick<Electron.NativeTheme, 'themeSource' | 'shouldUseDarkColors'>
{
  #source: Electron.NativeTheme['themeSource'] = 'system'
  #desktopIsDark = false
  #monitor: ChildProcessWithoutNullStreams | undefined

  get shouldUseDarkColors(): boolean {
    return this.#source === 'system' ? this.#desktopIsDark : this.#source === 'dark'
  }

  get themeSource() {
    return this.#source
  }

  set themeSource(source) {
    if (source === 'system') this.#follow()
    else this.#unfollow()
    if (source === this.#source) return
    this.#source = source
    this.emit('updated')
  }

  /** Asks the desktop. To be awaited before the application is ready, so that no window opens in the wrong colour. */
  async read(): Promise<void> {
    if (!findProgram('gdbus')) return
    const asked = run('gdbus', ['call', ...PORTAL, ...READ], { signal: AbortSignal.timeout(LIMIT_MS) })
    const answer = await asked.catch(() => undefined)
    // A portal that fails for once hasn't changed the desktop.
    if (answer?.code !== 0) return
    const isDark = answer.stdout.includes('uint32 1')
    if (isDark === this.#desktopIsDark) return
    this.#desktopIsDark = isDark
    if (this.#source === 'system') this.emit('updated')
  }

  #follow(): void {
    if (this.#monitor || !findProgram('gdbus')) return
    this.#monitor = start('gdbus', ['monitor', ...PORTAL])
    this.#monitor.on('error', () => {})
    createInterface(this.#monitor.stdout).on('line', line => {
      if (line.includes("'org.freedesktop.appearance', 'color-scheme'")) this.read()
    })
    this.read()
  }

  #unfollow(): void {
    if (this.#monitor) end(this.#monitor)
    this.#monitor = undefined
  }
}

export const nativeTheme = new NativeTheme()
