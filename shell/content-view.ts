import type { WebContentsView } from './view'
import type { BrowserWindow } from './window'

/** The views that lie over a window's page. They are drawn in it, so each new document is given them again. */
export class ContentView {
  readonly children: WebContentsView[] = []

  constructor(readonly window: BrowserWindow) {
    window.webContents.on('dom-ready', () => {
      for (const view of this.children) view.attached(window)
    })
    window.once('closed', () => {
      for (const view of this.children.splice(0)) view.detached()
    })
  }

  /** The last one added lies on top, also when it was there before. */
  addChildView(view: WebContentsView): void {
    this.removeChildView(view)
    this.children.push(view)
    view.attached(this.window)
  }

  removeChildView(view: WebContentsView): void {
    const index = this.children.indexOf(view)
    if (index === -1) return
    this.children.splice(index, 1)
    view.detached()
  }
}
