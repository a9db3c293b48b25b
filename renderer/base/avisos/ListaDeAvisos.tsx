import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react'
import { Botao } from '../controles/Botao'
import { useFocoDePassagem } from '../controles/foco'
import { useSaida } from '../controles/saida'
import { type Aviso, aceitar, avisos, dispensar, useAvisos } from './avisos'
import './avisos.css'

const SIMBOLO: Record<Aviso['tom'], string> = { ok: '✓', erro: '▲', trabalho: '·' }

/** The notices, over every screen and every dialog: the newest on top. */
export function ListaDeAvisos() {
  const pilha = useRef<HTMLDivElement>(null)
  const lista = useAvisos()
  useQueda(pilha)
  useLugar(pilha)
  useEffect(() => {
    window.addEventListener('keydown', desfazer)
    return () => window.removeEventListener('keydown', desfazer)
  }, [])
  return (
    <div ref={pilha} className="avisos" role="status" aria-atomic="false">
      {lista.map(aviso => (
        <UmAviso key={aviso.id} {...aviso} />
      ))}
    </div>
  )
}

export function UmAviso(aviso: Aviso) {
  const { id, texto, tom, acao } = aviso
  const caixa = useRef<HTMLDivElement>(null)
  const aoFocar = useFocoDePassagem(caixa)
  useSaida(caixa)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears where the focus came from
    <div ref={caixa} className={`aviso aviso-${tom}`} onFocus={aoFocar}>
      <button type="button" title="dispensar" onClick={() => dispensar(id)}>
        <span aria-hidden="true">{SIMBOLO[tom]}</span>
        {texto}
      </button>
      {acao && (
        <Botao dica="Ctrl+Z" onClick={() => aceitar(aviso)}>
          {acao.nome}
        </Botao>
      )}
    </div>
  )
}

/** Ctrl+Z does what the newest notice offers: Tab would hardly get there before it goes. A text that is typed in undoes its own. */
function desfazer(evento: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, shiftKey, target } = evento
  if (!(ctrlKey || metaKey) || shiftKey || key.toLowerCase() !== 'z') return
  const aviso = avisos.valor.findLast(({ acao }) => acao)
  if (!aviso || (target as Element).matches('input, textarea')) return
  evento.preventDefault()
  aceitar(aviso)
}

/**
 * Tells the style sheets how much room the notices take, from the window's lower edge. It is given back with the last of them,
 * so that what ends above them doesn't move with each.
 */
function useLugar(pilha: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const { current } = pilha
    let lugar = 0
    const observador = new ResizeObserver(() => {
      const altura = current!.offsetHeight
      lugar = altura && Math.max(lugar, altura + MARGEM)
      document.documentElement.style.setProperty('--avisos', `${lugar}px`)
    })
    observador.observe(current!)
    return () => observador.disconnect()
  }, [pilha])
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
      if (queda) aviso.animate({ translate: [`0 ${-queda}px`, '0 0'] }, { duration: 160, easing: CURVA })
    }
  })
}

/** Between the notices and the window's edge. */
const MARGEM = 18

const CURVA = 'cubic-bezier(0.2, 0.8, 0.2, 1)'

const alturaNaPilha = (aviso: HTMLElement) =>
  aviso.parentElement!.clientHeight - aviso.offsetTop - aviso.offsetHeight
