// Sends a campaign's messages, one by one and with long pauses, for as long as all is well. Each message is written down before it
// leaves, so that whatever happens then, nobody gets it twice.
import { randomUUID } from 'node:crypto'
import { mensagemDoLead } from '../../../shared/mensagem'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import type { Desfecho, Lead, Limites, Molde, ResumoDaCampanha } from '../../../shared/registros/scrapper'
import { redact } from '../../security/redact'
import { telefoneInternacional } from '../lead'
import {
  type AlvoDaCampanha,
  type AoVivo,
  anotar,
  anotarSaida,
  type Campanha,
  comAvulsa,
  INTERVALO_MIN_MS,
  motivoParaParar,
  novaCampanha,
  parar,
  proximoAlvo,
  proximoIntervalo,
  resumir,
  type Seguidos,
  virarODia,
} from './campanha'
import { enviarPara, type Mensageiro } from './envio'
import type { Guardada } from './guardada'
import { RELOGIO, type Relogio } from './relogio'

const PRIMEIRO_MS = 500
const LEAD_SUMIU_MS = 1_000
/** As long as it may not send, it looks again now and then: a machine sleeps, and its clock may change. */
const REPERGUNTAR_MS = 300_000

const SEM_JANELA = 'a janela do WhatsApp não está aberta'
const PAROU_A_PESSOA = 'você parou a campanha'
const SESSAO_CAIU = 'a sessão do WhatsApp caiu — reconecte e comece de novo'
const DESLIGADO = 'o Scrapper foi desligado nas Configurações'
const SEM_DISCO = 'não deu para guardar o andamento — veja se há espaço no disco'

const SEM_MOLDE: Molde = { nome: '', variacoes: [] }

const NADA_AGORA: AoVivo = { agora: '', emMs: 0, espera: '' }

export interface Meios {
  guardada: Guardada
  /** The messenger's page; null until the person has opened it. */
  zap: () => (Mensageiro & { conectado(): Promise<boolean | undefined> }) | null
  acharLead: (id: string) => Promise<Lead | undefined>
  avisar: (resumo: ResumoDaCampanha) => void
  /** Whether the person still wants any of this. */
  ligado: () => boolean
  temRede: () => Promise<boolean>
  relogio?: Relogio
  sortear?: () => number
}

/** What is asked for while something else is being done waits for it. */
function emFila() {
  let ultimo: Promise<unknown> = Promise.resolve()
  return <T>(passo: () => Promise<T>): Promise<T> => {
    const feito = ultimo.then(passo)
    ultimo = feito.catch(() => {})
    return feito
  }
}

