import { type RefObject, useLayoutEffect, useRef } from 'react'
import { useFocoDePassagem } from '../controles/foco'
import { useSaida } from '../controles/saida'
import { type Aviso, dispensar, useAvisos } from './avisos'
import './avisos.css'

const SIMBOLO: Record<Aviso['tom'], string> = { ok: '✓', erro: '▲', trabalho: '·' }

/** The notices, over every screen and every dialog: the newest on top. */
export function ListaDeAvisos() {
  const pilha = useRef<HTMLDivElement>(null)
  const avisos = useAvisos()
  useQueda(pilha)
  return (
    <div ref={pilha} className="avisos" role="status" aria-atomic="false">
      {avisos.map(aviso => (
        <UmAviso key={aviso.id} {...aviso} />
      ))}
    </div>
  )
}

export function UmAviso({ id, texto, tom }: Aviso) {
  const botao = useRef<HTMLButtonElement>(null)
  const aoFocar = useFocoDePassagem(botao)
  useSaida(botao)
  return (
    <button
      ref={botao}
      type="button"
      className={`aviso aviso-${tom}`}
      title="dispensar"
      onFocus={aoFocar}
      onClick={() => dispensar(id)}
    >
      <span aria-hidden="true">{SIMBOLO[tom]}</span>
      {texto}
    </button>
  )
}

/** When a notice goes, those above it slide down instead of jumping. */
function useQueda(pilha: RefObject<HTMLElement | null>): void {
  const alturas = useRef(new Map<HTMLElement, number>())
  useLayoutEffect(() => {
    const avisos = pilha.current!.querySelectorAll<HTMLElement>('.aviso:not(.de-saida)')
    const antes = alturas.current
    alturas.current = new Map([...avisos].map(aviso => [aviso, alturaNaPilha(aviso)]))
    for (const [aviso, altura] of alturas.current) {
      const queda = (antes.get(aviso) ?? altura) - altura
      // Farther than that, the whole pile lies elsewhere: on another screen, or beside a dialog.
      if (queda && Math.abs(queda) < innerHeight / 3)
        aviso.animate({ translate: [`0 ${-queda}px`, '0 0'] }, { duration: 160, easing: CURVA })
    }
  })
}

const CURVA = 'cubic-bezier(0.2, 0.8, 0.2, 1)'

const alturaNaPilha = (aviso: HTMLElement) =>
  aviso.parentElement!.clientHeight - aviso.offsetTop - aviso.offsetHeight
