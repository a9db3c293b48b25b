import { memo, useLayoutEffect, useState } from 'react'
import { Botao } from '../../base/controles/Botao'
import { useObservavel } from '../../base/observavel'
import { CartaoDeAprovacao } from './CartaoDeAprovacao'
import { Comeco } from './Comeco'
import type { Conversa } from './conversa'
import { agrupar, type ItemDoLedger, type ItemSolto } from './itens'
import { LedgerLinha } from './LedgerLinha'
import { Rolagem } from './rolagem'
import { Texto } from './Texto'
import './fluxo.css'

type Props = {
  conversa: Conversa
  /** The question to the person in a site without a briefing. */
  instrucao: string
}

/** The conversation on the screen, scrolled to its end while the person is there. */
export function Fluxo({ conversa, instrucao }: Props) {
  const itens = useObservavel(conversa.itens)
  const carregada = useObservavel(conversa.carregada)
  const temBriefing = useObservavel(conversa.temBriefing)
  const [rolagem] = useState(() => new Rolagem())
  const longe = useObservavel(rolagem.longe)

  // Whoever sends a message has done reading further up, and sees it.
  const ultimo = itens.at(-1)
  const enviado = ultimo?.k === 'user' ? ultimo.id : null
  useLayoutEffect(() => {
    if (enviado) rolagem.longe.mudar(false)
  }, [enviado, rolagem])

  return (
    <div className="fluxo">
      {carregada && itens.length === 0 && (
        <div className="fluxo-rolagem">
          <div className="fluxo-itens">
            <Comeco temBriefing={temBriefing} instrucao={instrucao} caixa={conversa.caixa} />
          </div>
        </div>
      )}
      {/* A screen reader reads out what is added to a log, so the log begins with the saved conversation already in it. */}
      {carregada && itens.length > 0 && (
        <div
          ref={rolagem.ligar}
          className="fluxo-rolagem"
          role="log"
          aria-label="conversa"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
          tabIndex={0}
          onScroll={rolagem.rolou}
          onScrollEnd={rolagem.parou}
          onKeyDown={rolagem.teclou}
          onWheel={rolagem.girou}
          onTouchMove={rolagem.arrastou}
          onPointerDown={rolagem.apertou}
        >
          <div className="fluxo-itens">
            {agrupar(itens).map(grupo =>
              grupo.tipo === 'ledger' ? (
                <Linhas key={grupo.chave} itens={grupo.itens} />
              ) : (
                <Bloco key={grupo.chave} item={grupo.itens[0]} conversa={conversa} />
              ),
            )}
          </div>
          {longe && (
            <Botao className="fluxo-acompanhar" aria-live="off" onClick={rolagem.acompanhar}>
              ↓ acompanhar
            </Botao>
          )}
        </div>
      )}
    </div>
  )
}

/** Drawn anew only when the last line has changed, or another has come after it: the others never change. */
const Linhas = memo(
  ({ itens }: { itens: readonly ItemDoLedger[] }) => (
    <div className="ledger" aria-live="off">
      {itens.map(({ id, entry }) => (
        <LedgerLinha key={id} entry={entry} />
      ))}
    </div>
  ),
  (antes, agora) => antes.itens.length === agora.itens.length && antes.itens.at(-1) === agora.itens.at(-1),
)

const Bloco = memo(({ item, conversa }: { item: ItemSolto; conversa: Conversa }) => {
  switch (item.k) {
    case 'user':
      return (
        <p className="fluxo-pessoa">
          <span className="so-leitor">você: </span>
          {item.text}
        </p>
      )
    case 'agent':
      return <Texto text={item.text} fechado={item.fechado} />
    case 'erro':
      return <p className="fluxo-erro">{item.text}</p>
    case 'aprova':
      return (
        <CartaoDeAprovacao
          aprovacao={item.aprovacao}
          onResponder={(...resposta) => conversa.responder(...resposta)}
        />
      )
  }
})
