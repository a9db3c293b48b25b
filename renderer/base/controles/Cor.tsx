/*
 * Lets a colour be typed or picked, with both ways working on the one value in `visto`. Typed text
 * is a draft until `corValida` accepts it, and then goes to `ligacao.onMudar`. The picker sends
 * the colours it passes through `mover`, and `soltar` follows when it closes. Going back to the
 * site's colour sends an empty string through `escolher`.
 */
import { useEffect, useEffectEvent, useId, useRef } from 'react'
import { avisar } from '../avisos/avisos'
import { comoAntes, corValida, paraOSeletor } from './cores'
import { LinhaDeCampo, type Rotulado } from './LinhaDeCampo'
import { type Ligacao, useMovimento } from './useMovimento'
import { useRascunho } from './useRascunho'
import { VoltarAoSite } from './VoltarAoSite'

/** A colour in any way that CSS writes it, or picked. */
export function Cor({ rotulo, titulo, ...ligacao }: Rotulado & Ligacao) {
  const id = useId()
  const seletor = useRef<HTMLInputElement>(null)
  const { visto, mover, soltar, escolher } = useMovimento(ligacao)
  const { texto, desistir, campo } = useRascunho(visto, digitada => {
    const cor = corValida(digitada)
    if (cor === null) {
      avisar('não é uma cor. escreva como #a03a2b', 'erro')
      return false
    }
    return ligacao.onMudar(cor)
  })
  // The sample follows the draft while there is one; text that is no colour paints nothing.
  const pintada = corValida(texto ?? visto) ?? ''

  // The draft goes first, since it would come before the picked colour in `texto ?? visto`.
  function mudar(cor: string) {
    desistir()
    mover(cor)
  }
  function voltar() {
    desistir()
    escolher('')
  }

  // This event comes only when the picker closes; React's own comes with each colour that the pointer passes.
  const escolhida = useEffectEvent(soltar)
  // Listens once for the life of the field; the effect event still calls the `soltar` of the
  // latest render.
  useEffect(() => {
    const { current } = seletor
    const fim = () => void escolhida()
    current?.addEventListener('change', fim)
    return () => current?.removeEventListener('change', fim)
  }, [])

  return (
    <LinhaDeCampo rotulo={rotulo} titulo={titulo} para={id}>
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
            onChange={({ target }) => mudar(comoAntes(target.value, visto))}
          />
        </span>
        <div className="campo com-volta">
          <input type="text" id={id} placeholder="do site" maxLength={100} spellCheck={false} {...campo} />
          <VoltarAoSite rotulo={rotulo} dica="voltar à cor do site" vazio={!visto} onVoltar={voltar} />
        </div>
      </div>
    </LinhaDeCampo>
  )
}
