/*
 * Tells how many leads have no message of their own, whether the template covers them, and offers
 * to have one written for each. The progress and the stop request are observed from `redacao`, so
 * they belong to no single mounted component.
 */
import { formatarNumero } from '../../../shared/formatos'
import { MAX_CAMPANHA } from '../../../shared/limites'
import type { Lead } from '../../../shared/registros/scrapper'
import { Botao } from '../../controles/Botao'
import { useObservavel } from '../../observavel'
import { escreverParaCada, redacao } from './redacao'

type Props = {
  leads: readonly Lead[]
  /** The template has something for them. */
  comMolde: boolean
  rodando: boolean
}

/** What becomes of leads without a message of their own, and the way to one. */
export function SemMensagem({ leads, comMolde, rodando }: Props) {
  const andamento = useObservavel(redacao.andamento)
  const parando = useObservavel(redacao.parando)
  // Picks singular or plural for the noun and for both verbs below.
  const um = leads.length === 1
  // With no leads left it still stays while writing is under way, since the progress and the
  // button that stops it are shown here.
  if (!leads.length && !andamento) return null
  // A running campaign disables only the start of writing, not its stop. Leads beyond
  // `MAX_CAMPANHA` aren't handed over, and the button then says so.
  return (
    <p className="campanha-nota">
      {leads.length > 0 && (
        <>
          <strong>{formatarNumero(leads.length)}</strong> {um ? 'lead' : 'leads'} sem mensagem do site —{' '}
          {comMolde ? (
            `${um ? 'vai receber' : 'vão receber'} o texto do molde · `
          ) : (
            <span className="texto-erro">
              {um ? 'não entra' : 'não entram'} na fila{andamento ? ' · ' : '. escreva o molde ao lado, ou: '}
            </span>
          )}
        </>
      )}
      {andamento ? (
        <>
          escrevendo {andamento.feitos} de {andamento.total} · {andamento.atual} ·{' '}
          {parando ? (
            'terminando…'
          ) : (
            <Botao tom="elo" onClick={redacao.parar}>
              parar
            </Botao>
          )}
        </>
      ) : (
        <Botao tom="elo" disabled={rodando} onClick={() => escreverParaCada(leads.slice(0, MAX_CAMPANHA))}>
          {leads.length > MAX_CAMPANHA
            ? `escrever para os ${MAX_CAMPANHA} primeiros (gasta token)`
            : 'escrever uma para cada (gasta token)'}
        </Botao>
      )}
    </p>
  )
}
