import { useEffect, useMemo, useState } from 'react'
import { variacoesAtivas } from '../../../shared/mensagem'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { Botao } from '../../base/controles/Botao'
import { Observavel, useObservavel } from '../../base/observavel'
import { EditorDoMolde } from '../mensagem/EditorDoMolde'
import { type Campanha, campanha, conexao, iniciar, liberada, pedido, useAndamento } from './andamento'
import { FiltrosDaFila } from './FiltrosDaFila'
import { SEM_FILTROS, temMensagem } from './fila'
import { Intervalo } from './Intervalo'
import { Lista } from './Lista'
import { cabeHoje, NORMAL, nivelDeRisco, RITMOS, type Ritmo, segundosDaFila, tetoDeAmanha } from './ritmo'
import { Situacao } from './Situacao'
import { tirados, useFila } from './useFila'
import './campanha.css'

type Props = {
  /** The best opportunities first. */
  leads: readonly LeadNaTela[]
  onIrParaWhatsapp: () => void
}

// Filters and pace stay when the tab is left, as for connecting WhatsApp: without them, the same button would
// write to everybody.
const escolhidos = new Observavel(SEM_FILTROS)
const ritmoEscolhido = new Observavel<Ritmo | null>(null)

/** From the stored leads to a campaign on WhatsApp: to whom, with which words, and how fast. */
export function TelaDaCampanha({ leads, onIrParaWhatsapp }: Props) {
  useAndamento()
  const atual = useObservavel(campanha)
  const rodando = atual?.situacao === 'rodando'
  const presa = !useObservavel(liberada) && atual?.restrita === true
  const filtros = useObservavel(escolhidos)
  const escolhido = useObservavel(ritmoEscolhido)
  const daFila = useFila(leads, atual, filtros)
  const fila = daFila.fila.leads

  // The pace of the campaign, as long as it runs or nobody chooses another one.
  const daCampanha = RITMOS.find(({ min }) => min === atual?.intervalo.min) ?? NORMAL
  const ritmo = (!rodando && escolhido) || daCampanha
  const hoje = cabeHoje(fila.length, atual, ritmo, useAgora())

  function disparar() {
    // The queue may be a moment behind what was typed, and nobody else is to be written to.
    if (daFila.filtros !== filtros) return
    void iniciar(
      fila.map(({ id }) => id),
      ritmo,
    )
  }

  return (
    <div className="campanha">
      {atual?.situacao === 'parada' && <Parada {...atual} {...{ presa, ritmo, leads, onIrParaWhatsapp }} />}
      <div className="campanha-quem">
        <FiltrosDaFila
          filtros={filtros}
          sobram={daFila.fila.sobram}
          onMudar={mudou => escolhidos.mudar({ ...filtros, ...mudou })}
        />
        <Lista leads={leads} rodando={rodando} daFila={daFila} />
      </div>
      <div className="campanha-como">
        <EditorDoMolde fila={fila} rodando={rodando} />
        <Intervalo ritmo={ritmo} travado={rodando} onEscolher={novo => ritmoEscolhido.mudar(novo)} />
        <Situacao
          campanha={atual}
          presa={presa}
          risco={nivelDeRisco({
            hoje,
            intervalo: ritmo,
            doMolde: fila.filter(lead => !temMensagem(lead)).length,
            variacoes: variacoesAtivas(daFila.molde).length,
          })}
          plano={{
            quantos: fila.length,
            hoje,
            amanha: tetoDeAmanha(atual),
            segundos: segundosDaFila(fila.length, ritmo),
          }}
          onDisparar={disparar}
          onIrParaWhatsapp={onIrParaWhatsapp}
        />
      </div>
    </div>
  )
}

const MINUTO_MS = 60_000

/** The time, each minute anew: in the evening fewer messages fit into the day. */
function useAgora(): Date {
  const [agora, setAgora] = useState(() => new Date())
  useEffect(() => {
    const relogio = setInterval(() => setAgora(new Date()), MINUTO_MS)
    return () => clearInterval(relogio)
  }, [])
  return agora
}

type PropsDaParada = Pick<Campanha, 'motivo' | 'faltam'> & Props & { presa: boolean; ritmo: Ritmo }

/** Why the campaign has stopped, before any number, and the way to go on. */
function Parada({ motivo, faltam: daCampanha, presa, ritmo, leads, onIrParaWhatsapp }: PropsDaParada) {
  const whatsapp = useObservavel(conexao)
  const indo = useObservavel(pedido)
  const fora = useObservavel(tirados)
  const faltam = useMemo(() => {
    // Some leads may have been deleted since.
    const ids = new Set(leads.map(({ id }) => id))
    return daCampanha.filter(id => ids.has(id) && !fora.has(id))
  }, [daCampanha, leads, fora])
  return (
    <div className="campanha-parada" tabIndex={-1}>
      <p>a campanha parou — {motivo}</p>
      {!presa &&
        faltam.length > 0 &&
        (whatsapp === 'conectado' ? (
          <Botao ocupado={indo === 'iniciar' && 'começando…'} onClick={() => iniciar(faltam, ritmo)}>
            {faltam.length === 1
              ? 'continuar com o que falta'
              : `continuar com os ${faltam.length} que faltam`}
          </Botao>
        ) : (
          whatsapp && <Botao onClick={onIrParaWhatsapp}>conectar o WhatsApp para continuar</Botao>
        ))}
    </div>
  )
}
