/**
 * Makes the page of a browser window behave as the page of an application's window: Chromium's own shortcuts do
 * nothing, closing the window is asked about first, and what happens to the window is told to the main process.
 */
export function windowEvents(icon: string) {
  if (window !== window.top) return
  const tell = (kind: string, data: unknown) => globalThis.__mivoShell?.(JSON.stringify([0, kind, data]))

  const isMac = navigator.platform.startsWith('Mac')
  const EDITING = isMac ? 'acvxyzqhm' : 'acvxyz'
  /** Keys that Chromium would take for itself: all but those that edit, move or open the developer tools. */
  const isBrowserKey = ({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent) => {
    if (/^F\d+$/.test(key)) return key !== 'F12'
    // Both together are AltGr, which types characters.
    if (altKey && !ctrlKey) return /^(ArrowLeft|ArrowRight|Home)$/.test(key) && !isMac
    if (altKey || !(ctrlKey || metaKey)) return false
    if (shiftKey && key === 'I') return false
    if (shiftKey && key === 'Delete') return true
    return key === 'Tab' || (key.length === 1 && !EDITING.includes(key.toLowerCase()))
  }
  window.addEventListener('keydown', event => {
    if (isBrowserKey(event)) event.preventDefault()
  })
  const stopZoom = (event: WheelEvent) => {
    if (event.ctrlKey) event.preventDefault()
  }
  window.addEventListener('wheel', stopZoom, { passive: false })

  // Where the page takes no files, Chromium would open them in a window of its own.
  const refuseFiles = (event: DragEvent) => {
    const isForFiles = event.target instanceof HTMLInputElement && event.target.type === 'file'
    if (event.defaultPrevented || isForFiles || !event.dataTransfer?.types.includes('Files')) return
    event.preventDefault()
    event.dataTransfer.dropEffect = 'none'
  }
  window.addEventListener('dragover', refuseFiles)
  window.addEventListener('drop', refuseFiles)

  window.addEventListener('beforeunload', event => event.preventDefault())

  const size = () => tell('content-size', { width: window.innerWidth, height: window.innerHeight })
  window.addEventListener('resize', size)
  window.addEventListener('focus', () => tell('window-focus', true))
  window.addEventListener('blur', () => tell('window-focus', false))
  document.addEventListener('DOMContentLoaded', () => {
    size()
    tell('window-focus', document.hasFocus())
    if (!icon) return
    // The window's icon on the desktop is the page's.
    const link = document.createElement('link')
    link.rel = 'icon'
    link.href = icon
    document.head.append(link)
  })
}
