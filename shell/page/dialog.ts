export interface Question {
  message: string
  /** `confirm` lets the person refuse, `alert` only take note. */
  canRefuse: boolean
}

interface Place {
  root: ShadowRoot
  view: DOMRect
  /** Stands above the message: a site's words mustn't pass for the application's. */
  speaker: string
  /** A page may ask at any time: it mustn't take the keys of somebody who types elsewhere. */
  takesFocus: boolean
  /** The page no longer waits for an answer. */
  gone?: AbortSignal
}

/** Puts a message, such as a page's `alert` or `confirm`, over its view. Ends with the person's answer. */
export function askPerson(
  { message, canRefuse }: Question,
  { root, view, speaker, takesFocus, gone }: Place,
): Promise<boolean> {
  const dialog = document.createElement('div')
  dialog.className = 'dialog'
  dialog.role = 'alertdialog'
  dialog.popover = 'manual'
  const name = document.createElement('small')
  name.textContent = speaker
  const text = document.createElement('p')
  text.textContent = message
  const [accept, refuse] = ['ok', 'cancelar'].map(label => {
    const button = document.createElement('button')
    button.textContent = label
    return button
  }) as [HTMLButtonElement, HTMLButtonElement]
  dialog.append(name, text, accept, ...(canRefuse ? [refuse] : []))
  Object.assign(dialog.style, { left: `${view.x + view.width / 2}px`, top: `${view.y + 16}px` })
  root.append(dialog)
  dialog.showPopover()
  if (takesFocus) accept.focus()

  return new Promise(resolve => {
    const end = (answer: boolean) => {
      dialog.remove()
      resolve(answer)
    }
    accept.addEventListener('click', () => end(true))
    refuse.addEventListener('click', () => end(false))
    gone?.addEventListener('abort', () => end(false))
    dialog.addEventListener('keydown', event => {
      event.stopPropagation()
      if (event.key === 'Escape') end(false)
    })
  })
}
