/**
 * Many people double-click everything. The second click is meant for what they saw: where the first one has put
 * something else under the pointer, or another word on the button, it does nothing.
 */
export function ignorarCliquesPerdidos(): void {
  let visto: unknown[] = []
  let perdido = false
  const julgar = (evento: MouseEvent) => {
    if (evento.type === 'mousedown') {
      const alvo = evento.target as Element
      const botao = alvo.closest('button')
      const antes = visto
      visto = [botao ?? alvo, botao?.textContent]
      perdido = evento.detail > 1 && visto.some((parte, i) => parte !== antes[i])
    }
    // A click without a number comes from the keyboard.
    if (!perdido || evento.detail === 0) return
    evento.preventDefault()
    evento.stopPropagation()
  }
  for (const tipo of ['mousedown', 'click', 'dblclick'] as const) window.addEventListener(tipo, julgar, true)
}
