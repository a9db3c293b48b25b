/*
 * Shows, inside the Studio, what the conversation tells about a drawing. The conversation's items
 * are observed, and `useDesenho` says where among them the drawing begins and ends; the items
 * between become steps, texts and errors. Approvals take a path of their own, and appear even when
 * no drawing is shown. Answers go back to the same conversation.
 */
import { useState } from 'react'
import { formatarNumero } from '../../../shared/formatos'
import type { Aprovacao } from '../../../shared/registros/agente'
import { Ponto } from '../../base/controles/Sinais'
import { useAVista } from '../../base/controles/useAVista'
import { useObservavel } from '../../base/observavel'
import { CartaoDeAprovacao } from '../chat/CartaoDeAprovacao'
import type { Conversa } from '../chat/conversa'
import { ehDoTerminal, novoId } from '../chat/itens'
import { Texto } from '../chat/Texto'
import { CAMPO } from './campo'
import { useDesenho } from './useDesenho'
import './andamento.css'

/**
 * Older steps drop out: of ten, the fourth to the tenth are listed.
 */
const MAX_PASSOS = 7

/** How the drawing goes, taken from the site's own conversation, and what the agent waits for. */
export function Andamento({ conversa }: { conversa: Conversa }) {
  const itens = useObservavel(conversa.itens)
  const { desenho, acabou, desenhando } = useDesenho(conversa)
  /** The last item's id when the Studio opened: a drawing that had ended before is told in the chat only. */
  const [aberto] = useState(novoId)
  // With `aberto` at 40, a drawing that ended at 35 stays hidden and one that ended at 52 is
  // shown. One that is still going is shown in either case. This relies on ids that grow.
  const mostra = desenho && (desenhando || (acabou && desenho.ate > aberto))

  // What the terminal asks is left out here.
  const aprovacoes = itens.flatMap(item =>
    item.k === 'aprova' && !ehDoTerminal(item.aprovacao) ? [item.aprovacao] : [],
  )
  // Both bounds are exclusive: the items that mark the beginning and the end aren't part of what
  // is shown.
  const dele = mostra ? itens.filter(({ id }) => id > desenho.desde && id < desenho.ate) : []
  const passos = dele.filter(item => item.k === 'ledger').slice(-MAX_PASSOS)

  return (
    <div className="andamento-do-desenho" role="log" aria-label="andamento do desenho">
      {aprovacoes.length > 0 && (
        <div className="andamento-aprovacoes">
          <h3>o agente está esperando você:</h3>
          {aprovacoes.map(aprovacao => (
            <AprovacaoAVista key={aprovacao.id} aprovacao={aprovacao} conversa={conversa} />
          ))}
        </div>
      )}
      {mostra && (
        <div className="andamento-turno">
          {desenhando && (
            <p>
              <Ponto tom="trabalhando" /> desenhando…
            </p>
          )}
          {passos.length > 0 && (
            <ol className="andamento-passos mono" aria-live="off">
              {passos.map(({ id, entry }) => (
                <li key={id}>
                  <span>{entry.verb}</span> <span>{entry.target}</span>
                </li>
              ))}
            </ol>
          )}
          {dele.map(item =>
            item.k === 'agent' ? (
              <Texto key={item.id} text={item.text} fechado={item.fechado} />
            ) : (
              item.k === 'erro' && <Erro key={item.id} texto={item.text} />
            ),
          )}
          {acabou && desenho.tokens > 0 && (
            <p className="miudo">{formatarNumero(desenho.tokens)} tokens neste desenho</p>
          )}
        </div>
      )}
    </div>
  )
}

/**
 * A component of its own, because `useAVista` is a hook and can't be called inside the `map`
 * above.
 */
const Erro = ({ texto }: { texto: string }) => (
  <p ref={useAVista()} className="fluxo-erro">
    {texto}
  </p>
)

/**
 * Like `Erro`, it exists so that every card gets its own call of the hook. The arrow function
 * calls `responder` on the conversation, which keeps its `this`.
 */
function AprovacaoAVista({ aprovacao, conversa }: { aprovacao: Aprovacao; conversa: Conversa }) {
  return (
    <div ref={useAVista()}>
      <CartaoDeAprovacao
        aprovacao={aprovacao}
        campo={CAMPO}
        onResponder={(...resposta) => conversa.responder(...resposta)}
      />
    </div>
  )
}
