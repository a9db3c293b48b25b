export interface Question {
  message: string
  /** `confirm` lets the person refuse, `alert` only take note. */
  canRefuse: boolean
}

/** Puts what a view's page says with `alert` or `confirm` over that view. Ends with the person's answer. */
export function askPerson(
  root: ShadowRoot,
  view: DOMRect,
  { message, canRefuse }: Question,
): Promise<boolean> {
  const dialog = document.createElement('div')
  dialog.className = 'dialog'
  dialog.role = 'alertdialog'
  dialog.popover = 'manual'
  const text = document.createElement('p')
  text.textContent = message
  const [accept, refuse] = ['ok', 'cancelar'].map(label => {
    const button = document.createElement('button')
    button.textContent = label
    return button
  }) as [HTMLButtonElement, HTMLButtonElement]
  dialog.append(text, accept, ...(canRefuse ? [refuse] : []))
  Object.assign(dialog.style, { left: `${view.x + view.width / 2}px`, top: `${view.y + 16}px` })
  root.append(dialog)
  dialog.showPopover()
  accept.focus()

  return new Promise(resolve => {
    const end = (answer: boolean) => {
      dialog.remove()
      resolve(answer)
    }
    accept.addEventListener('click', () => end(true))
    refuse.addEventListener('click', () => end(false))
    dialog.addEventListener('keydown', event => {
      event.stopPropagation()
      if (event.key === 'Escape') end(false)
    })
  })
}
