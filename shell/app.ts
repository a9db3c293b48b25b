// The application's life: ready, running with windows, quitting in order. Every way to end passes through here, so
// that no Chromium process outlives the application.
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { commandLine } from './chromium'
import { hosts } from './host'
import { instance, type SecondStart } from './instance'
import { prepareKeychain } from './keychain'
import { options, readOptions } from './options'
import { getPath } from './paths'
import { missingRequirement, provideChromium } from './requirements'
import { prepareScreens } from './screen'
import { StrictEmitter } from './strict'
import { nativeTheme } from './theme'
import type { BrowserWindow } from './window'

class App extends StrictEmitter {
  readonly name = 'Mivo'
  readonly isPackaged = false
  readonly commandLine = commandLine
  /** Windows that aren't closed yet, oldest first. */
  readonly windows = new Set<BrowserWindow>()

  getPath = getPath

  /** Ends when the desktop has told what the layer asks of it. Meanwhile the application's code is read. */
  #desktop: Promise<unknown> | undefined
  #ready = false
  #quitting = false
  #exiting = false

  /** The folder with the application's package.json, above the running script. */
  getAppPath(): string {
    const above = (folder: string): string =>
      existsSync(join(folder, 'package.json')) || folder === dirname(folder) ? folder : above(dirname(folder))
    return above(import.meta.dirname)
  }

  getVersion(): string {
    return JSON.parse(readFileSync(join(this.getAppPath(), 'package.json'), 'utf8')).version
  }

  /** Only an installed application could start with the system, and this one runs from its sources. */
  setLoginItemSettings(): void {}

  isReady(): boolean {
    return this.#ready
  }

  whenReady(): Promise<void> {
    return this.#ready ? Promise.resolve() : new Promise(resolve => this.once('ready', () => resolve()))
  }

  /** Runs before the application's own code. Ends the process when it couldn't open a window anyway. */
  async prepare(args: readonly string[]): Promise<void> {
    Object.assign(options, readOptions(args))
    await provideChromium()
    const missing = missingRequirement()
    if (missing) {
      console.error(missing)
      process.exit(1)
    }
    this.#desktop = Promise.all([prepareScreens(), prepareKeychain(), nativeTheme.read()])
    await instance.claim(getPath('userData'))
  }

  /** Runs after the application's own code, which may have registered what it wants to hear. */
  async start(): Promise<void> {
    await this.#desktop
    instance.on('second-start', ({ args, folder }: SecondStart) =>
      this.emit('second-instance', {}, args, folder),
    )
    // A Ctrl+C comes twice where npm passes on what the terminal has sent already.
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => this.quit())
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
  async exit(code = Number(process.exitCode ?? 0)): Promise<void> {
    if (this.#exiting) return
    this.#exiting = true
    instance.leave()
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
