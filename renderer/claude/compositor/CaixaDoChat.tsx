import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useSyncExternalStore } from 'react'
import { Botao } from '../../base/controles/Botao'
import { useObservavel } from '../../base/observavel'
import type { Conversa } from '../chat/conversa'
import './caixa.css'

type Props = { conversa: Conversa; semCredencial: boolean }

/** Where the person writes. The field keeps its own text, so that a typed key draws nothing but the field. */
export function CaixaDoChat({ conversa, semCredencial }: Props) {
  const { caixa } = conversa
  const campo = useRef<HTMLTextAreaElement>(null)
  const botao = useRef<HTMLButtonElement>(null)
  const trabalhando = useObservavel(conversa.trabalhando)
  const temBriefing = useObservavel(conversa.temBriefing)
  const vazia = useSyncExternalStore(caixa.ouvir, () => !caixa.valor.trim())

  useEffect(() => {
    if (!semCredencial) campo.current?.focus()
  }, [semCredencial])

  // When something else than typing changes the text, the person goes on writing at its end.
  useLayoutEffect(() => {
    const mostrar = () => {
      const { current } = campo
      if (!current || current.value === caixa.valor) return
      current.value = caixa.valor
      current.focus()
      current.scrollTop = current.scrollHeight
    }
    mostrar()
    return caixa.ouvir(mostrar)
  }, [caixa])

  // The send button is about to become the stop button, or the other way round, and may be disabled. Who has the focus on it
  // goes on in the field.
  useEffect(
    () =>
      conversa.trabalhando.ouvir(() => {
        if (document.activeElement === botao.current) campo.current?.focus()
      }),
    [conversa],
  )

  const convite =
    temBriefing === false
      ? 'conte sobre o site: de quem é, o que faz, para quem fala, que tom quer…'
      : 'landing page para estúdio de arquitetura, tom sóbrio'

  function tecla(evento: KeyboardEvent) {
    // While an accent or a word is being composed, Enter belongs to the input method.
    if (evento.key !== 'Enter' || evento.shiftKey || evento.nativeEvent.isComposing) return
    evento.preventDefault()
    conversa.enviar()
  }

  return (
    <div className="caixa" data-convite={convite}>
      <textarea
        ref={campo}
        id="caixa-do-chat"
        aria-label="mensagem para o agente"
        placeholder={convite}
        disabled={semCredencial}
        onChange={evento => caixa.mudar(evento.target.value)}
        onKeyDown={tecla}
      />
      <Botao
        ref={botao}
        tom={trabalhando ? 'simples' : 'principal'}
        aria-label={trabalhando ? 'parar o agente' : undefined}
        disabled={!trabalhando && (vazia || semCredencial)}
        onClick={() => (trabalhando ? conversa.parar() : conversa.enviar())}
      >
        {trabalhando ? 'parar' : 'enviar'}
      </Botao>
    </div>
  )
}
