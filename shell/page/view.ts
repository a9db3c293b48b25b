import type { clipboardWriter } from './clipboard'
import type { Picker } from './picker'

/**
 * Runs in each page of an embedded view and tells what its picture doesn't show: the pointer's shape, text that was
 * copied, and fields whose list or calendar opened. Nobody can see those, so the window opens its own.
 */
export function viewEvents(writer: typeof clipboardWriter) {
  const tell = (kind: string, data: unknown) => globalThis.__mivoShell?.(JSON.stringify([0, kind, data]))

  /**
   * Heeds only what the person did: an event of the page's own would reach the window's clipboard and keys.
   */
  const listen = <T extends keyof WindowEventMap>(
    type: T,
    hear: (event: WindowEventMap[T]) => void,
    options?: AddEventListenerOptions,
  ) => window.addEventListener(type, event => event.isTrusted && hear(event), options)

  const isOverText = ({ clientX, clientY }: MouseEvent) => {
    const position = document.caretPositionFromPoint(clientX, clientY)
    const node = position?.offsetNode
    if (!position || !(node instanceof Text)) return false
    const letters = new Range()
    letters.setStart(node, Math.max(0, position.offset - 1))
    letters.setEnd(node, Math.min(node.length, position.offset + 1))
    return [...letters.getClientRects()].some(
      ({ left, right, top, bottom }) =>
        left <= clientX && clientX <= right && top <= clientY && clientY <= bottom,
    )
  }
  const cursorAt = (element: Element, event: MouseEvent) => {
    const { cursor, userSelect } = getComputedStyle(element)
    // After pictures of the page's own, a keyword always ends the list.
    if (cursor !== 'auto') return cursor.split(',').at(-1)!.trim()
    if (element instanceof HTMLElement && element.isContentEditable) return 'text'
    return userSelect !== 'none' && isOverText(event) ? 'text' : 'default'
  }
  let last = ''
  const hover = (event: MouseEvent) => {
    const element = event.composedPath()[0]
    if (!(element instanceof Element)) return
    const title = element.closest<HTMLElement>('[title]')?.title ?? ''
    const state = { cursor: cursorAt(element, event), title }
    const text = JSON.stringify(state)
    if (text !== last) tell('hover', state)
    last = text
  }
  listen('mousemove', hover, { capture: true, passive: true })

  // The key that leaves the last field leaves the view too.
  let tab: KeyboardEvent | undefined
  const pressed = (event: KeyboardEvent) => {
    tab = event.type === 'keydown' && event.key === 'Tab' ? event : undefined
  }
  listen('keydown', pressed, { capture: true })
  listen('keyup', pressed, { capture: true })
  listen('blur', ({ target }) => {
    if (target === window && tab) tell('leave', { backwards: tab.shiftKey })
  })

  const copyTo = writer()
  const selectedText = (target: EventTarget | null) => {
    if (target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement)
      return target.type === 'password'
        ? ''
        : target.value.slice(target.selectionStart ?? 0, target.selectionEnd ?? 0)
    return String(getSelection() ?? '')
  }
  let heard: ClipboardEvent | undefined
  const copied = (event: ClipboardEvent) => {
    heard = event
    const own = event.defaultPrevented ? event.clipboardData : null
    const text = own ? own.getData('text/plain') : selectedText(event.composedPath()[0] ?? null)
    const html = own?.getData('text/html') ?? ''
    if (text || html) tell('copied', { text, html })
  }
  // One of the page's listeners may keep the event to itself, and the browser copies all the same.
  const begun = (event: ClipboardEvent) => {
    const text = selectedText(event.composedPath()[0] ?? null)
    setTimeout(() => {
      if (heard !== event && !event.defaultPrevented && text) tell('copied', { text, html: '' })
    })
  }
  for (const type of ['copy', 'cut'] as const) {
    listen(type, begun, { capture: true })
    listen(type, copied)
  }

  type Field = HTMLSelectElement | HTMLInputElement
  let open: Field | null = null
  const describe = (field: Field): Picker => {
    const { x, y, width, height } = field.getBoundingClientRect()
    const isList = field instanceof HTMLSelectElement
    return {
      type: isList ? 'select' : field.type,
      value: field.value,
      attributes: Object.fromEntries(
        [...field.attributes]
          .filter(({ name }) => ['min', 'max', 'step'].includes(name))
          .map(({ name, value }) => [name, value]),
      ),
      options: isList
        ? [...field.options].map(option => {
            const group = option.closest('optgroup')
            return {
              label: option.label,
              group: group?.label ?? null,
              disabled: option.disabled || Boolean(group?.disabled),
            }
          })
        : [],
      selected: isList ? field.selectedIndex : -1,
      x,
      y,
      width,
      height,
      fontSize: Number.parseFloat(getComputedStyle(field).fontSize),
    }
  }
  // Looks when the event is over, as Chromium opens a list or calendar only then.
  const lookForPicker = (event: Event) =>
    setTimeout(() => {
      const target = event.composedPath()[0]
      const place = target instanceof Node ? (target.getRootNode() as Document | ShadowRoot) : document
      const field = place.querySelector<Field>(':is(select, input):open')
      // The key that ends a choice may come up before the choice arrives here.
      if (!field) return
      open = field
      const clicked = event instanceof MouseEvent ? { x: event.clientX, y: event.clientY } : null
      tell('picker', { ...describe(field), clicked })
    })
  listen('mouseup', lookForPicker, { capture: true })
  listen('keyup', lookForPicker, { capture: true })

  return {
    copy: copyTo,

    /** The person went on elsewhere: the field that they were in has to know. */
    blur: () => (document.activeElement as HTMLElement | null)?.blur?.(),

    pick(value: string) {
      if (!open) return
      if (open instanceof HTMLSelectElement) open.selectedIndex = Number(value)
      else open.value = value
      open.dispatchEvent(new Event('input', { bubbles: true, composed: true }))
      open.dispatchEvent(new Event('change', { bubbles: true }))
    },
  }
}
