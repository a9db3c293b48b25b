/**
 * Tells the main process what it can learn only inside the page: its title as it changes, and where the person
 * asked for a context menu. The browser's own menu never shows.
 */
export function pageEvents() {
  // The first part of a message names a view; here 0 is sent in that place, for the page that runs
  // this code.
  const tell = (kind: string, data: unknown) => globalThis.__mivoShell?.(JSON.stringify([0, kind, data]))

  if (window === window.top) {
    let last: string | undefined
    const title = () => {
      // The assignment inside the call remembers the title as it is told, so a second trigger with
      // the same title sends nothing.
      if (document.title !== last) tell('title', (last = document.title))
    }
    const watch = () => {
      title()
      const element = document.querySelector('title')
      if (element) new MutationObserver(title).observe(element, { childList: true, characterData: true })
      if (document.head) new MutationObserver(title).observe(document.head, { childList: true })
    }
    document.addEventListener('DOMContentLoaded', watch)
    window.addEventListener('load', title)
  }

  window.addEventListener('contextmenu', event => {
    if (event.defaultPrevented || !event.isTrusted) return
    event.preventDefault()
    // At the window, an event from an open shadow tree names the host as its target; the path
    // still starts at the innermost element.
    const target = event.composedPath()[0]
    // Inputs without a text selection, such as checkboxes, have a null selectionStart and don't
    // count as fields.
    const field =
      target instanceof HTMLTextAreaElement ||
      (target instanceof HTMLInputElement && target.selectionStart !== null)
        ? target
        : undefined
    const isEditable = field
      ? !field.readOnly && !field.disabled
      : target instanceof HTMLElement && target.isContentEditable
    // A field keeps its own selection, so it is cut from the value: offsets 1 and 3 in "hello"
    // give "el".
    const selectionText = field
      ? field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)
      : String(window.getSelection() ?? '')
    const link = target instanceof Element ? target.closest('a') : null
    tell('context-menu', {
      x: event.clientX,
      y: event.clientY,
      isEditable,
      selectionText,
      linkURL: link?.href ?? '',
      editFlags: {
        canUndo: document.queryCommandEnabled('undo'),
        canRedo: document.queryCommandEnabled('redo'),
        canCut: isEditable && selectionText !== '',
        canCopy: selectionText !== '',
        canPaste: isEditable,
        canDelete: isEditable && selectionText !== '',
        canSelectAll: true,
      },
      pageURL: location.href,
    })
  })
}
