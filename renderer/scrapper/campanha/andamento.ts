// The campaign under way, or the last one, as the main process tells it. It goes on when its tab is left.
import { useEffect } from 'react'
import { pl } from '../../../shared/formatos'
import { recusa } from '../../../shared/registros/resultado'
import type { Limites, ResumoDaCampanha } from '../../../shared/registros/scrapper'
import { avisar } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'
import { Observavel } from '../../base/observavel'

export type Campanha = Omit<ResumoDaCampanha, 'emMs'>

/** Null before the first one. */
export const campanha = new Observavel<Campanha | null>(null)

/** When the campaign's next step is due; 0 when none is. */
export const proximo = new Observavel(0)

/** How it stands with the person's WhatsApp, through which messages are sent. Null until that is known. */
export const conexao = new Observavel<'conectado' | 'pede-qr' | 'abrindo' | null>(null)

/** What the person has asked for, until it is done and a moment longer. */
export const pedido = new Observavel<'iniciar' | 'parar' | 'liberar' | null>(null)

/**
 * Whether the person says that WhatsApp has lifted its restriction. Before that, nothing offers to write to
 * anybody: only they can know, and who goes on too early loses the number.
 */
export const liberada = new Observavel(false)

const PERGUNTAR_MS = 2_500
/** A time that differs by less is the same: answers take a moment on their way. */
const FOLGA_MS = 1_000

/**
 * "parar" makes way for the button that starts the next campaign, and so does "liberar": whoever presses once
 * more in a hurry doesn't mean that one.
 */
const SOSSEGO_MS = 1_500

const sossegar = () => setTimeout(() => semPerderFoco(() => pedido.mudar(null)), SOSSEGO_MS)

/**
 * Keeps the old object when nothing in it has changed, so that nobody goes through thousands of leads for it.
 */
const comoEstava = <T>(antes: T | undefined, agora: T): T =>
  JSON.stringify(antes) === JSON.stringify(agora) ? antes! : agora

function receber({ emMs, ...nova }: ResumoDaCampanha): void {
  const antes = campanha.valor ?? undefined
  const feitos = comoEstava(antes?.feitos, nova.feitos)
  const faltam = comoEstava(antes?.faltam, nova.faltam)
  const porUltimo = comoEstava(antes?.porUltimo, nova.porUltimo)
  const quando = emMs && Date.now() + emMs
  // A notice, for whoever looks at another screen or another part of the tab.
  if (antes?.situacao === 'rodando' && nova.situacao !== 'rodando' && !pedido.valor) {
    if (nova.situacao === 'parada') avisar(`a campanha parou — ${nova.motivo}`, 'erro')
    else avisar(`a campanha terminou: ${nova.enviados} de ${nova.total}`)
  }
  semPerderFoco(() => {
    if (Math.abs(quando - proximo.valor) > FOLGA_MS) proximo.mudar(quando)
    campanha.mudar(comoEstava(antes, { ...nova, feitos, faltam, porUltimo }))
  })
}

/** To be called once, for as long as the page lives. */
export const acompanharCampanha = () => mivo.scrapper.onZapProgresso(receber)

async function perguntar(): Promise<void> {
  const estado = await mivo.scrapper.zapEstado().catch(() => null)
  if (!estado) return
  const { conectado, pedeQr, campanha } = estado
  semPerderFoco(() => conexao.mudar(conectado ? 'conectado' : pedeQr ? 'pede-qr' : 'abrindo'))
  if (campanha) receber(campanha)
}

/**
 * Asks how the campaign stands, again and again while a tab shows it: nothing else tells that the phone has
 * read the QR, or has ended the login.
 */
export function useAndamento(): void {
  useEffect(() => {
    void perguntar()
    const relogio = setInterval(perguntar, PERGUNTAR_MS)
    return () => clearInterval(relogio)
  }, [])
}

export async function iniciar(ids: readonly string[], intervalo: Limites): Promise<void> {
  pedido.mudar('iniciar')
  const resposta = await mivo.scrapper
    .zapIniciar([...ids], intervalo)
    .catch(() => recusa('não deu para começar'))
  await perguntar()
  semPerderFoco(() => liberada.mudar(false))
  // Leads without a number that can be written to aren't among them.
  const quantos = campanha.valor?.total ?? ids.length
  if (resposta.ok) {
    const { longas } = resposta
    const fora = longas ? ` · de fora, com mensagem longa demais: ${longas.join(', ')}` : ''
    avisar(`campanha começada com ${pl(quantos, 'lead', 'leads')}${fora}`)
  } else avisar(resposta.motivo || 'não deu para começar', 'erro')
  sossegar()
}

export async function parar(): Promise<void> {
  pedido.mudar('parar')
  await mivo.scrapper.zapParar().catch(() => avisar('não deu para parar a campanha', 'erro'))
  await perguntar()
  sossegar()
}

export function liberar(): void {
  semPerderFoco(() => {
    pedido.mudar('liberar')
    liberada.mudar(true)
  })
  sossegar()
}

/** Puts a lead back into the queue. */
export async function devolver(id: string): Promise<void> {
  const resposta = await mivo.scrapper
    .zapDevolver(id)
    .catch(() => recusa('não deu para devolver este lead à fila'))
  if (!resposta.ok) avisar(resposta.motivo, 'erro')
}

/** Takes the account off this machine. A campaign under way stops. */
export async function desconectar(): Promise<void> {
  pedido.mudar('parar')
  semPerderFoco(() => conexao.mudar('abrindo'))
  await mivo.scrapper.zapSair().then(
    () => avisar('conta desconectada — a sessão saiu do disco'),
    () => undefined, // the account is as connected as before, which the tab tells
  )
  await perguntar()
  sossegar()
}
