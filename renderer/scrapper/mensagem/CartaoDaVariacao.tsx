import { type RefObject, useId } from 'react'
import { MOLDE } from '../../../shared/limites'
import type { Variacao } from '../../../shared/mensagem'
import { BotaoIcone } from '../../base/controles/Botao'
import { IconeFechar } from '../../base/controles/icones'

type Props = {
  numero: number
  variacao: Variacao
  selecionada: boolean
  caixa?: RefObject<HTMLTextAreaElement | null>
  onSelecionar: () => void
  onMudar: (mudou: Partial<Variacao>) => void
  /** Missing for the only variation: there is always one. */
  onApagar?: () => void
}

/** One variation of the message. Whoever clicks on it, or writes in it, has selected it. */
export function CartaoDaVariacao(props: Props) {
  const { numero, variacao, selecionada, caixa, onSelecionar, onMudar, onApagar } = props
  const { texto, ativa } = variacao
  const id = useId()
  return (
    <article
      className="variacao"
      data-selecionada={selecionada}
      aria-labelledby={id}
      tabIndex={-1}
      onFocus={onSelecionar}
    >
      <header>
        <h4 id={id}>
          #{numero}
          {numero === 1 && ' principal'}
        </h4>
        <label>
          <span id={`${id}estado`}>{ativa ? 'ativa' : 'desligada'}</span>
          <input
            type="checkbox"
            role="switch"
            aria-checked={ativa}
            aria-labelledby={`${id} ${id}estado`}
            className="chave"
            checked={ativa}
            onChange={({ target }) => onMudar({ ativa: target.checked })}
          />
        </label>
        {onApagar && (
          <BotaoIcone nome={`apagar a variação ${numero}`} dica="apagar esta variação" onClick={onApagar}>
            <IconeFechar />
          </BotaoIcone>
        )}
      </header>
      <textarea
        ref={caixa}
        aria-labelledby={id}
        rows={5}
        maxLength={MOLDE.texto}
        placeholder={
          numero === 1
            ? 'Olá {{nome}}! vi que vocês atendem em {{cidade}}…'
            : 'a mesma ideia, com outras palavras'
        }
        value={texto}
        onChange={({ target }) => onMudar({ texto: target.value })}
      />
    </article>
  )
}
