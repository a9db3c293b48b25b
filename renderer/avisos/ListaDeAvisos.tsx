/*
 * Draws the current list of notices and hands its element to `useLugar`, which moves each notice
 * to a free place in the window. A press on a notice dismisses it by its id.
 */
import { useRef } from 'react'
import { useFocoDePassagem } from '../pecas/foco'
import { useSaida } from '../pecas/saida'
import { type Aviso, dispensar, useAvisos } from './avisos'
import { useLugar } from './useLugar'
import './avisos.css'

const SIMBOLO: Record<Aviso['tom'], string> = { ok: '✓', erro: '▲', trabalho: '·' }

/** The notices, over every screen and every dialog: the newest on top. */
export function ListaDeAvisos({ tela }: { tela?: string }) {
  const area = useRef<HTMLDivElement>(null)
  const avisos = useAvisos()
  // Placing needs the drawn elements, hence the ref. A new list or another `tela` has all places
  // sought at once, not at the next tick.
  useLugar(area, avisos, tela)
  return (
    <div ref={area} className="avisos" role="status" aria-atomic="false">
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
