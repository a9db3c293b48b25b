import { documento } from './dom'

/** What this script has unfolded, and the site keeps closed. */
let abertas: HTMLDetailsElement[] = []

/** What is chosen in a menu or below a question that is folded up can be seen as long as it's chosen. */
export function desdobrar(escolhido: Element | undefined): void {
  const emVolta = (dobra: Element) => escolhido !== undefined && dobra.contains(escolhido)
  for (const dobra of abertas) if (!emVolta(dobra)) dobra.open = false
  abertas = abertas.filter(emVolta)
  for (const dobra of documento.querySelectorAll<HTMLDetailsElement>('details:not([open])'))
    if (emVolta(dobra)) {
      dobra.open = true
      abertas.push(dobra)
    }
}
