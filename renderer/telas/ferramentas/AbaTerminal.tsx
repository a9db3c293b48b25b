/*
 * Sends a typed command to `rodar` and shows its output, with the cards that ask for approval in
 * between. It draws on two sources: `terminalDe` has the output and whether a command runs, and
 * the conversation has the approvals. While `rodar` is still waiting, the card turns up in
 * `conversa.itens`, and the answer goes back through `conversa.responder`. The command being typed
 * is the only thing kept here.
 */
import { type FormEvent, useId, useLayoutEffect, useRef, useState } from 'react'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { SaidaDePrograma } from '../../base/controles/SaidaDePrograma'
import { useObservavel } from '../../base/observavel'
import { CartaoDeAprovacao } from '../../claude/chat/CartaoDeAprovacao'
import type { Conversa } from '../../claude/chat/conversa'
import { ehDoTerminal } from '../../claude/chat/itens'
import { rodar, terminalDe } from './terminal'

type Props = { projeto: ProjectSummary; conversa: Conversa }

/** Runs one command at a time in the site's folder. The person approves it here, since this panel covers the chat. */
export function AbaTerminal({ projeto, conversa }: Props) {
  // The id of the command field, which the cards are given as well.
  const campo = useId()
  const { rodando, saida } = useObservavel(terminalDe(projeto.id))
  // Filters and unwraps in one step: an item that is no approval, or one that isn't the
  // terminal's, gives an empty array and so vanishes.
  const aprovacoes = useObservavel(conversa.itens).flatMap(item =>
    item.k === 'aprova' && ehDoTerminal(item.aprovacao) ? item.aprovacao : [],
  )
  const [comando, setComando] = useState('')
  const vazio = !comando.trim()

  const lista = useRef<HTMLDivElement>(null)
  const formulario = useRef<HTMLFormElement>(null)
  // The id and not the object, so that the effect below runs when another approval becomes the
  // last, not on each render. Undefined means that nothing waits.
  const ultima = aprovacoes.at(-1)?.id
  // The person who has sent the command answers next. The card gets the focus as a whole: a key that is still held down must
  // not answer it.
  useLayoutEffect(() => {
    // Focus moves only if it is still in the form, so whoever has gone elsewhere isn't pulled
    // back. The layout effect runs once the card is in the page and before it is painted.
    if (ultima && formulario.current?.contains(document.activeElement))
      lista.current?.querySelector<HTMLElement>('.aprovacao')?.focus()
  }, [ultima])

  // The field is emptied at once, so the next command can be typed while this one waits or runs.
  async function enviar(evento: FormEvent) {
    evento.preventDefault()
    setComando('')
    const rodou = await rodar(projeto, comando.trim())
    // `comando` is still the text as it was sent, `atual` what the field holds now. If `npm test`
    // is refused, it returns to an empty field, but an `ls` typed meanwhile stays.
    if (!rodou) setComando(atual => atual || comando)
  }

  return (
    <div className="painel-secao ferramentas-parte">
      <p className="miudo">
        roda na pasta do projeto. <strong>cada comando pede confirmação</strong>, igualzinho a quando é o
        agente que pede — o cartão aparece no registro, com o comando inteiro à vista. um terminal com atalho
        seria a porta dos fundos de toda a proteção do app.
      </p>
      <SaidaDePrograma className="ferramentas-saida" texto={saida} />
      <p className="so-leitor" role="status">
        {saida && !rodando && 'comando encerrado'}
      </p>
      {ultima && (
        <div ref={lista}>
          {aprovacoes.map(aprovacao => (
            <CartaoDeAprovacao
              key={aprovacao.id}
              aprovacao={aprovacao}
              campo={campo}
              onResponder={(...resposta) => conversa.responder(...resposta)}
            />
          ))}
        </div>
      )}
      <form ref={formulario} className="fila" onSubmit={enviar}>
        <Campo
          id={campo}
          className="mono"
          aria-label="comando"
          placeholder="npm run build"
          value={comando}
          onChange={({ target }) => setComando(target.value)}
        />
        <Botao
          type="submit"
          tamanho="medio"
          disabled={vazio && !rodando}
          ocupado={rodando && (ultima ? 'esperando confirmação…' : 'rodando…')}
        >
          rodar
        </Botao>
      </form>
      {vazio && !rodando && <p className="miudo">escreva um comando</p>}
    </div>
  )
}
