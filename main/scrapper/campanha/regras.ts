// A campaign as a record, and the rules that protect the person who runs it: whom it writes to, when, how many a day, and what
// ends it. Nothing here sends anything; `motor.ts` walks it.
import { HORARIO, MENOR_INTERVALO, TETO_DO_DIA } from '../../../shared/limites'
import type { Desfecho, Limites, ResumoDaCampanha } from '../../../shared/registros/scrapper'

export interface AlvoDaCampanha {
  leadId: string
  /** With the country's code. */
  numero: string
  /** The template's text for them, as it was when the campaign began. A message of their own goes before it. */
  mensagem: string
  /** "devolvido" was done with, until the person put them back. */
  estado: 'espera' | 'falhou' | 'devolvido' | Desfecho
  /** When the lead came to this state; empty while it waits. */
  quando: string
  /** An earlier campaign has failed with them, or the person has put them back. */
  deNovo?: boolean
}

/** Somebody whom no campaign writes to again. */
export type Feito = Pick<AlvoDaCampanha, 'leadId' | 'numero'> & {
  estado: Desfecho
  /** A single message of which nobody knows whether it arrived. */
  texto?: string
}

export interface Campanha {
  id: string
  criadaEm: string
  alvos: AlvoDaCampanha[]
  situacao: ResumoDaCampanha['situacao']
  motivo: string
  /** It has stopped because WhatsApp restricted the account. */
  restrita?: boolean
  /**
   * How many messages left on each day with a campaign, also those that were never seen to arrive. Each day's
   * count is kept, as the machine's clock may be put back.
   */
  dias: Readonly<Record<string, number>>
  /** Between two messages, in ms. */
  intervalo: Limites
  /** Those whom earlier campaigns have done with. */
  feitos: Feito[]
}

export const INTERVALO_MIN_MS = MENOR_INTERVALO * 1_000
const INTERVALO_TETO_MS = 600_000
const INTERVALO_PADRAO: Limites = { min: INTERVALO_MIN_MS, max: 120_000 }

const entre = (valor: number, min: number, max: number) => Math.min(Math.max(Math.round(valor), min), max)

/** The interval that the person asks for, within safe limits. */
export function faixaSegura({ min, max }: Limites): Limites {
  const menor = entre(min, INTERVALO_MIN_MS, INTERVALO_TETO_MS)
  return { min: menor, max: entre(max, menor, INTERVALO_TETO_MS) }
}

export const proximoIntervalo = (sorte: number, { min, max }: Limites): number =>
  Math.round(min + sorte * (max - min))

/** An account that has written to many from one day to the next looks like a robot's. */
export const tetoDeHoje = (diasDeUso: number): number =>
  Math.min(TETO_DO_DIA.maximo, TETO_DO_DIA.inicial + TETO_DO_DIA.passo * diasDeUso)

/** The date where the person is, such as "2027-01-31". */
export function diaDe(quando: Date): string {
  const numeros = [quando.getFullYear(), quando.getMonth() + 1, quando.getDate()]
  return numeros.map(numero => String(numero).padStart(2, '0')).join('-')
}

/**
 * How many messages left today, and how many may. The limit grows with each day on which there was a
 * campaign.
 */
function hoje({ dias }: Campanha, agora: Date) {
  const dia = diaDe(agora)
  const outros = Object.keys(dias).filter(outro => outro !== dia)
  return { dia, enviadosHoje: dias[dia] ?? 0, tetoDeHoje: tetoDeHoje(outros.length) }
}

/** Notes today as a day with a campaign, even if that only waits. */
export function virarODia(campanha: Campanha, agora: Date): Campanha {
  const dia = diaDe(agora)
  return dia in campanha.dias ? campanha : { ...campanha, dias: { ...campanha.dias, [dia]: 0 } }
}

type Novo = Pick<AlvoDaCampanha, 'leadId' | 'numero' | 'mensagem'>

const POR_FAZER: readonly AlvoDaCampanha['estado'][] = ['espera', 'falhou', 'devolvido']
const foiFeito = ({ estado }: AlvoDaCampanha): boolean => !POR_FAZER.includes(estado)

/** Two who fail in a row end a campaign, so at its beginning they would end the next one as well. */
const vaiPorUltimo = (alvo: AlvoDaCampanha): boolean =>
  !foiFeito(alvo) && (alvo.estado !== 'espera' || alvo.deNovo === true)

