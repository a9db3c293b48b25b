/**
 * Many people double-click everything. The second click is meant for what they saw: where the first one has put
 * something else under the pointer, it does nothing.
 */
export function ignorarCliquesPerdidos(): void {
  let apertado: Element | null = null
  let perdido = false
  const julgar = (evento: MouseEvent) => {
    if (evento.type === 'mousedown') {
      const alvo = evento.target as Element
      const antes = apertado
      apertado = alvo.closest('button') ?? alvo
      perdido = evento.detail > 1 && apertado !== antes
    }
    // A click without a number comes from the keyboard.
    if (!perdido || evento.detail === 0) return
    evento.preventDefault()
    evento.stopPropagation()
  }
  for (const tipo of ['mousedown', 'click', 'dblclick'] as const) window.addEventListener(tipo, julgar, true)
}
