/*
 * Shows the same measurement of the context in two sizes: a ring with a percentage for the bar,
 * and a panel with the breakdown. The ring is reckoned from its props alone. The panel also asks
 * for the project's skills and connections once it is mounted, and draws them when the answers
 * arrive. Without a measurement the ring shows a dash, and the panel leaves the breakdown out but
 * still lists what the agent can reach.
 */
import { useEffect, useRef, useState } from 'react'
import { formatarTokens } from '../../../shared/formatos'
import { LIMITE_DE_CONTEXTO } from '../../../shared/modelos'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Anel } from '../../base/controles/Anel'
import { Chip } from '../../base/controles/Botao'
import { useFocoDentro } from '../../base/controles/foco'
import { Flutuante } from '../../base/controles/Menu'
import type { ContextoMedido } from '../chat/conversa'
import { faixaDoContexto, recadoDoContexto } from './medidas'
import './contexto.css'

/**
 * From the band of fullness to the tone of the chip and its ring. Undefined sets no tone, so the
 * first band keeps their ordinary look.
 */
const TONS = { ok: undefined, atencao: 'ambar', cheio: 'erro' } as const

/**
 * Null tokens and 0 tokens differ: null shows a dash and the hint about the first message, 0 shows
 * "0%" and the counts.
 */
type PropsDoCirculo = { tokens: number | null; limite?: number; ativo?: boolean; onClick: () => void }

/** How full the conversation's context is. */
export function CirculoDeContexto({ tokens, limite = LIMITE_DE_CONTEXTO, ativo, onClick }: PropsDoCirculo) {
  // Held at 1 at most: 250 000 tokens of a limit of 200 000 would be 1.25, and become 1 and
  // "100%". Null counts as 0 and gives an empty ring.
  const fracao = Math.min((tokens ?? 0) / limite, 1)
  const pct = `${Math.round(fracao * 100)}%`
  // The band is judged by the exact fraction and not by the rounded text: 0.848 is shown as 85%,
  // but goes in as 0.848.
  const faixa = faixaDoContexto(fracao)
  const tom = TONS[faixa]
  return (
    <Chip
      tom={tom}
      aberto={ativo}
      aria-label={`contexto da conversa: ${pct}`}
      dica={
        tokens === null
          ? 'contexto da conversa — aparece depois da primeira mensagem'
          : `${formatarTokens(tokens)} de ${formatarTokens(limite)} · ${recadoDoContexto(faixa)}`
      }
      onClick={onClick}
    >
      <Anel fracao={fracao} tom={tom} />
      {tokens === null ? '—' : pct}
    </Chip>
  )
}

/**
 * The legend takes this many categories from the front of the list, in the order in which they
 * come. Nothing is sorted here, and the grid isn't shortened.
 */
const NA_LEGENDA = 6

/** What fills the context, and what the agent sees of the world. */
export function Contexto({ projeto, medido }: { projeto: ProjectSummary; medido: ContextoMedido | null }) {
  const { skills, conexoes } = useAlcance(projeto.id)
  // The section has a tabIndex of -1, so code can put the focus on it although Tab doesn't stop
  // there.
  const painel = useRef<HTMLElement>(null)
  useFocoDentro(painel)
  return (
    <Flutuante>
      <section ref={painel} className="contexto" aria-label="contexto da conversa" tabIndex={-1}>
        {medido && <Ocupacao {...medido} />}
        <h2>o que o agente enxerga agora</h2>
        <dl>
          <dt>pasta</dt>
          <dd className="mono">{projeto.displayPath}</dd>
          <dt>skills</dt>
          <dd>{skills.join(' · ') || 'nenhuma instalada'}</dd>
          <dt>conexões</dt>
          <dd>{conexoes.join(' · ') || 'só a biblioteca do Mivo'}</dd>
        </dl>
        <p>
          fora da pasta do projeto o agente não lê nem escreve, e todo comando de terminal pede confirmação.
        </p>
      </section>
    </Flutuante>
  )
}

/**
 * Heading and grid appear together, only if there are squares; the legend depends on its own list
 * and can stand without them. Inside the legend, `tokens` is the count of that category and hides
 * the total of the same name.
 */
const Ocupacao = ({ tokens, limite, porCategoria, grade }: ContextoMedido) => (
  <>
    {grade.length > 0 && (
      <>
        <h2>
          contexto {formatarTokens(tokens)} / {formatarTokens(limite)} · {Math.round((tokens / limite) * 100)}
          %
        </h2>
        <div className="contexto-grade" aria-hidden="true">
          {grade.map(({ cor }, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a square is its place
            <i key={i} style={{ background: cor }} />
          ))}
        </div>
      </>
    )}
    {porCategoria.length > 0 && (
      <ul className="contexto-legenda">
        {porCategoria.slice(0, NA_LEGENDA).map(({ nome, tokens, cor }) => (
          <li key={nome}>
            <i style={{ background: cor }} />
            {nome} <b>{formatarTokens(tokens)}</b>
          </li>
        ))}
      </ul>
    )}
  </>
)

/** The names of the skills and connections that are at the agent's hand; empty until they are known. */
function useAlcance(projectId: string) {
  const [skills, setSkills] = useState<string[]>([])
  const [conexoes, setConexoes] = useState<string[]>([])
  // The two requests don't wait for each other. If one fails, its list stays as it was and the
  // other is still filled in.
  useEffect(() => {
    // Skills count only if they are installed, connections only if they are enabled. The second
    // handler takes a failure in, so that it doesn't become an unhandled rejection.
    mivo.skills.list(projectId).then(
      lista => setSkills(lista.filter(({ instalada }) => instalada).map(({ nome }) => nome)),
      () => undefined,
    )
    mivo.mcp.list(projectId).then(
      lista => setConexoes(lista.filter(({ enabled }) => enabled).map(({ name }) => name)),
      () => undefined,
    )
  }, [projectId])
  return { skills, conexoes }
}
