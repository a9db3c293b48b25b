export { bridge } from './bridge'
export { clipboardWriter } from './clipboard'
export { codec } from './codec'
export { askPerson } from './dialog'
export { pageEvents } from './events'
export { forwardInput } from './input'
export { openByLink, takeLinks } from './links'
export { popUpMenu } from './menu'
export { overlay } from './overlay'
export { openPicker } from './picker'
export { preloadModules } from './preload'
export { overlayStyles } from './styles'
export { viewEvents } from './view'
export { windowEvents } from './window'

/**
 * Callers reach it with `?.`, so where the binding is absent a message is dropped without an
 * error. The text is a JSON array: a view's number or 0, a kind, and data.
 */
declare global {
  /** The layer's binding; only its own script world has it. */
  var __mivoShell: ((message: string) => void) | undefined
}
