/**
 * A browser window that is refused still flashes up before it closes, so the application's page never gets as far as
 * asking for one: what would open a window is taken here and told to the main process.
 */
export function takeLinks() {
  if (window !== window.top) return

  const opensWindow = (link: HTMLAnchorElement, { ctrlKey, metaKey, shiftKey, button }: MouseEvent) =>
    ctrlKey || metaKey || shiftKey || button === 1 || !['', '_self', '_top', '_parent'].includes(link.target)

  const take = (event: MouseEvent) => {
    const link = event.composedPath().find(element => element instanceof HTMLAnchorElement)
    if (event.defaultPrevented || event.button === 2 || !link?.href || !opensWindow(link, event)) return
    event.preventDefault()
    globalThis.__mivoShell?.(JSON.stringify([0, 'open', { url: link.href, frameName: link.target }]))
  }
  window.addEventListener('click', take)
  window.addEventListener('auxclick', take)
}

/** Has `window.open` act as a click on a link. Runs in the page's own script world. */
export function openByLink() {
  if (window !== window.top) return
  window.open = (url = 'about:blank', target = '_blank') => {
    const link = document.createElement('a')
    link.href = String(url)
    link.target = target
    document.documentElement.append(link)
    link.click()
    link.remove()
    return null
  }
}
