/**
 * Builds a popover from rows, places it, then takes over the window's keys until a row is chosen
 * or the menu is dismissed. Mouse and arrow keys share one current row, which can't be a separator
 * or a disabled row. Every way out goes through the same closing step, which ends the window's
 * listeners, removes the menu and settles the promise.
 */
export interface MenuRow {
  label: string
  enabled: boolean
  separator: boolean
}

/**
 * Draws a context menu with its corner at a point of the page, or as near as it fits. The focus and the selection stay
 * where they are, because the menu's commands are about them. Ends with the index of the chosen row, or -1.
 */
export function popUpMenu(root: ShadowRoot, rows: MenuRow[], x: number, y: number): Promise<number> {
  const menu = document.createElement('div')
  menu.className = 'menu'
  menu.role = 'menu'
  menu.popover = 'manual'
  const items = rows.map(({ label, enabled, separator }) => {
    const item = document.createElement('div')
    item.role = separator ? 'separator' : 'menuitem'
    item.textContent = label
    if (!enabled) item.ariaDisabled = 'true'
    return item
  })
  menu.append(...items)
  root.append(menu)
  menu.showPopover()
  // Has to come after showPopover: a closed popover isn't laid out and would measure zero.
  const { width, height } = menu.getBoundingClientRect()
  menu.style.left = `${Math.max(0, Math.min(x, innerWidth - width))}px`
  // Flips above the point when there is no room below: y 700 and height 200 in a window of 800
  // give top 500.
  menu.style.top = `${y + height > innerHeight ? Math.max(0, y - height) : y}px`

  const canChoose = (index: number) => Boolean(rows[index]?.enabled && !rows[index].separator)
  let current = -1
  const mark = (index: number) => {
    items[current]?.classList.remove('current')
    current = canChoose(index) ? index : -1
    items[current]?.classList.add('current')
  }
  const step = (by: 1 | -1, from: number) => {
    // Counting the tries ends the search when no row can be chosen.
    for (let tries = 0, index = from; tries < rows.length; tries++) {
      index = (index + by + rows.length) % rows.length
      if (canChoose(index)) return mark(index)
    }
  }

  return new Promise(resolve => {
    const listening = new AbortController()
    const close = (index: number) => {
      listening.abort()
      menu.remove()
      resolve(index)
    }
    const choose = (index: number) => {
      if (canChoose(index)) close(index)
    }
    const keys: Record<string, () => void> = {
      ArrowDown: () => step(1, current),
      // With no current row, starting from 0 wraps to the last row; starting from -1 would pass
      // over it.
      ArrowUp: () => step(-1, current === -1 ? 0 : current),
      Home: () => step(1, -1),
      End: () => step(-1, 0),
      Enter: () => choose(current),
      ' ': () => choose(current),
      Escape: () => close(-1),
      Tab: () => close(-1),
    }
    const options = { capture: true, signal: listening.signal }
    window.addEventListener(
      'keydown',
      event => {
        event.preventDefault()
        event.stopImmediatePropagation()
        keys[event.key]?.()
      },
      options,
    )
    window.addEventListener(
      'pointerdown',
      ({ clientX, clientY }) => {
        // Outside the closed tree an event shows only the host, so the root itself is asked what
        // lies at the point.
        if (!menu.contains(root.elementFromPoint(clientX, clientY))) close(-1)
      },
      options,
    )
    window.addEventListener('resize', () => close(-1), options)
    // Capturing also catches the blur of elements in the page, which mustn't close the menu.
    window.addEventListener('blur', ({ target }) => target === window && close(-1), options)

    // Gives -1 for the menu's own edge, which marks and chooses nothing.
    const rowOf = ({ target }: Event) => items.indexOf(target as HTMLDivElement)
    menu.addEventListener('mousemove', event => mark(rowOf(event)))
    menu.addEventListener('mouseleave', () => mark(-1))
    menu.addEventListener('mousedown', event => event.preventDefault())
    menu.addEventListener('click', event => choose(rowOf(event)))
    menu.addEventListener('contextmenu', event => {
      event.preventDefault()
      event.stopPropagation()
    })
  })
}
