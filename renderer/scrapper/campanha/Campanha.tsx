import { useMemo, useState } from 'react'
import { variacoesAtivas } from '../../../shared/mensagem'
import type { Lead } from '../../../shared/registros/scrapper'
import { Botao } from '../../controles/Botao'
import { useObservavel } from '../../observavel'
import { type Campanha, campanha, conectado, iniciar, pedido, useAndamento } from './andamento'
import { FiltrosDaFila } from './FiltrosDaFila'
import { SEM_FILTROS, temMensagem } from './fila'
import { Intervalo } from './Intervalo'
import { Lista } from './Lista'
import { Mensagem } from './Mensagem'
import { cabeHoje, NORMAL, nivelDeRisco, RITMOS, segundosDaFila } from './ritmo'
import { Situacao } from './Situacao'
import { useFila } from './useFila'
import './campanha.css'

type Props = {
  /** The best opportunities first. */
  leads: readonly Lead[]
  onIrParaWhatsapp: () => void
}

/** From the stored leads to a campaign on WhatsApp: to whom, with which words, and how fast. */
export function ScrapperZap({ leads, onIrParaWhatsapp }: Props) {
  useAndamento()
  const atual = useObservavel(campanha)
  const rodando = atual?.situacao === 'rodando'
  const [filtros, setFiltros] = useState(SEM_FILTROS)
  const [escolhido, setRitmo] = useState(NORMAL)
  const daFila = useFila(leads, atual, filtros)
  const fila = daFila.fila.leads

  // While it runs, that of the campaign, which may have been begun on an earlier visit.
  const emCurso = rodando && RITMOS.find(({ min }) => min === atual.intervalo.min)
  const ritmo = emCurso || escolhido
  const hoje = cabeHoje(fila.length, atual)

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
      {atual?.situacao === 'parada' && (
        <Parada {...atual} leads={leads} onIrParaWhatsapp={onIrParaWhatsapp} />
      )}
      <div className="campanha-quem">
        <FiltrosDaFila
          filtros={filtros}
          sobram={daFila.fila.sobram}
          onMudar={mudou => setFiltros({ ...filtros, ...mudou })}
        />
        <Lista leads={leads} rodando={rodando} daFila={daFila} />
      </div>
      <div className="campanha-como">
        <Mensagem fila={fila} rodando={rodando} />
        <Intervalo
          ritmo={ritmo}
          travado={rodando}
          risco={nivelDeRisco({
            hoje,
            intervalo: ritmo,
            doMolde: fila.filter(lead => !temMensagem(lead)).length,
            variacoes: variacoesAtivas(daFila.molde).length,
          })}
          onEscolher={setRitmo}
        />
        <Situacao
          campanha={atual}
          plano={{ quantos: fila.length, hoje, segundos: segundosDaFila(fila.length, ritmo) }}
          onDisparar={disparar}
          onIrParaWhatsapp={onIrParaWhatsapp}
        />
      </div>
    </div>
  )
}

type PropsDaParada = Pick<Campanha, 'motivo' | 'faltam' | 'intervalo'> & Props

/** Whoever was writing to clients needs the reason before any number, and the way on. */
function Parada({ motivo, faltam: daCampanha, intervalo, leads, onIrParaWhatsapp }: PropsDaParada) {
  const ligado = useObservavel(conectado)
  const indo = useObservavel(pedido)
  // Some may have been deleted since.
  const faltam = useMemo(() => {
    const ids = new Set(leads.map(({ id }) => id))
    return daCampanha.filter(id => ids.has(id))
  }, [daCampanha, leads])
  const continuar =
    faltam.length === 1 ? 'continuar com o que falta' : `continuar com os ${faltam.length} que faltam`
  return (
    <div className="campanha-parada" tabIndex={-1}>
      <p>a campanha parou — {motivo}</p>
      {faltam.length > 0 && ligado !== null && (
        <Botao
          ocupado={indo === 'iniciar' && 'começando…'}
          onClick={ligado ? () => iniciar(faltam, intervalo) : onIrParaWhatsapp}
        >
          {ligado ? continuar : `conectar para ${continuar}`}
        </Botao>
      )}
    </div>
  )
}