/** Everybody whom no campaign writes to again, the oldest first. */
const todosOsFeitos = ({ feitos, alvos }: Campanha): Feito[] => [
  ...feitos,
  ...alvos
    .filter(foiFeito)
    .map(({ leadId, numero, estado }) => ({ leadId, numero, estado: estado as Desfecho })),
]

/** A campaign goes on with the day's count of the one before, and leaves out whoever that wrote to. */
export function novaCampanha(
  id: string,
  alvos: readonly Novo[],
  agora: Date,
  anterior: Campanha | null,
  intervalo: Limites = INTERVALO_PADRAO,
): Campanha {
  const feitos = anterior ? todosOsFeitos(anterior) : []
  const jaTem = new Set(feitos.map(({ numero }) => numero))
  const tentados = new Set(anterior?.alvos.filter(vaiPorUltimo).map(({ leadId }) => leadId))
  return {
    id,
    criadaEm: agora.toISOString(),
    alvos: alvos
      .filter(({ numero }) => !jaTem.has(numero))
      .map(alvo => ({ ...alvo, estado: 'espera' as const, quando: '', deNovo: tentados.has(alvo.leadId) }))
      .sort((a, b) => Number(a.deNovo) - Number(b.deNovo)),
    situacao: 'rodando',
    motivo: '',
    dias: anterior?.dias ?? {},
    intervalo: faixaSegura(intervalo),
    feitos,
  }
}

/** In place of a campaign for who has never had one: single messages are noted in it. */
export const semCampanha = (agora: Date): Campanha => ({
  ...novaCampanha('', [], agora, null),
  situacao: 'terminada',
})

type Acao =
  | { tipo: 'enviar'; alvo: AlvoDaCampanha }
  /** `motivo` is shown to the person. */
  | { tipo: 'esperar'; motivo: string }
  | { tipo: 'fim' }

/** What to do next. To be asked anew for each message, right before it leaves. */
export function proximoAlvo(campanha: Campanha, agora: Date): Acao {
  const alvo = campanha.alvos.find(({ estado }) => estado === 'espera')
  if (campanha.situacao !== 'rodando' || !alvo) return { tipo: 'fim' }
  const { enviadosHoje, tetoDeHoje: teto } = hoje(campanha, agora)
  if (enviadosHoje >= teto)
    return {
      tipo: 'esperar',
      motivo: `o teto de hoje é ${teto}, e ele foi alcançado — continua amanhã às ${HORARIO.inicio}h`,
    }
  const hora = agora.getHours()
  if (hora >= HORARIO.inicio && hora < HORARIO.fim) return { tipo: 'enviar', alvo }
  const volta = `${hora < HORARIO.inicio ? '' : 'amanhã '}às ${HORARIO.inicio}h`
  return {
    tipo: 'esperar',
    motivo: `fora do horário de envio (${HORARIO.inicio}h às ${HORARIO.fim}h) — continua ${volta}`,
  }
}

export const anotar = (
  campanha: Campanha,
  leadId: string,
  estado: AlvoDaCampanha['estado'],
  agora: Date,
): Campanha => {
  const quando = estado === 'espera' ? '' : agora.toISOString()
  return {
    ...campanha,
    alvos: campanha.alvos.map(alvo => (alvo.leadId === leadId ? { ...alvo, estado, quando } : alvo)),
  }
}

/**
 * Whether this campaign may still write to the lead. Another run of the application may have begun a campaign
 * of its own, or written to them.
 */
export const aindaEspera = (campanha: Campanha, id: string, lead: string): boolean =>
  campanha.id === id &&
  campanha.situacao === 'rodando' &&
  campanha.alvos.some(({ leadId, estado }) => leadId === lead && estado === 'espera')

/**
 * To be noted before a message leaves. Should nobody ever learn what became of it, as after a power cut, it
 * counts as sent and isn't sent again.
 */
export function anotarSaida(campanha: Campanha, leadId: string, agora: Date): Campanha {
  const { dia, enviadosHoje } = hoje(campanha, agora)
  return {
    ...anotar(campanha, leadId, 'talvez', agora),
    dias: { ...campanha.dias, [dia]: enviadosHoje + 1 },
  }
}

