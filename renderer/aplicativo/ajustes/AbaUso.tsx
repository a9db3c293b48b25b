// What Mivo has spent on this machine, as the usage book tells it.
import { type KeyboardEvent, useEffect, useState, useTransition } from 'react'
import { bytesEmTexto, dia, dinheiro, formatarTokens, pl } from '../../../shared/formatos'
import type { Extrato, ExtratoDaConta, TotalDeUso } from '../../../shared/registros/uso'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Tabela as Grade } from '../../base/controles/Tabela'
import { Secao } from './linhas'
import './uso.css'

/**
 * A failed read becomes the value 'falhou' instead of a rejection, so callers tell the outcomes
 * apart by comparing and need no catch.
 */
const ler = (): Promise<ExtratoDaConta | 'falhou'> => mivo.uso.extrato().catch(() => 'falhou')

/** The statement is read when the tab opens. What is spent while it stays open shows the next time. */
export function AbaUso() {
  // Null means still reading, 'falhou' that the read failed, and an object is the statement
  // itself. The order of the tests in the markup below relies on these three.
  const [extrato, setExtrato] = useState<ExtratoDaConta | 'falhou' | null>(null)
  // The transition lasts until the async function given to ocupar has finished, so ocupado covers
  // the whole wait without being reset by hand. Trying again and erasing share it, which is enough
  // because their buttons are never shown together.
  const [ocupado, ocupar] = useTransition()

  useEffect(() => {
    ler().then(setExtrato)
  }, [])

  // Puts a new statement in place after a button was pressed. The first read goes straight to
  // setExtrato instead, since no button disappears then and the focus shouldn't move.
  function trocar(novo: ExtratoDaConta) {
    // The pressed button disappears with the statement. The keyboard goes on from the tab, unless the person has left
    // already.
    if (document.activeElement?.closest('.uso'))
      document.querySelector<HTMLElement>('[role=tab][aria-selected=true]')?.focus()
    // This comes after the focus has been moved: once the statement is replaced the button may be
    // gone, and the test for a focus inside '.uso' would no longer find it.
    setExtrato(novo)
  }

  const tentarDeNovo = () =>
    ocupar(async () => {
      // On another failure the state stays 'falhou', so the button remains where it is, with its
      // focus, and only the message tells that it was tried.
      const lido = await ler()
      if (lido === 'falhou') avisar('ainda não deu para ler o livro', 'erro')
      else trocar(lido)
    })

  const apagar = () =>
    ocupar(async () => {
      // Erasing answers with the statement that follows it, so no second read is needed. If it
      // counts no turns, the page changes to the text for an empty book. On failure the old
      // statement stays on screen.
      try {
        trocar(await mivo.uso.apagar())
        avisar('livro apagado — a contagem recomeça do zero')
      } catch {
        avisar('não deu para apagar o histórico. tente de novo', 'erro')
      }
    })

  // In the first branch extrato is either null or 'falhou', so testing whether it is truthy is
  // enough to tell failure from waiting. A statement whose total since the beginning has 0 turns
  // counts as empty, and then the button for erasing isn't offered either.
  return (
    <div className="uso">
      {extrato === null || extrato === 'falhou' ? (
        <>
          <p className="ajustes-dica" role="status">
            {extrato ? 'não deu para ler o livro.' : 'lendo o livro…'}
          </p>
          {extrato && (
            <Botao ocupado={ocupado} onClick={tentarDeNovo}>
              tentar de novo
            </Botao>
          )}
        </>
      ) : extrato.sempre.turnos ? (
        <Livro extrato={extrato} apagando={ocupado} onApagar={apagar} />
      ) : (
        <Secao titulo="nada medido ainda">
          <p>
            o Mivo passou a gravar cada turno a partir desta versão. mande uma mensagem em qualquer site e o
            extrato começa aqui.
          </p>
          <p>o que aconteceu antes não entra: não havia de onde reconstruir.</p>
        </Secao>
      )}
    </div>
  )
}

type PropsDoLivro = { extrato: ExtratoDaConta; apagando: boolean; onApagar: () => void }

/**
 * The three tables share one row shape: chave is the React key and nome the visible text. Sites
 * bring their own nome, which may occur twice, so the row is keyed by projeto. Models use their id
 * for both.
 */
