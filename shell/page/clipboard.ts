export interface Copied {
  text: string
  html: string
}

/**
 * The one way to put something on the clipboard without asking for a permission: let the page copy, and fill in what
 * it copies. Works only when evaluated as if the person had just pressed a key. Started before the page's scripts,
 * so none of them notices.
 */
export function clipboardWriter(): (copied: Copied) => void {
  let filling: Copied | undefined
  const fill = (event: ClipboardEvent) => {
    if (!filling) return
    event.preventDefault()
    event.stopImmediatePropagation()
    event.clipboardData?.setData('text/plain', filling.text)
    if (filling.html) event.clipboardData?.setData('text/html', filling.html)
  }
  window.addEventListener('copy', fill, true)
  return copied => {
    filling = copied
    document.execCommand('copy')
    filling = undefined
  }
}
