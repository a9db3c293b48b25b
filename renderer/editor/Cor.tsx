import { useEffect, useEffectEvent, useId, useRef } from 'react'
import { avisar } from '../avisos/avisos'
import { comoAntes, corValida, paraOSeletor } from './cores'
import { Linha, type Rotulado } from './Linha'
import type { Ligacao } from './useEstilo'
import { useRascunho } from './useRascunho'
import { VoltarAoSite } from './VoltarAoSite'

/** A colour in any way that CSS writes it, or picked. */
export function Cor({ rotulo, titulo, valor, onMudar, onSoltar }: Rotulado & Ligacao) {
  const id = useId()
  const seletor = useRef<HTMLInputElement>(null)
  const { texto, desistir, campo } = useRascunho(valor, digitada => {
    const cor = corValida(digitada)
    if (cor === null) {
      avisar('não é uma cor. escreva como #a03a2b', 'erro')
      return false
    }
    onMudar(cor)
    return onSoltar()
  })
  const pintada = corValida(texto ?? valor) ?? ''

  function mudar(cor: string) {
    desistir()
    onMudar(cor)
  }
  function voltar() {
    mudar('')
    void onSoltar()
  }

  // Told only when the picker closes; React's own event comes with each colour that the pointer passes.
  const escolhida = useEffectEvent(onSoltar)
  useEffect(() => {
    const { current } = seletor
    const fim = () => void escolhida()
    current?.addEventListener('change', fim)
    return () => current?.removeEventListener('change', fim)
  }, [])

  return (
    <Linha rotulo={rotulo} titulo={titulo} para={id}>
      <div className="cor">
        <span
          className="cor-amostra"
          data-vazia={!pintada || pintada.includes('var(') || undefined}
          style={{ backgroundColor: pintada }}
        >
          <input
            ref={seletor}
            type="color"
            aria-label={`${rotulo}: escolher`}
            value={paraOSeletor(pintada)}
            onChange={({ target }) => mudar(comoAntes(target.value, valor))}
          />
        </span>
        <div className="campo com-volta">
          <input type="text" id={id} placeholder="do site" maxLength={100} spellCheck={false} {...campo} />
          <VoltarAoSite rotulo={rotulo} dica="voltar à cor do site" vazio={!valor} onVoltar={voltar} />
        </div>
      </div>
    </Linha>
  )
}
