import { formatarNumero, pl } from '../../../shared/formatos'
import { MOLDE } from '../../../shared/limites'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { Botao } from '../../base/controles/Botao'
import { useObservavel } from '../../base/observavel'
import { custoDe, escreverParaCada, redacao } from './redacao'

type Props = {
  leads: readonly LeadNaTela[]
  /** The template has something for them. */
  comMolde: boolean
  /** How many a campaign takes. */
  ate: number
  rodando: boolean
}

/** What becomes of leads without a message of their own, and the way to one. */
export function SemMensagem({ leads, comMolde, ate, rodando }: Props) {
  const andamento = useObservavel(redacao.andamento)
  const um = leads.length === 1
  const gasto = `(gasta ${custoDe(Math.min(leads.length, ate))})`
  return (
    <>
      {leads.length > 0 && (
        <p className="campanha-nota">
          <strong>{formatarNumero(leads.length)}</strong> {um ? 'lead' : 'leads'} sem mensagem do site —{' '}
          {comMolde ? (
            `${um ? 'vai receber' : 'vão receber'} o texto do molde`
          ) : (
            <span className="texto-erro">{um ? 'não entra' : 'não entram'} na fila</span>
          )}
          {!andamento && (
            <>
              {comMolde ? ' · ' : '. escreva o molde ao lado, ou: '}
              <Botao tom="elo" disabled={rodando} onClick={() => escreverParaCada(leads.slice(0, ate))}>
                {leads.length > ate
                  ? `escrever para os ${ate} primeiros ${gasto}`
                  : `escrever uma para cada ${gasto}`}
              </Botao>
            </>
          )}
        </p>
      )}
      {andamento && <Redacao {...andamento} />}
    </>
  )
}

/** Leads that a campaign leaves out, because of how long their messages are. */
export const MensagensLongas = ({ leads }: { leads: readonly LeadNaTela[] }) =>
  leads.length > 0 && (
    <p className="campanha-nota">
      <span className="texto-erro">
        {pl(leads.length, 'mensagem longa demais', 'mensagens longas demais')} para a campanha:
      </span>{' '}
      {leads.map(({ nome }) => nome).join(', ')}. ela manda até {MOLDE.texto} letras. encurte a mensagem na
      aba Leads, ou o molde ao lado
    </p>
  )

/** The progress has a line of its own, so that nothing moves when the names change. */
function Redacao({ feitos, total, atual }: { feitos: number; total: number; atual: string }) {
  const parando = useObservavel(redacao.parando)
  return (
    <div className="campanha-nota campanha-redacao">
      <p className="uma-linha">
        escrevendo {feitos} de {total} · {atual}
      </p>
      {parando ? (
        'terminando…'
      ) : (
        <Botao tom="elo" onClick={redacao.parar}>
          parar
        </Botao>
      )}
    </div>
  )
}
