export interface PickerOption {
  label: string
  group: string | null
  disabled: boolean
}

/** A field of a view's page whose list or calendar the person has opened, with its place in that page. */
export interface Picker {
  type: string
  value: string
  attributes: Record<string, string>
  options: PickerOption[]
  selected: number
  x: number
  y: number
  width: number
  height: number
  fontSize: number
}

/**
 * Lists, calendars and colour tables open outside the page that has them, where a picture of the page doesn't reach.
 * So the window's page gets an unseen field of the same kind at the same place, and the browser opens that one's.
 * Ends with the value chosen (for a list, the number of the option), or null.
 */
export function openPicker(root: ShadowRoot, picker: Picker): Promise<string | null> {
  const { type, value, attributes, options, selected, x, y, width, height, fontSize } = picker
  let field: HTMLSelectElement | HTMLInputElement
  if (type === 'select') {
    field = document.createElement('select')
    const groups = new Map<string, HTMLOptGroupElement>()
    for (const [index, { label, group, disabled }] of options.entries()) {
      const option = new Option(label, String(index))
      option.disabled = disabled
      if (group === null) {
        field.append(option)
        continue
      }
      const parent = groups.get(group) ?? document.createElement('optgroup')
      if (!groups.has(group)) field.append(parent)
      groups.set(group, parent)
      parent.label = group
      parent.append(option)
    }
    field.selectedIndex = selected
  } else {
    field = document.createElement('input')
    field.type = type
    for (const [name, text] of Object.entries(attributes)) field.setAttribute(name, text)
    field.value = value
  }
  field.className = 'picker'
  Object.assign(field.style, {
    left: `${x}px`,
    top: `${y}px`,
    width: `${width}px`,
    height: `${height}px`,
    fontSize: `${fontSize}px`,
  })
  root.append(field)
  const before = field.value
  // Makes the browser lay the field out; otherwise calendars open at the window's corner.
  field.getBoundingClientRect()
  field.showPicker()

  return new Promise(resolve => {
    // No event tells that a picker closed without a choice.
    const look = () => {
      if (field.matches(':open')) return requestAnimationFrame(look)
      field.remove()
      resolve(field.value === before ? null : field.value)
    }
    look()
  })
}