/** Whether this number has got a first message, from a campaign or by itself. */
export const jaRecebeu = (campanha: Campanha, quem: string): boolean =>
  todosOsFeitos(campanha).some(
    ({ numero, estado }) => numero === quem && (estado === 'enviado' || estado === 'talvez'),
  )

/** Whether this very message may have reached the number, though the conversation doesn't show it. */
export const podeTerRecebido = (campanha: Campanha, quem: string, mensagem: string): boolean =>
  todosOsFeitos(campanha).some(
    ({ numero, estado, texto = mensagem }) => numero === quem && estado === 'talvez' && texto === mensagem,
  )

/**
 * Notes a message that the person has sent by itself. If the campaign was going to write to that number, it
 * won't.
 */
export const comAvulsa = (campanha: Campanha, avulsa: Feito): Campanha => ({
  ...campanha,
  alvos: campanha.alvos.filter(alvo => alvo.numero !== avulsa.numero || foiFeito(alvo)),
  feitos: [...campanha.feitos.filter(({ numero }) => numero !== avulsa.numero), avulsa],
})

/** Takes that note back, as the message never left. `antes` is what was noted of the number before. */
export const semAvulsa = (campanha: Campanha, quem: string, antes: readonly Feito[]): Campanha => ({
  ...campanha,
  feitos: [...campanha.feitos.filter(({ numero }) => numero !== quem), ...antes],
})

/**
 * Puts somebody back into the queue, last. Only the person can tell whether a number is right after all, or
 * whether a message ever arrived; whoever got one for certain doesn't come back.
 */
export function devolver(campanha: Campanha, { leadId, numero }: Pick<Feito, 'leadId' | 'numero'>): Campanha {
  const fica = (um: AlvoDaCampanha | Feito) =>
    (um.leadId !== leadId && um.numero !== numero) || (um.estado !== 'sem-whatsapp' && um.estado !== 'talvez')
  if ([...campanha.alvos, ...campanha.feitos].every(fica)) return campanha
  const devolvido: AlvoDaCampanha = { leadId, numero, mensagem: '', estado: 'devolvido', quando: '' }
  return {
    ...campanha,
    alvos: [...campanha.alvos.filter(fica), devolvido],
    feitos: campanha.feitos.filter(fica),
  }
}

/** Ends a campaign. One that another run of the application has stopped stays so. */
export const terminar = (campanha: Campanha): Campanha =>
  campanha.situacao === 'rodando' ? { ...campanha, situacao: 'terminada' } : campanha

export const parar = (campanha: Campanha, motivo: string, restrita = false): Campanha => ({
  ...campanha,
  situacao: 'parada',
  motivo,
  restrita,
})

/** What is going on right now, which no file needs to know. */
export type AoVivo = Pick<ResumoDaCampanha, 'agora' | 'emMs' | 'espera'>

export function resumir(campanha: Campanha, agora: Date, aoVivo: AoVivo): ResumoDaCampanha {
  const { alvos, situacao, motivo, restrita = false, intervalo } = campanha
  const { enviadosHoje, tetoDeHoje } = hoje(campanha, agora)
  const em = (qual: AlvoDaCampanha['estado']) => alvos.filter(({ estado }) => estado === qual)
  const devolvidos = em('devolvido')
  return {
    situacao,
    motivo,
    restrita,
    total: alvos.length - devolvidos.length,
    enviados: em('enviado').length,
    jaEscritos: em('ja-escrito').length,
    semWhatsapp: em('sem-whatsapp').length,
    naoConfirmados: em('talvez').length,
    falharam: em('falhou').length,
    restam: em('espera').length,
    enviadosHoje,
    tetoDeHoje,
    ...aoVivo,
    feitos: todosOsFeitos(campanha).map(({ leadId, estado }) => ({ id: leadId, desfecho: estado })),
    faltam: [...em('espera'), ...(situacao === 'rodando' ? [] : [...em('falhou'), ...devolvidos])].map(
      ({ leadId }) => leadId,
    ),
    porUltimo: alvos.filter(vaiPorUltimo).map(({ leadId }) => leadId),
    intervalo: { min: Math.round(intervalo.min / 1_000), max: Math.round(intervalo.max / 1_000) },
  }
}
