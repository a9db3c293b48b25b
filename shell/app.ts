// The application's life: ready, running with windows, quitting in order. Every way to end passes through here, so
// that no Chromium process outlives the application.
import { hosts } from './host'
import { instance, type SecondStart } from './instance'
import { prepareKeychain } from './keychain'
import { options, readOptions } from './options'
import { getPath, setPath } from './paths'
import { missingRequirement } from './requirements'
import { prepareScreens } from './screen'
import { StrictEmitter } from './strict'
import { nativeTheme } from './theme'
import type { BrowserWindow } from './window'

class App extends StrictEmitter {
  readonly name = 'Mivo'
  readonly isPackaged = false
  /** Windows that aren't closed yet, oldest first. */
  readonly windows = new Set<BrowserWindow>()

  getPath = getPath
  setPath = setPath

  #ready = false
  #quitting = false

  getName(): string {
    return this.name
  }

  isReady(): boolean {
    return this.#ready
  }

  whenReady(): Promise<void> {
    return this.#ready ? Promise.resolve() : new Promise(resolve => this.once('ready', () => resolve()))
  }

  /** Before the application's own code runs. Ends the process when it couldn't open a window anyway. */
  async prepare(args: readonly string[]): Promise<void> {
    Object.assign(options, readOptions(args))
    const missing = missingRequirement()
    if (missing) {
      console.error(missing)
      process.exit(1)
    }
    await Promise.all([
      instance.claim(getPath('userData')),
      prepareScreens(),
      prepareKeychain(),
      nativeTheme.read(),
    ])
  }

  start(): void {
    instance.on('second-start', ({ args, folder }: SecondStart) =>
      this.emit('second-instance', {}, args, folder),
    )
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, () => this.quit())
    this.#ready = true
    this.emit('ready', {})
  }

  requestSingleInstanceLock(): boolean {
    return instance.requestLock()
  }

  windowOpened(window: BrowserWindow): void {
    this.windows.add(window)
    this.emit('browser-window-created', {}, window)
  }

  windowClosed(window: BrowserWindow): void {
    this.windows.delete(window)
    if (this.windows.size > 0 || this.#quitting) return
    if (!this.emit('window-all-closed')) this.quit()
  }

  /** Asks the application and then each window; any of them may refuse. */
  async quit(): Promise<void> {
    if (this.#quitting) return
    if (!this.#agreed('before-quit')) return
    this.#quitting = true
    for (const window of this.windows) {
      window.close()
      if (!window.isDestroyed()) {
        this.#quitting = false
        return
      }
    }
    if (!this.#agreed('will-quit')) {
      this.#quitting = false
      return
    }
    await this.exit()
  }

  /** Ends at once, without asking anyone. */
  async exit(code = 0): Promise<void> {
    this.emit('quit', {}, code)
    await Promise.all([...hosts].map(host => host.close()))
    process.exit(code)
  }

  #agreed(event: string): boolean {
    let refused = false
    this.emit(event, { preventDefault: () => (refused = true) })
    return !refused
  }
}

export const app = new App()
