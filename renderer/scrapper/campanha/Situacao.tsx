/*
 * Shows one of three views: a running campaign with its stop button, a restricted account, or the
 * plan for the next campaign. The parent supplies the campaign, risk and plan, while the
 * connection and the pending request are observed from `andamento`. Stopping and lifting the
 * restriction go straight there; starting goes through the parent. `Agora` redraws by itself, so
 * the countdown doesn't redraw the rest.
 */
import { useEffect, useReducer } from 'react'
import { contagem } from '../../../shared/formatos'
import { HORARIO } from '../../../shared/limites'
import { Botao } from '../../base/controles/Botao'
import { useObservavel } from '../../base/observavel'
import { type Campanha, conexao, liberar, parar, pedido, proximo } from './andamento'
import type { Risco } from './ritmo'
import { notaDoPlano, type Plano, semMensagem } from './textos'

const CORES = { baixo: 'ok', moderado: 'ambar', alto: 'erro' } as const

type Props = {
  campanha: Campanha | null
  /** WhatsApp has restricted the account, and the person hasn't said yet that this is over. */
  presa: boolean
  /**
   * Its level picks the colour, and its reasons are appended to the sentence about being blocked.
   */
  risco: Risco
  plano: Plano
  onDisparar: () => void
  onIrParaWhatsapp: () => void
}

/** Always in sight: what the campaign does now and next, or how one begins. */
export function Situacao({ campanha, presa, risco, plano, onDisparar, onIrParaWhatsapp }: Props) {
  // Null until the first answer arrives. The idle view then shows neither the start nor the
  // connect button, so nobody is told too early that WhatsApp is disconnected.
  const whatsapp = useObservavel(conexao)
  const ligado = whatsapp === 'conectado'
  // Keeps its value for a moment after the request is done. That holds the start button disabled
  // after a stop, so a hurried second press doesn't start a campaign.
  const indo = useObservavel(pedido)
  const oRisco = (
    <p className="risco" data-tom={CORES[risco.nivel]}>
      {[`risco ${risco.nivel} de o WhatsApp bloquear a sua conta`, ...risco.motivos].join(' · ')}
    </p>
  )
  // Comes before `presa`, so that a running campaign can be stopped even when the account is
  // marked as restricted.
  if (campanha?.situacao === 'rodando')
    return (
      <section className="situacao" aria-label="situação da campanha" tabIndex={-1}>
        <p className="titulo titulo-grande" role="status">
          {campanha.enviados} de {campanha.total}
        </p>
        <Botao
          tom="perigo"
          tamanho="grande"
          disabled={indo === 'iniciar'}
          ocupado={indo === 'parar' && 'parando…'}
          onClick={parar}
        >
          parar a campanha
        </Botao>
        {oRisco}
        <div className="miudo">
          <p>
            <Agora {...campanha} />
            {semMensagem(campanha)}
          </p>
        </div>
      </section>
    )
  // Returns before the start button is reached: the only way on from here is the person's word
  // that the restriction is over.
  if (presa)
    return (
      <section className="situacao" aria-label="situação da campanha" tabIndex={-1}>
        <p className="titulo titulo-grande">conta restrita</p>
        <Botao tamanho="grande" onClick={liberar}>
          o WhatsApp já me liberou
        </Botao>
        <div className="miudo">
          <p>o aviso do WhatsApp diz até quando. antes disso, não mande nada a quem você não conhece</p>
        </div>
      </section>
    )
  return (
    <section className="situacao" aria-label="situação da campanha" tabIndex={-1}>
      <p className="titulo titulo-grande">{plano.hoje} hoje</p>
      {ligado && (
        <Botao
          tom="principal"
          tamanho="grande"
          disabled={!plano.quantos || indo === 'parar' || indo === 'liberar'}
          ocupado={indo === 'iniciar' && 'começando…'}
          onClick={onDisparar}
        >
          disparar campanha
        </Botao>
      )}
      {whatsapp && !ligado && (
        <Botao tom="zap" tamanho="grande" onClick={onIrParaWhatsapp}>
          conectar na aba WhatsApp
        </Botao>
      )}
      {oRisco}
      <div className="miudo">
        <p>{notaDoPlano(plano)}</p>
        {campanha?.situacao === 'terminada' && (
          <p>
            a última terminou: {campanha.enviados} de {campanha.total}
            {semMensagem(campanha)}
          </p>
        )}
        {campanha && (
          <p>
            hoje: <strong>{campanha.enviadosHoje}</strong> de {campanha.tetoDeHoje}
          </p>
        )}
        {ligado && plano.quantos > 0 && (
          <p>
            das {HORARIO.inicio}h às {HORARIO.fim}h, com o Mivo aberto. ninguém recebe duas vezes
          </p>
        )}
        {whatsapp && !ligado && <p className="texto-erro">o WhatsApp não está conectado</p>}
      </div>
    </section>
  )
}

/**
 * What a campaign under way does, or does next. It counts down, so it is a component of its own that draws
 * itself each second.
 */
export function Agora({ agora, espera }: Pick<Campanha, 'agora' | 'espera'>) {
  // A moment on this computer's clock in milliseconds, or 0 when no step is due.
  const quando = useObservavel(proximo)
  // The number itself is never read; raising it forces a redraw, which reads the clock anew.
  const [, bater] = useReducer((batidas: number) => batidas + 1, 0)
  // A lead being written to or a reason for waiting hides the countdown, so no timer runs for
  // them.
  const conta = !agora && !espera && quando > 0
  // Depends on `conta` alone: a new due time keeps the same timer and is used at the next draw.
  useEffect(() => {
    if (!conta) return
    const relogio = setInterval(bater, 1_000)
    return () => clearInterval(relogio)
  }, [conta])
  if (agora) return `mandando: ${agora}`
  if (espera) return espera
  // With 12,400 ms left this gives 12; with 400 ms left it gives 0, which reads as 'esperando'.
  const falta = Math.round((quando - Date.now()) / 1_000)
  return falta > 0 ? `próximo em ~${contagem(falta)}` : 'esperando'
}