export function criarMotor(meios: Meios) {
  const { guardada, zap, acharLead, ligado, relogio = RELOGIO, sortear = Math.random } = meios
  const comandos = emFila()
  /** The page shows one conversation at a time. */
  const naPagina = emFila()

  /** As the disk has it. */
  let campanha: Campanha | null = null
  let aoVivo = NADA_AGORA
  let proximoPasso = 0
  let ultimaSaida: number | undefined
  /** The lead whose message has just left, and of which nobody can tell yet what became of it. */
  let aCaminho = ''
  let corrida: { parada: AbortController; fim: Promise<void> } | undefined

  async function mudar(muda: (campanha: Campanha) => Campanha): Promise<void> {
    campanha = await guardada.mudar(atual => atual && muda(atual))
  }

  // One that was running when the application ended waits for the person.
  const lida = mudar(atual => (atual.situacao === 'rodando' ? parar(atual, SEM_JANELA) : atual)).catch(
    () => {},
  )

  async function estado(): Promise<ResumoDaCampanha | null> {
    await lida
    const emMs = Math.max(0, Math.round(proximoPasso - relogio.ms()))
    const agora = relogio.data()
    return campanha && resumir(anotar(campanha, aCaminho, 'espera', agora), agora, { ...aoVivo, emMs })
  }

  /** Answers what it is told to wait. */
  async function anunciar(agora: Partial<AoVivo> = {}): Promise<number> {
    aoVivo = { ...NADA_AGORA, ...agora }
    proximoPasso = relogio.ms() + aoVivo.emMs
    const resumo = await estado()
    if (resumo) meios.avisar(resumo)
    return aoVivo.emMs
  }

  /** Holds also when the disk refuses it: whatever still runs there waits for the person after the next start. */
  async function encerrar(fim: (campanha: Campanha) => Campanha): Promise<undefined> {
    campanha = campanha && fim(campanha)
    await guardada.mudar(atual => atual && fim(atual)).catch(() => {})
    await anunciar()
  }

  /** Until the next message may leave. What left before this run began is known by the machine's clock alone. */
  function folga(): number {
    const passou = relogio.data().getTime() - new Date(campanha?.ultimo || 0).getTime()
    ultimaSaida ??= relogio.ms() - Math.max(0, passou)
    return Math.max(0, ultimaSaida + INTERVALO_MIN_MS - relogio.ms())
  }

  const podeSair = (antes: Campanha, sinal: AbortSignal) =>
    !sinal.aborted && ligado() && proximoAlvo(antes, relogio.data()).tipo === 'enviar'

  /** What became of a message, and with the lead; without `estado` it may not leave now and stays for later. */
  async function enviar(
    { leadId, numero, mensagem }: AlvoDaCampanha,
    pagina: Mensageiro,
    sinal: AbortSignal,
  ) {
    let estado: AlvoDaCampanha['estado'] | undefined
    // Opening the conversation takes a while, in which the machine may have slept until the night.
    async function autorizar(saidas: number): Promise<boolean> {
      const antes = campanha!
      if (!podeSair(antes, sinal)) return false
      if (saidas > 0) {
        estado = 'ja-escrito'
        return false
      }
      const agora = relogio.data()
      await mudar(atual => anotarSaida(atual, leadId, agora))
      if (!podeSair(antes, sinal)) {
        await mudar(() => antes)
        return false
      }
      estado = 'talvez'
      ultimaSaida = relogio.ms()
      aCaminho = leadId
      return true
    }
    const { tipo } = await naPagina(() => enviarPara(pagina, numero, mensagem, { autorizar, sinal, relogio }))
    aCaminho = ''
    if (tipo === 'enviado' || tipo === 'sem-whatsapp') estado = tipo
    else if (tipo !== 'recusado') estado ??= 'falhou'
    return { tipo, estado }
  }

  /** Answers when to take the next one; nothing once it is over. */
  async function passo(seguidos: Seguidos, sinal: AbortSignal): Promise<number | undefined> {
    const agora = relogio.data()
    await mudar(atual => virarODia(atual, agora))
    const acao = proximoAlvo(campanha!, agora)
    if (acao.tipo === 'fim') return encerrar(atual => ({ ...atual, situacao: 'terminada' }))
    if (!ligado()) return encerrar(atual => parar(atual, DESLIGADO))
    if (acao.tipo === 'esperar') return anunciar({ espera: acao.motivo, emMs: REPERGUNTAR_MS })
    if (folga() > 0) return anunciar({ emMs: folga() })
    const pagina = zap()
    if (!pagina) return encerrar(atual => parar(atual, SEM_JANELA))

    const { alvo } = acao
    const notar = (estado: AlvoDaCampanha['estado']) =>
      mudar(atual => anotar(atual, alvo.leadId, estado, relogio.data()))
    const lead = await acharLead(alvo.leadId)
    if (!lead) {
      await notar('falhou')
      return anunciar({ emMs: LEAD_SUMIU_MS })
    }
    await anunciar({ agora: lead.nome })
    const { tipo, estado } = await enviar(alvo, pagina, sinal)
    if (!estado) return 0
    if (estado === 'falhou' && tipo === 'falhou' && !(await meios.temRede()))
      return anunciar({ espera: 'sem internet — tenta de novo em 5 min', emMs: REPERGUNTAR_MS })

    if (estado !== 'talvez') await notar(estado)
    seguidos.invalidos = tipo === 'sem-whatsapp' ? seguidos.invalidos + 1 : 0
    seguidos.falhas = tipo === 'falhou' ? seguidos.falhas + 1 : 0
    const motivo = tipo === 'sem-sessao' ? SESSAO_CAIU : motivoParaParar(seguidos)
    if (motivo) return encerrar(atual => parar(atual, motivo))
    if (!campanha!.alvos.some(({ estado }) => estado === 'espera')) return 0
    return anunciar({ emMs: proximoIntervalo(sortear(), campanha!.intervalo) })
  }

  async function correr(sinal: AbortSignal): Promise<void> {
    const seguidos: Seguidos = { invalidos: 0, falhas: 0 }
    try {
      for (let pausa: number | undefined = PRIMEIRO_MS; pausa !== undefined; ) {
        await relogio.esperar(pausa, sinal)
        if (sinal.aborted) return
        pausa = await passo(seguidos, sinal)
      }
    } catch (erro) {
      console.error(`[mivo] a campanha parou: ${redact(erro)}`)
      await encerrar(atual => parar(atual, SEM_DISCO))
    }
  }

  /** Ends when no message is under way any more. */
  async function sossegar(): Promise<void> {
    corrida?.parada.abort()
    await corrida?.fim
    corrida = undefined
  }

  return {
    estado,

    /** The page names leads only; whom they are and what they are written is looked up here. */
    iniciar: (ids: readonly string[], molde: Molde, intervalo?: Limites): Promise<Resultado> =>
      comandos(async () => {
        await lida
        const pagina = zap()
        if (!pagina) return recusa('abra o WhatsApp aqui dentro e conecte antes de começar')
        if ((await pagina.conectado()) === false)
          return recusa('o WhatsApp está pedindo o QR — conecte antes de começar')
        const leads = (await Promise.all(ids.map(acharLead))).filter(lead => lead !== undefined)
        const alvos = montarAlvos(leads, molde)
        if (!alvos.length)
          return recusa(
            'nenhum desses leads tem telefone e mensagem — escreva a abordagem ou preencha o molde',
          )
        const id = randomUUID()
        const nova = (anterior: Campanha | null) =>
          novaCampanha(id, alvos, relogio.data(), anterior, intervalo)
        if (!nova(campanha).alvos.length)
          return recusa('todos esses leads já receberam mensagem ou não têm WhatsApp')
        await sossegar()
        try {
          campanha = await guardada.mudar(nova)
        } catch {
          if (campanha?.situacao === 'rodando') await encerrar(atual => parar(atual, SEM_DISCO))
          return recusa(SEM_DISCO)
        }
        await anunciar()
        const parada = new AbortController()
        corrida = { parada, fim: correr(parada.signal) }
        return { ok: true }
      }),

    parar: (): Promise<{ ok: boolean }> =>
      comandos(async () => {
        await lida
        if (!campanha) return { ok: false }
        await sossegar()
        await encerrar(atual => parar(atual, PAROU_A_PESSOA))
        return { ok: true }
      }),

    /** The message of one lead alone, because the person says so: it waits for nothing but the page, and counts for no day. */
    async enviarUm(lead: Lead): Promise<Resultado> {
      await lida
      const pagina = zap()
      if (!pagina) return recusa('abra o WhatsApp aqui dentro e conecte antes')
      const [alvo] = montarAlvos([lead], SEM_MOLDE)
      if (!alvo)
        return recusa(
          lead.abordagem.trim() ? 'este lead não tem telefone' : 'escreva a abordagem deste lead antes',
        )
      const marcar = async (estado: Desfecho) => {
        campanha = await guardada.mudar(atual => comAvulsa(atual, { ...alvo, estado }, relogio.data()))
      }
      const autorizar = async () => {
        await marcar('talvez')
        ultimaSaida = relogio.ms()
        return true
      }
      try {
        const resultado = await naPagina(() =>
          enviarPara(pagina, alvo.numero, alvo.mensagem, { autorizar, relogio }),
        )
        if (resultado.tipo === 'falhou') return recusa(resultado.motivo)
        if (resultado.tipo === 'sem-whatsapp') return recusa('este número não está no WhatsApp')
        if (resultado.tipo !== 'enviado') return recusa('a sessão caiu — leia o QR de novo')
        await marcar('enviado').catch(() => {})
        return { ok: true }
      } catch {
        return recusa(SEM_DISCO)
      }
    },
  }
}

/** Leads with a phone and something to say to them, each number once. */
function montarAlvos(leads: readonly Lead[], molde: Molde) {
  const alvos = new Map<string, Pick<AlvoDaCampanha, 'leadId' | 'numero' | 'mensagem'>>()
  for (const lead of leads) {
    const numero = telefoneInternacional(lead.telefone)
    const { texto } = mensagemDoLead(lead, molde, alvos.size)
    if (numero && texto && !alvos.has(numero)) alvos.set(numero, { leadId: lead.id, numero, mensagem: texto })
  }
  return [...alvos.values()]
}
