/*
 * Lets the person edit the template: a campaign name, a list of message variations, and a preview
 * of the selected one. The outer component reads the template and offers another try if that
 * fails; the inner one is shown once the observable holds a value, which mudarMolde relies on.
 * Edits go through mudarMolde, which changes the observable first, so the screen follows at once,
 * and then stores the result. One ref follows the selected card's text box, and both the variable
 * buttons and the focus after adding or deleting depend on it.
 */
import { type ReactNode, type RefObject, useEffect, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { MOLDE } from '../../../shared/limites'
import {
  falsaVariavel,
  VARIAVEIS,
  type Variacao,
  type Variavel,
  variacoesAtivas,
} from '../../../shared/mensagem'
import type { LeadNaTela, Molde } from '../../../shared/registros/scrapper'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { useObservavel } from '../../base/observavel'
import { CartaoDaVariacao } from './CartaoDaVariacao'
import { inserirVariavel, lerMolde, marca, molde, mudarMolde, previaDe, variacoesDe } from './molde'
import './mensagem.css'

type Props = {
  fila: readonly LeadNaTela[]
  /** A campaign is under way, with the template as it was when it began. */
  rodando: boolean
}

/** The template for leads without a message of their own, with up to five variations. */
export function EditorDoMolde(props: Props) {
  const titulo = useId()
  const lido = useObservavel(molde)
  const [falhou, setFalhou] = useState(false)
  // The old failure is cleared first, so the notice disappears while the next attempt runs and
  // comes back only if that fails too.
  const ler = () => {
    setFalhou(false)
    lerMolde().catch(() => setFalhou(true))
  }
  // Runs when the component mounts. If the template was read on an earlier visit, lerMolde finds
  // it in the observable and doesn't ask the main process again.
  useEffect(ler, [])
  return (
    <section className="mensagem" aria-labelledby={titulo}>
      <h2 id={titulo}>mensagem</h2>
      {lido && <Editor molde={lido} {...props} />}
      {falhou && (
        <p className="miudo">
          não deu para ler a sua mensagem.{' '}
          <Botao tom="elo" onClick={ler}>
            tentar de novo
          </Botao>
        </p>
      )}
    </section>
  )
}

function Editor({ molde, fila, rodando }: Props & { molde: Molde }) {
  const id = useId()
  // Changes below are built from this list and not from molde.variacoes, which may be empty:
  // there, with(0, …) would throw a RangeError.
  const variacoes = variacoesDe(molde)
  const [escolhida, setEscolhida] = useState(0)
  // Keeps the index within the list, as variacoes[selecionada] is read without a check further
  // down. With escolhida at 3 and two variations left, it gives 1.
  const selecionada = Math.min(escolhida, variacoes.length - 1)
  // Handed to the selected card alone, so it points to another text box as soon as another card is
  // selected.
  const caixa = useRef<HTMLTextAreaElement>(null)
  const ativas = variacoesAtivas(molde).length

  /** Selects a variation and puts the cursor into it, after one was added or deleted. */
  function irPara(i: number, novas: readonly Variacao[], opcoes?: FocusOptions) {
    // Renders the new list and selection before going on. Without it, the ref would still point to
    // the box selected before, and the focus would land there.
    flushSync(() => {
      mudarMolde({ variacoes: [...novas] })
      // The index counts in the new list: adding to two variations passes 2, the place of the
      // third.
      setEscolhida(i)
    })
    // An added card may be scrolled into view. Deleting passes preventScroll, as it selects the
    // first card and the page would otherwise jump up to it.
    caixa.current?.focus(opcoes)
  }

  // Cards are keyed by the variation's id, so deleting one in the middle doesn't hand its text box
  // to the next. The last remaining variation gets no onApagar, and the button for adding goes
  // away at MOLDE.variacoes.
  return (
    <>
      <label className="campanha-rotulo" htmlFor={id}>
        nome da campanha
      </label>
      <Campo
        id={id}
        placeholder="ex: Prospecção dentistas SP"
        maxLength={MOLDE.nome}
        value={molde.nome}
        onChange={({ target }) => mudarMolde({ nome: target.value })}
      />
      <fieldset className="mensagem-variaveis">
        <legend className="campanha-rotulo">variáveis disponíveis</legend>
        {VARIAVEIS.map(variavel => (
          <Botao
            key={variavel}
            dica={`inserir ${marca(variavel)} no texto`}
            onClick={() => inserir(caixa, variavel)}
          >
            {marca(variavel)}
          </Botao>
        ))}
      </fieldset>
      <p className="miudo">
        a mesma mensagem repetida é o sinal de spam mais forte que existe. escreva a principal e crie outras
        dizendo a mesma coisa de formas diferentes — elas entram em rodízio, e ninguém recebe o texto igual ao
        do vizinho.
      </p>
      <div className="mensagem-titulo">
        <h3>variações da mensagem</h3>
        {ativas > 0 && <span>{ativas === 1 ? '1 ativa' : `${ativas} ativas`}</span>}
      </div>
      {variacoes.map((variacao, i) => (
        <CartaoDaVariacao
          key={variacao.id}
          numero={i + 1}
          variacao={variacao}
          selecionada={i === selecionada}
          caixa={i === selecionada ? caixa : undefined}
          onSelecionar={() => setEscolhida(i)}
          onMudar={mudou => mudarMolde({ variacoes: variacoes.with(i, { ...variacao, ...mudou }) })}
          onApagar={
            variacoes.length > 1
              ? () => irPara(0, variacoes.toSpliced(i, 1), { preventScroll: true })
              : undefined
          }
        />
      ))}
      {variacoes.length < MOLDE.variacoes && (
        <Botao
          className="mensagem-mais"
          onClick={() =>
            irPara(variacoes.length, [...variacoes, { id: `v${Date.now()}`, texto: '', ativa: true }])
          }
        >
          + adicionar variação
        </Botao>
      )}
      <Previa numero={selecionada + 1} variacao={variacoes[selecionada]!} {...{ molde, fila, rodando }} />
    </>
  )
}

type PropsDaPrevia = Props & { numero: number; variacao: Variacao; molde: Molde }

function Previa({ numero, variacao, molde, fila, rodando }: PropsDaPrevia): ReactNode {
  if (!variacao.texto.trim()) return null
  // previaDe compares variations by identity, so this has to be the very object that stands in the
  // template, not a copy of it.
  const { texto, lead, nota } = previaDe(variacao, molde, fila)
  // Looks at the text as written, before any lead's data is filled in.
  const estranha = falsaVariavel(variacao.texto)
  return (
    <div className="mensagem-previa">
      <p className="campanha-rotulo">
        preview · #{numero}
        {lead && ` · ${lead.nome}`}
      </p>
      <blockquote>{texto}</blockquote>
      {estranha && (
        <p className="miudo texto-erro">{estranha} não é uma variável: vai sair escrito assim mesmo</p>
      )}
      <p className="miudo">{rodando ? 'a campanha em curso segue com o molde de quando começou' : nota}</p>
    </div>
  )
}

/**
 * Puts a variable where the cursor is. The whole text is typed anew, so that it can be undone like anything
 * else that was typed.
 */
function inserir({ current: caixa }: RefObject<HTMLTextAreaElement | null>, variavel: Variavel) {
  if (!caixa) return
  // Read before select() below, which replaces the selection, and before the insertion, which can
  // scroll the box.
  const { value, selectionStart, selectionEnd, scrollTop } = caixa
  // With 'Oi, !' and the cursor at 4, nome gives 'Oi, {{nome}}!' and a cursor at 12, right behind
  // the variable.
  const { texto, cursor } = inserirVariavel(value, selectionStart, selectionEnd, variavel)
  caixa.focus()
  // Everything is selected so that the insertion replaces the old text instead of adding the whole
  // new one to it.
  caixa.select()
  document.execCommand('insertText', false, texto)
  // The insertion leaves the cursor at the end of the text, so it is put back behind the variable,
  // and the scroll position after it.
  caixa.setSelectionRange(cursor, cursor)
  caixa.scrollTop = scrollTop
}
