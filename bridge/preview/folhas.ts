// Takes the site's style sheets anew without loading its page again: nothing flashes, and the person stays where they are.
import { documento } from './dom'

/** The new sheets that are still loading. */
let novas: HTMLLinkElement[] = []

/** Each sheet goes when its successor has come. */
export function renovarFolhas(): void {
  for (const nova of novas) nova.remove()
  novas = []
  for (const velha of documento.querySelectorAll<HTMLLinkElement>('link[rel~="stylesheet" i][href]')) {
    if (!velha.href.startsWith(`${location.origin}/`)) continue
    const endereco = new URL(velha.href)
    endereco.searchParams.set('mivo', String(Date.now()))
    const nova = velha.cloneNode() as HTMLLinkElement
    nova.href = endereco.href
    nova.addEventListener('load', () => {
      velha.remove()
      novas = novas.filter(outra => outra !== nova)
    })
    nova.addEventListener('error', () => nova.remove())
    velha.after(nova)
    novas.push(nova)
  }
}
