// Sends a campaign's messages, one by one and with long pauses, for as long as all is well. Each message is written down before it
// leaves, so that whatever happens then, nobody gets it twice.
import { randomUUID } from 'node:crypto'
import { MOLDE } from '../../../shared/limites'
import { cabeNaCampanha, mensagemDoLead } from '../../../shared/mensagem'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import type { Desfecho, Lead, Limites, Molde, ResumoDaCampanha } from '../../../shared/registros/scrapper'
import { vagas } from '../../base/processos/vagas'
import { redact } from '../../base/security/redact'
import { telefoneInternacional } from '../leads/telefone'
import type { Guardada } from './arquivo'
import { enviarPara, lerConversa, type Mensageiro } from './envio'
import {
  contar,
  ESPERAS,
  motivoParaParar,
  NENHUM_SEGUIDO,
  PARADAS,
  SEM_DISCO,
  type Seguidos,
} from './paradas'
import {
  type AlvoDaCampanha,
  type AoVivo,
  aindaEspera,
  anotar,
  anotarSaida,
  type Campanha,
  comAvulsa,
  devolver,
  type Feito,
  INTERVALO_MIN_MS,
  jaRecebeu,
  novaCampanha,
  parar,
  podeTerRecebido,
  proximoAlvo,
  proximoIntervalo,
  resumir,
  semAvulsa,
  semCampanha,
  terminar,
  virarODia,
} from './regras'
import { RELOGIO, type Relogio } from './relogio'

const PRIMEIRO_MS = 500
/** The pause after a lead that was deleted, or whose message was. */
const SEM_NADA_MS = 1_000
/**
 * How often a campaign that may not send now looks whether it may. It doesn't just wait for the hour: the
 * machine may sleep, and its clock be changed.
 */
const REPERGUNTAR_MS = 300_000
const EM_USO_MS = 10_000
/** How often it looks at the page between two messages: WhatsApp may restrict the account right after one. */
const OLHAR_MS = 15_000

/** Why a single message wasn't sent. */
const NAO_FOI = {
  'sem-whatsapp': 'este número não está no WhatsApp',
  'sem-sessao': 'a sessão caiu — leia o QR de novo',
  restrita: PARADAS.restrita,
  recusado: 'este lead já recebeu esta mensagem',
}

const NADA_AGORA: AoVivo = { agora: '', emMs: 0, espera: '' }

interface PaginaDoWhatsapp extends Mensageiro {
  conectado(): Promise<boolean | undefined>
}

/** The campaign that is under way in this run of the application. */
interface Corrida {
  id: string
  sinal: AbortSignal
  seguidos: Seguidos
}

export interface Meios {
  guardada: Guardada
  /** The messenger's page; null until the person has opened it. */
  whatsapp: () => PaginaDoWhatsapp | null
  acharLeads: (ids: readonly string[]) => Promise<Lead[]>
  /** Whether the person is typing what this lead is to get. */
  estaCorrigindo: (id: string) => boolean
  avisar: (resumo: ResumoDaCampanha) => void
  /** Called when the campaign stops by itself. */
  aoParar: (motivo: string) => void
  /** Whether the Scrapper is still switched on. */
  ligado: () => boolean
  relogio?: Relogio
  sortear?: () => number
}

/** Why the person needs the page right now, in words for them; empty when they don't. */
async function porqueOcupada(pagina: Mensageiro): Promise<string> {
  if (pagina.emUso()) return ESPERAS.emUso
  const conversa = await lerConversa(pagina)
  if (!conversa) return ESPERAS.naoResponde
  return conversa.temRascunho ? ESPERAS.rascunho : ''
}

