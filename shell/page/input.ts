type Send = (kind: string, data?: unknown) => void

/**
 * Hands everything that the person does on the picture of a view to the page behind it. Nothing of it reaches the
 * window's own page, except a drag that began there and only passes over the view. Returns the element that has the
 * focus while the view has it: a text field, since accents, input methods and pasting work only in one.
 */
export function forwardInput(area: HTMLElement, send: Send) {
  const BUTTONS = ['left', 'middle', 'right', 'back', 'forward']
  const keys = document.createElement('textarea')
  keys.ariaLabel = 'página embutida'
  area.append(keys)
  let pressed = false

  const modifiers = ({ altKey, ctrlKey, metaKey, shiftKey }: MouseEvent | KeyboardEvent) =>
    (altKey ? 1 : 0) | (ctrlKey ? 2 : 0) | (metaKey ? 4 : 0) | (shiftKey ? 8 : 0)
  const heldButton = (buttons: number) =>
    buttons & 1 ? 'left' : buttons & 2 ? 'right' : buttons & 4 ? 'middle' : 'none'

  const mouse = (type: string, event: MouseEvent, more: object) => {
    event.stopPropagation()
    send('mouse', {
      type,
      x: event.offsetX,
      y: event.offsetY,
      modifiers: modifiers(event),
      buttons: event.buttons,
      ...more,
    })
  }

  // The button and the number of clicks are in the mouse's events, the right to follow it outside in the pointer's.
  area.addEventListener('pointerdown', event => {
    event.stopPropagation()
    area.setPointerCapture(event.pointerId)
    // An input method opens its list at this place.
    keys.style.translate = `${event.offsetX}px ${event.offsetY}px`
    keys.focus({ preventScroll: true })
  })
  area.addEventListener('mousedown', event => {
    event.preventDefault()
    pressed = true
    mouse('mousePressed', event, { button: BUTTONS[event.button], clickCount: event.detail })
  })
  area.addEventListener('mouseup', event => {
    if (!pressed) return
    pressed = event.buttons !== 0
    mouse('mouseReleased', event, { button: BUTTONS[event.button], clickCount: event.detail })
  })
  area.addEventListener('mousemove', event => {
    if (event.buttons && !pressed) return
    mouse('mouseMoved', event, { button: heldButton(event.buttons) })
  })
  area.addEventListener('mouseleave', () => send('mouse', { type: 'mouseMoved', x: -1, y: -1 }))
  area.addEventListener(
    'wheel',
    event => {
      event.preventDefault()
      mouse('mouseWheel', event, { deltaX: event.deltaX, deltaY: event.deltaY })
    },
    { passive: false },
  )
  for (const type of ['click', 'dblclick', 'auxclick', 'contextmenu', 'dragstart'])
    area.addEventListener(type, event => {
      event.preventDefault()
      event.stopPropagation()
    })

  const isPaste = ({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent) =>
    ((ctrlKey || metaKey) && !altKey && key.toLowerCase() === 'v') || (shiftKey && key === 'Insert')
  let afterAccent = false
  let hasJustCome = false
  keys.addEventListener('focus', () => {
    hasJustCome = true
  })

  const key = (event: KeyboardEvent) => {
    event.stopPropagation()
    const down = event.type === 'keydown'
    // A Tab that was pressed outside has led in here. Its end goes to the page as a whole Tab, which has yet
    // to find the first field.
    const ledIn = hasJustCome && !down && event.key === 'Tab'
    hasJustCome = false
    const character = event.key.length === 1 ? event.key : undefined
    const isCommand = (event.ctrlKey || event.metaKey) && !event.altKey
    // An accent waits for its letter, an input method for more, and the keys of screen keyboards have no code of
    // their own: what comes of them arrives as text.
    const composing =
      event.isComposing || event.keyCode === 0 || event.key === 'Process' || event.key === 'Dead'
    const accented = down && afterAccent && character !== undefined && !isCommand
    if (down && !['Shift', 'AltGraph'].includes(event.key)) afterAccent = event.key === 'Dead'
    // Only the browser may read the clipboard, and it does so for the key that pastes.
    if (composing || accented || isPaste(event)) return
    event.preventDefault()
    const text = down && !isCommand ? (event.key === 'Enter' ? '\r' : character) : undefined
    const message = {
      type: down ? (text ? 'keyDown' : 'rawKeyDown') : 'keyUp',
      key: event.key,
      code: event.code,
      text,
      windowsVirtualKeyCode: event.keyCode,
      modifiers: modifiers(event),
      location: event.location,
      autoRepeat: event.repeat,
    }
    if (ledIn) send('key', { ...message, type: 'rawKeyDown' })
    send('key', message)
  }
  keys.addEventListener('keydown', key)
  keys.addEventListener('keyup', key)

  const typed = (event: InputEvent) => {
    if (event.isComposing) return
    send('text', keys.value)
    keys.value = ''
  }
  keys.addEventListener('input', typed as EventListener)
  keys.addEventListener('compositionupdate', event => send('composition', event.data))
  keys.addEventListener('compositionend', event => {
    send('text', event.data)
    keys.value = ''
  })
  keys.addEventListener('paste', event => {
    event.preventDefault()
    event.stopPropagation()
    const data = event.clipboardData
    send('paste', { text: data?.getData('text/plain') ?? '', html: data?.getData('text/html') ?? '' })
  })

  return keys
}