const Livro = ({ extrato, apagando, onApagar }: PropsDoLivro) => (
  <>
    <div className="uso-resumo">
      <dl className="uso-totais">
        <Total nome="hoje" total={extrato.hoje} />
        <Total nome="esta semana" total={extrato.semana} />
        <Total nome="este mês" total={extrato.mes} />
        <Total nome="desde sempre" total={extrato.sempre} />
      </dl>
      {extrato.nocional && (
        <p>
          você paga a <strong>assinatura</strong>, não o token — então o valor em dólar aqui é uma referência,
          não uma fatura. serve para comparar sites e modelos entre si.
        </p>
      )}
    </div>
    <Secao titulo="últimos 30 dias">
      <Tira dias={extrato.ultimos30} />
      <p className="miudo">a pergunta que esta tira responde é uma só: teve um dia fora da curva.</p>
    </Secao>
    <Tabela
      titulo="por site"
      linhas={extrato.porProjeto.map(total => ({ ...total, chave: total.projeto }))}
    />
    <Tabela
      titulo="por modelo"
      linhas={extrato.porModelo.map(total => ({ ...total, chave: total.modelo, nome: total.modelo }))}
    />
    <Tabela
      titulo="por origem"
      linhas={extrato.porOrigem.map(total => ({
        ...total,
        chave: total.origem,
        nome: NOME_DA_ORIGEM[total.origem] ?? total.origem,
      }))}
    />
    <Secao titulo="o que este extrato não é">
      <p>
        ele conta o que <strong>o Mivo</strong> gastou nesta máquina, desde {dia(extrato.desde)}. o que você
        usar no claude.ai, no terminal ou em outro app não aparece aqui — e aparece na sua conta da Anthropic.
        os dois números nunca vão bater.
      </p>
      <p>o livro ocupa {bytesEmTexto(extrato.bytes)} em disco, e nada nele expira sozinho.</p>
      <Botao tom="perigo" ocupado={apagando} onClick={onApagar}>
        apagar o histórico
      </Botao>
    </Secao>
  </>
)

/**
 * Keyed by plain string, as an origin may have no entry here. Livro then shows the origin's own
 * name, so its costs still appear in the table.
 */
const NOME_DA_ORIGEM: Record<string, string> = {
  chat: 'conversa nos sites',
  estudio: 'Estúdio de referências',
  scrapper: 'Scrapper',
}

const Total = ({ nome, total: { usd, tokens, turnos } }: { nome: string; total: TotalDeUso }) => (
  <div>
    <dt>{nome}</dt>
    <dd className="mono">{dinheiro(usd)}</dd>
    <dd>
      {formatarTokens(tokens)} tokens · <span>medido em {pl(turnos, 'turno', 'turnos')}</span>
    </dd>
  </div>
)

/** One bar a day, as high as its share of the dearest day. */
function Tira({ dias }: { dias: Extrato['ultimos30'] }) {
  // The floor keeps the division sound: with nothing spent on any day it would be 0 / 0, and with
  // no days Math.max would give -Infinity. Costs of 0.5, 2 and 0 make a peak of 2 and bars of 25%,
  // 100% and 2%, the last one raised from 0 so that it can still be seen.
  const pico = Math.max(0.0001, ...dias.map(({ usd }) => usd))
  // Only the first bar is a stop for the Tab key; the others have tabIndex -1, which still lets
  // andarPelosDias focus them. Otherwise the keyboard would have to pass through every day to
  // leave the strip.
  return (
    <ol className="uso-tira" aria-label="últimos 30 dias" onKeyDown={andarPelosDias}>
      {dias.map(({ dia: data, usd }, i) => {
        // Without an hour the date would count as UTC, which here may be the day before.
        const texto = `${dia(`${data}T12:00`)} · ${dinheiro(usd)}`
        // On a day with spending data-vazio is undefined, which leaves the attribute out
        // altogether; a false would be written into the page as text and still match a selector
        // for the attribute.
        return (
          <li key={data} data-dica={texto} data-vazio={!usd || undefined} tabIndex={i ? -1 : 0}>
            <span className="so-leitor">{texto}</span>
            <div style={{ height: `${Math.max(2, (usd / pico) * 100)}%` }} />
          </li>
        )
      })}
    </ol>
  )
}

/** The arrow keys go from bar to bar, as the pointer does. */
function andarPelosDias({ key, target }: KeyboardEvent) {
  // A key event starts at the focused element, which here is the bar itself, so its siblings are
  // the days before and after.
  const { previousElementSibling, nextElementSibling } = target as HTMLElement
  const vizinho = { ArrowLeft: previousElementSibling, ArrowRight: nextElementSibling }[key]
  // Other keys find nothing in the table above, and at either end the sibling is null. In both
  // cases the focus stays where it is; it doesn't wrap around.
  if (vizinho) (vizinho as HTMLElement).focus()
}

/**
 * chave must be unique within its table, while nome is only shown.
 */
type LinhaDaTabela = TotalDeUso & { chave: string; nome: string }

/**
 * Without rows the whole section is left out, heading included.
 */
const Tabela = ({ titulo, linhas }: { titulo: string; linhas: readonly LinhaDaTabela[] }) =>
  linhas.length > 0 && (
    <Secao titulo={titulo}>
      <Grade aria-label={titulo}>
        <thead>
          <tr>
            <th>nome</th>
            <th className="numero">custo</th>
            <th className="numero">tokens</th>
            <th className="numero">turnos</th>
          </tr>
        </thead>
        <tbody>
          {linhas.map(({ chave, nome, usd, tokens, turnos }) => (
            <tr key={chave}>
              <th scope="row">{nome}</th>
              <td className="numero mono">{dinheiro(usd)}</td>
              <td className="numero">{formatarTokens(tokens)}</td>
              <td className="numero">{turnos}</td>
            </tr>
          ))}
        </tbody>
      </Grade>
    </Secao>
  )