export function criarMotor(meios: Meios) {
  const {
    guardada,
    whatsapp,
    acharLeads,
    estaCorrigindo,
    ligado,
    relogio = RELOGIO,
    sortear = Math.random,
  } = meios
  const comandos = vagas(1)
  /** The page shows one conversation at a time. */
  const naPagina = vagas(1)

  /** The campaign as the disk has it. */
  let campanha: Campanha | null = null
  let aoVivo = NADA_AGORA
  let proximoPasso = 0
  let ultimaSaida = Number.NEGATIVE_INFINITY
  /** The lead whose message has just left, and of which nobody can tell yet what became of it. */
  let aCaminho = ''
  let corrida: { parada: AbortController; fim: Promise<void> } | undefined

  /**
   * A campaign that runs in the file and not here has stopped: the application ended meanwhile, or the disk
   * was full.
   */
  const comoEsta = (atual: Campanha): Campanha =>
    corrida || atual.situacao !== 'rodando'
      ? atual
      : parar(atual, campanha?.motivo || PARADAS.fechado, campanha?.restrita)

  /** Changes the campaign on disk. Should the file be gone, the one in memory stands in for it. */
  async function trocar(troca: (campanha: Campanha | null) => Campanha | null): Promise<void> {
    campanha = await guardada.mudar(noDisco => {
      const atual = noDisco ?? campanha
      return troca(atual && comoEsta(atual))
    })
  }
  const mudar = (muda: (campanha: Campanha) => Campanha) => trocar(atual => atual && muda(atual))

  /** The reading of the file, which happens once. One that failed is forgotten, and tried again. */
  let lida: Promise<void> | undefined
  const ler = () => (lida ??= lerPrimeira())
  async function lerPrimeira(): Promise<void> {
    await mudar(atual => atual).catch(() => {
      lida = undefined
    })
    // A message may have left right before the application last ended.
    if (campanha || !lida) ultimaSaida = relogio.ms()
  }

  async function estado(): Promise<ResumoDaCampanha | null> {
    await ler()
    const emMs = Math.max(0, Math.round(proximoPasso - relogio.ms()))
    const agora = relogio.data()
    if (!campanha?.id) return null
    return resumir(anotar(campanha, aCaminho, 'espera', agora), agora, { ...aoVivo, emMs })
  }

  /** Tells the page what goes on now, and answers `emMs`: how long the campaign waits. */
  async function anunciar(agora: Partial<AoVivo> = {}): Promise<number> {
    aoVivo = { ...NADA_AGORA, ...agora }
    proximoPasso = relogio.ms() + aoVivo.emMs
    const resumo = await estado()
    if (resumo) meios.avisar(resumo)
    return aoVivo.emMs
  }

  function pararSozinha(motivo: string): Promise<undefined> {
    meios.aoParar(motivo)
    return encerrar(atual => parar(atual, motivo, motivo === PARADAS.restrita))
  }

  /** Ends the campaign, also when the disk refuses to store that. */
  async function encerrar(fim: (campanha: Campanha) => Campanha): Promise<undefined> {
    campanha = campanha && fim(campanha)
    await mudar(fim).catch(() => {})
    await anunciar()
  }

  /** Whether WhatsApp tells right now that it has restricted the account. */
  async function restringida(): Promise<boolean> {
    const pagina = whatsapp()
    return pagina !== null && (await lerConversa(pagina))?.estado === 'restrita'
  }

  /** The lead with what it gets now: until that leaves, the person may change it, or delete the lead. */
  async function comTexto({ leadId, mensagem }: AlvoDaCampanha): Promise<{ lead?: Lead; texto: string }> {
    const [lead] = await acharLeads([leadId])
    const texto = lead ? lead.abordagem.trim() || mensagem : ''
    return { lead, texto: texto.length <= MOLDE.texto ? texto : '' }
  }

  /** How many ms the next message has to wait. */
  const folga = (): number => Math.max(0, ultimaSaida + INTERVALO_MIN_MS - relogio.ms())

  /**
   * Sends one message, and tells what became of it and of the lead. Without an `estado` it may not leave now,
   * and stays for later.
   */
  async function enviar(
    alvo: AlvoDaCampanha,
    texto: string,
    pagina: PaginaDoWhatsapp,
    { id, sinal }: Corrida,
  ) {
    const { leadId, numero } = alvo
    let estado: AlvoDaCampanha['estado'] | undefined
    // Opening the conversation takes a while, in which the machine may have slept until the night.
    const podeSair = async (atual: Campanha) =>
      (await comTexto(alvo)).texto === texto &&
      !sinal.aborted &&
      ligado() &&
      !pagina.emUso() &&
      folga() === 0 &&
      proximoAlvo(atual, relogio.data()).tipo === 'enviar'

    async function autorizar({ escritas }: { escritas: number }): Promise<boolean> {
      const antes = campanha!
      if (!(await podeSair(antes))) return false
      if (escritas > 0) {
        estado = 'ja-escrito'
        return false
      }
      let minha = false
      const agora = relogio.data()
      await mudar(atual => {
        minha = aindaEspera(atual, id, leadId)
        return minha ? anotarSaida(atual, leadId, agora) : atual
      })
      if (!minha) return false
      // Writing it down may have taken long as well. Then the day's count stays one too high, which harms
      // nobody.
      if (!(await podeSair(antes))) {
        await mudar(atual => anotar(atual, leadId, 'espera', agora))
        return false
      }
      estado = 'talvez'
      ultimaSaida = relogio.ms()
      aCaminho = leadId
      return true
    }
    const { tipo } = await naPagina(() => enviarPara(pagina, numero, texto, { autorizar, sinal, relogio }))
    aCaminho = ''
    if (tipo === 'enviado' || tipo === 'sem-whatsapp') estado = tipo
    else if (tipo === 'ficou') estado = 'falhou'
    else if (tipo === 'falhou' || tipo === 'lento' || tipo === 'sem-sessao') estado ??= 'falhou'
    return { tipo, estado }
  }

  /** Answers how many ms to wait for the next step; undefined once the campaign is over. */
  async function passo(esta: Corrida): Promise<number | undefined> {
    const agora = relogio.data()
    await mudar(atual => virarODia(atual, agora))
    // Another run of the application has begun one of its own.
    if (campanha?.id !== esta.id) return undefined
    const acao = proximoAlvo(campanha, agora)
    if (acao.tipo === 'fim') return encerrar(terminar)
    if (!ligado()) return pararSozinha(PARADAS.desligado)
    if (await restringida()) return pararSozinha(PARADAS.restrita)
    if (acao.tipo === 'esperar') return anunciar({ espera: acao.motivo, emMs: REPERGUNTAR_MS })
    if (folga() > 0) return anunciar({ emMs: folga() })
    const pagina = whatsapp()
    if (!pagina) return pararSozinha(PARADAS.semJanela)
    const ocupada = await porqueOcupada(pagina)
    if (ocupada) return anunciar({ espera: ocupada, emMs: EM_USO_MS })

    const { alvo } = acao
    const notar = (estado: AlvoDaCampanha['estado']) =>
      mudar(atual => anotar(atual, alvo.leadId, estado, relogio.data()))
    if (estaCorrigindo(alvo.leadId)) return anunciar({ espera: ESPERAS.corrigindo, emMs: EM_USO_MS })
    const { lead, texto } = await comTexto(alvo)
    if (!lead || !texto) {
      await notar('falhou')
      return anunciar({ emMs: SEM_NADA_MS })
    }
    await anunciar({ agora: lead.nome })
    const { tipo, estado } = await enviar(alvo, texto, pagina, esta)
    if (tipo === 'restrita') return pararSozinha(PARADAS.restrita)
    if (tipo === 'sem-pagina') return anunciar({ espera: ESPERAS.naoAbriu, emMs: REPERGUNTAR_MS })
    if (!estado) return 0

    if (estado !== 'talvez') await notar(estado)
    esta.seguidos = contar(esta.seguidos, tipo)
    const motivo = tipo === 'sem-sessao' ? PARADAS.sessaoCaiu : motivoParaParar(esta.seguidos)
    if (motivo) return pararSozinha(motivo)
    if (!campanha!.alvos.some(({ estado }) => estado === 'espera')) return 0
    if (tipo === 'lento') return anunciar({ espera: ESPERAS.lento, emMs: REPERGUNTAR_MS })
    const emMs = proximoIntervalo(sortear(), campanha!.intervalo)
    // A reason instead of a countdown when the next message won't leave after this pause, as in the evening.
    const depois = proximoAlvo(campanha!, new Date(relogio.data().getTime() + emMs))
    return anunciar({ emMs, espera: depois.tipo === 'esperar' ? depois.motivo : '' })
  }

  /** Waits for the next step, which comes at once when WhatsApp restricts the account. */
  async function pausar(ms: number, sinal: AbortSignal): Promise<void> {
    const passoMs = aoVivo.espera ? ms : OLHAR_MS
    let falta = ms
    do {
      await relogio.esperar(Math.min(falta, passoMs), sinal)
      falta -= passoMs
    } while (falta > 0 && !sinal.aborted && !(await restringida()))
  }

  async function correr(esta: Corrida): Promise<void> {
    for (let pausa: number | undefined = PRIMEIRO_MS; pausa !== undefined; ) {
      await pausar(pausa, esta.sinal)
      if (esta.sinal.aborted) break
      pausa = await passo(esta).catch(erro => {
        console.error(`[mivo] a campanha espera: ${redact(erro)}`)
        return anunciar({ espera: SEM_DISCO, emMs: REPERGUNTAR_MS })
      })
    }
    corrida = undefined
  }

  /** Stops the campaign, and resolves when no message is under way any more. */
  async function sossegar(): Promise<void> {
    corrida?.parada.abort()
    await corrida?.fim
  }

  return {
    estado,

    /** The page names leads only; whom they are and what they are written is looked up here. */
    iniciar: (
      ids: readonly string[],
      molde: Molde,
      intervalo?: Limites,
    ): Promise<Resultado<{ longas?: string[] }>> =>
      comandos(async () => {
        await ler()
        const pagina = whatsapp()
        if (!pagina) return recusa('abra o WhatsApp aqui dentro e conecte antes de começar')
        if (await restringida()) return recusa(PARADAS.restrita)
        if ((await pagina.conectado()) === false)
          return recusa('o WhatsApp está pedindo o QR — conecte antes de começar')
        const { alvos, longas } = montarAlvos(await acharLeads(ids), molde)
        if (!alvos.length)
          return recusa(
            longas.length
              ? `a mensagem destes leads passa de ${MOLDE.texto} letras — encurte antes de começar`
              : 'nenhum desses leads tem telefone e mensagem — escreva a abordagem ou preencha o molde',
          )
        const id = randomUUID()
        const nova = (anterior: Campanha | null) =>
          novaCampanha(id, alvos, relogio.data(), anterior, intervalo)
        if (!nova(campanha).alvos.length)
          return recusa('todos esses leads já receberam mensagem ou não têm WhatsApp')
        await sossegar()
        try {
          await trocar(nova)
        } catch {
          if (campanha?.situacao === 'rodando') await encerrar(atual => parar(atual, SEM_DISCO))
          return recusa(SEM_DISCO)
        }
        await anunciar()
        const parada = new AbortController()
        corrida = { parada, fim: correr({ id, sinal: parada.signal, seguidos: NENHUM_SEGUIDO }) }
        return { ok: true, ...(longas.length > 0 && { longas }) }
      }),

    parar: (): Promise<{ ok: boolean }> =>
      comandos(async () => {
        await ler()
        if (!campanha) return { ok: false }
        await sossegar()
        await encerrar(atual => parar(atual, PARADAS.pelaPessoa))
        return { ok: true }
      }),

    /** Puts a lead back into the queue whom campaigns have done with, because the person has looked it up. */
    devolver: (lead: Lead): Promise<Resultado> =>
      comandos(async () => {
        await ler()
        if (corrida) return recusa('pare a campanha antes de devolver alguém à fila')
        const quem = { leadId: lead.id, numero: telefoneInternacional(lead.telefone) }
        try {
          await mudar(atual => devolver(atual, quem))
        } catch {
          return recusa(SEM_DISCO)
        }
        await anunciar()
        return { ok: true }
      }),

    /** The message of one lead alone, because the person says so: it waits for nothing but the page, and counts for no day. */
    async enviarUm(lead: Lead): Promise<Resultado> {
      await ler()
      const pagina = whatsapp()
      if (!pagina) return recusa('abra o WhatsApp aqui dentro e conecte antes')
      const mensagem = lead.abordagem.trim()
      if (!mensagem) return recusa('escreva a abordagem deste lead antes')
      const numero = telefoneInternacional(lead.telefone)
      if (!numero) return recusa('este lead não tem telefone')
      if (await porqueOcupada(pagina)) return recusa('termine antes o que está fazendo no WhatsApp')
      const marcar = (estado: Desfecho, texto?: string) => (atual: Campanha | null) =>
        comAvulsa(atual ?? semCampanha(relogio.data()), { leadId: lead.id, numero, estado, texto })
      const jaConversam = campanha !== null && jaRecebeu(campanha, numero)
      let antes: Feito[] = []
      async function autorizar({ iguais }: { iguais: number }): Promise<boolean> {
        // The conversation tells more than our file, which may have been damaged.
        if (iguais > 0) return false
        let jaTem = false
        await trocar(atual => {
          // A campaign may have written to them since the person asked for this.
          const agoraMesmo = atual !== null && !jaConversam && jaRecebeu(atual, numero)
          jaTem = agoraMesmo || (atual !== null && podeTerRecebido(atual, numero, mensagem))
          antes = atual?.feitos.filter(feito => feito.numero === numero) ?? []
          return jaTem ? atual : marcar('talvez', mensagem)(atual)
        })
        if (!jaTem) ultimaSaida = relogio.ms()
        return !jaTem
      }
      try {
        const resultado = await naPagina(() => enviarPara(pagina, numero, mensagem, { autorizar, relogio }))
        if (resultado.tipo === 'ficou') await trocar(atual => atual && semAvulsa(atual, numero, antes))
        if ('motivo' in resultado) return recusa(resultado.motivo)
        if (resultado.tipo !== 'enviado') return recusa(NAO_FOI[resultado.tipo])
        await trocar(marcar('enviado')).catch(() => {})
        return { ok: true }
      } catch {
        return recusa(SEM_DISCO)
      }
    },
  }
}

/** Leads with a phone and something to say to them, each number once; and the names of those for whom that is too long. */
function montarAlvos(leads: readonly Lead[], molde: Molde) {
  const alvos = new Map<string, Pick<AlvoDaCampanha, 'leadId' | 'numero' | 'mensagem'>>()
  const longas: string[] = []
  for (const lead of leads) {
    const numero = telefoneInternacional(lead.telefone)
    if (!numero || alvos.has(numero)) continue
    const agora = mensagemDoLead(lead, molde, alvos.size)
    const doMolde = mensagemDoLead({ ...lead, abordagem: '' }, molde, alvos.size)
    if (cabeNaCampanha(agora)) alvos.set(numero, { leadId: lead.id, numero, mensagem: doMolde.texto })
    else if (agora.texto) longas.push(lead.nome)
  }
  return { alvos: [...alvos.values()], longas }
}
