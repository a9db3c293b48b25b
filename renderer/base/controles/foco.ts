// Where the keyboard's focus goes: when something opens over the page and closes again, and from key to key.
import {
  type FocusEvent,
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'

/** The screen, which a dialog puts out of reach. Notices lie outside it and stay alive. */
export const fundo = () => document.getElementById('aplicacao')!

/** Whoever listens, or uses the keyboard, goes on from the title of the screen. */
export function focarTitulo(): void {
  const titulo = fundo().querySelector<HTMLElement>('h1, h2')
  if (!titulo) return
  titulo.tabIndex = -1
  titulo.focus({ preventScroll: true })
}

/** Takes the focus in, unless something inside has it already, and gives it back to where it was. */
export function useFocoDentro(caixa: RefObject<HTMLElement | null>): void {
  // Read while drawing: a field with `autoFocus` has it before any effect runs.
  const [antes] = useState(() => document.activeElement as HTMLElement | null)
  useLayoutEffect(() => {
    if (!caixa.current?.contains(document.activeElement)) caixa.current?.focus({ preventScroll: true })
  }, [caixa])
  // Given back late, when the page below is no longer inert. What took the focus in the meantime keeps it.
  useEffect(
    () => () => {
      if (document.activeElement !== document.body) return
      // Whoever has scrolled on meanwhile stays there.
      antes?.focus({ preventScroll: true })
      // What is gone or disabled takes no focus, and the body itself is nowhere.
      if (document.activeElement === document.body) focarTitulo()
    },
    [antes],
  )
}

/**
 * For what goes by itself, which may be while the focus is in it: whoever is there goes on where they were before. Answers
 * what to do `onFocus`.
 */
export function useFocoDePassagem(caixa: RefObject<HTMLElement | null>) {
  const antes = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const { current } = caixa
    return () => {
      if (!current?.contains(document.activeElement)) return
      antes.current?.focus()
      if (current.contains(document.activeElement)) focarTitulo()
    }
  }, [caixa])
  return ({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) => {
    if (!currentTarget.contains(relatedTarget)) antes.current = relatedTarget as HTMLElement | null
  }
}

const QUE_SEGURA = '[tabindex="-1"]'

/**
 * For a change that may take the focused control away or disable it: what holds it, such as its row, has the focus then, or the
 * row beside it when that is gone too, or what is around them.
 */
export function semPerderFoco(mudar: () => void): void {
  const lugar = document.activeElement?.closest<HTMLElement>(QUE_SEGURA)
  const lugares = [lugar, lugar?.nextElementSibling, lugar?.previousElementSibling]
  for (let fora = lugar; fora; fora = fora.parentElement?.closest<HTMLElement>(QUE_SEGURA)) lugares.push(fora)
  flushSync(mudar)
  for (const onde of lugares)
    if (document.activeElement?.matches('body, :disabled')) (onde as HTMLElement | null)?.focus()
}

/** Escape pressed anywhere closes the element, unless something lies over it. */
export function useEscape(caixa: RefObject<HTMLElement | null>, fechar: (() => void) | undefined): void {
  useEffect(() => {
    const tecla = (evento: globalThis.KeyboardEvent) => {
      const coberto = caixa.current?.closest('[inert]')
      if (evento.key === 'Escape' && !evento.defaultPrevented && !coberto) fechar?.()
    }
    window.addEventListener('keydown', tecla)
    return () => window.removeEventListener('keydown', tecla)
  }, [caixa, fechar])
}

/** For `onKeyDown` around a row or column of buttons: goes where the key says, round and round, and answers the button. */
export function andar(
  evento: KeyboardEvent<HTMLElement>,
  antes: 'ArrowLeft' | 'ArrowUp',
  depois: 'ArrowRight' | 'ArrowDown',
): HTMLButtonElement | undefined {
  const botoes = [...evento.currentTarget.querySelectorAll('button')]
  const atual = botoes.indexOf(document.activeElement as HTMLButtonElement)
  const alvo = {
    [antes]: botoes.at(atual - 1),
    [depois]: botoes[(atual + 1) % botoes.length],
    Home: botoes[0],
    End: botoes.at(-1),
  }[evento.key]
  if (!alvo) return
  evento.preventDefault()
  alvo.focus()
  return alvo
}

const FOCAVEIS = 'a[href], button, input, select, textarea, [tabindex]'

/** For `onKeyDown`: Tab goes round inside the element instead of leaving it. */
export function darAVolta(evento: KeyboardEvent<HTMLElement>): void {
  if (evento.key !== 'Tab') return
  const alvos = [...evento.currentTarget.querySelectorAll<HTMLElement>(FOCAVEIS)].filter(
    alvo => alvo.tabIndex >= 0 && !alvo.matches(':disabled') && alvo.checkVisibility(),
  )
  const [de, para] = evento.shiftKey ? [alvos[0], alvos.at(-1)] : [alvos.at(-1), alvos[0]]
  const noComeco = evento.shiftKey && document.activeElement === evento.currentTarget
  if (document.activeElement !== de && !noComeco) return
  evento.preventDefault()
  para?.focus()
}
