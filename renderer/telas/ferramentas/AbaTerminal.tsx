import { type FormEvent, useId, useLayoutEffect, useRef, useState } from 'react'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { SaidaDePrograma } from '../../base/controles/SaidaDePrograma'
import { useObservavel } from '../../base/observavel'
import { Aprovacao } from '../../claude/chat/Aprovacao'
import type { Conversa } from '../../claude/chat/conversa'
import { ehDoTerminal } from '../../claude/chat/itens'
import { rodar, terminalDe } from './terminal'

type Props = { projeto: ProjectSummary; conversa: Conversa }

/** Runs one command at a time in the site's folder. Its card is also in the chat, which this panel covers. */
export function AbaTerminal({ projeto, conversa }: Props) {
  const campo = useId()
  const { rodando, saida } = useObservavel(terminalDe(projeto.id))
  const cartoes = useObservavel(conversa.itens).flatMap(item =>
    item.k === 'aprova' && ehDoTerminal(item.card) ? item.card : [],
  )
  const [comando, setComando] = useState('')
  const vazio = !comando.trim()

  const perguntas = useRef<HTMLDivElement>(null)
  const formulario = useRef<HTMLFormElement>(null)
  const pergunta = cartoes.at(-1)?.id
  // Whoever has asked for the command answers next. The card has the focus as a whole: no key still held down answers it.
  useLayoutEffect(() => {
    if (pergunta && formulario.current?.contains(document.activeElement))
      perguntas.current?.querySelector<HTMLElement>('.aprovacao')?.focus()
  }, [pergunta])

  async function enviar(evento: FormEvent) {
    evento.preventDefault()
    setComando('')
    const rodou = await rodar(projeto, comando.trim())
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
      {pergunta && (
        <div ref={perguntas}>
          {cartoes.map(card => (
            <Aprovacao
              key={card.id}
              card={card}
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
          ocupado={rodando && (pergunta ? 'esperando confirmação…' : 'rodando…')}
        >
          rodar
        </Botao>
      </form>
      {vazio && !rodando && <p className="miudo">escreva um comando</p>}
    </div>
  )
}
