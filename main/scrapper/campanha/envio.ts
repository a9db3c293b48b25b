// One message, from the address of its conversation to the proof that it left. It is never typed: the page opens with it in the
// box, and the page's own button sends it. Only a new message in the conversation counts as sent.

import SCRIPT_ENVIAR from '../pagina/enviarMensagem.ts?script'
import SCRIPT_CONVERSA from '../pagina/lerConversa.ts?script'
import type { Conversa } from './conversa'
import { RELOGIO, type Relogio } from './relogio'

/** The page in which messages are sent. */
export interface Mensageiro {
  /** Opens a conversation with a text in its box; the number with the country's code, digits only. */
  irParaConversa(numero: string, texto: string): Promise<void>
  /** Away from any conversation. */
  irParaInicio(): Promise<void>
  /** The value of a script; nothing if the page doesn't answer. */
  sondar(script: string): Promise<unknown>
  /** Whether the person writes or reads there right now: nobody takes the page from them. */
  emUso(): boolean
}

export type ResultadoDoEnvio =
  | { tipo: 'enviado' | 'sem-whatsapp' | 'sem-sessao' | 'restrita' | 'recusado' }
  /**
   * "sem-pagina" says nothing of the lead, nor of the messenger: it couldn't be reached. "lento" was still at work on it.
   * "ficou" failed at the very end, and surely sent nothing.
   */
  | { tipo: 'falhou' | 'lento' | 'ficou' | 'sem-pagina'; motivo: string }

interface ComoEnviar {
  /**
   * Asked right before the message leaves, with what the person has written there before. Unless it says yes, the message
   * stays.
   */
  autorizar?: (antes: Pick<Conversa, 'escritas' | 'iguais'>) => Promise<boolean>
  /** Ends the waiting for the conversation. */
  sinal?: AbortSignal
  relogio?: Relogio
}

const ABRIR_TETO_MS = 30_000
const ABRIR_PASSO_MS = 700
const BOLHA_TETO_MS = 15_000
const BOLHA_PASSO_MS = 400
/** As long as the page is at work on either of them, it may take until then. */
const LENTO_TETO_MS = 120_000
/**
 * The conversation has loaded once its messages were counted so many times with the same result. Earlier ones
 * may come late, and would pass for the one that is sent.
 */
const LEITURAS_IGUAIS = 5
/** How long the page may take to come to the click. */
const CLIQUE_TETO_MS = 5_000

const SEM_BOTAO = 'o botão de enviar não foi encontrado — a tela do WhatsApp mudou'
const LENTO = 'o WhatsApp está lento, e a conversa não abriu — tente de novo em alguns minutos'
const SAINDO = 'a mensagem está na conversa e sai sozinha quando a internet voltar — não mande de novo'
const FICOU = 'a conversa mudou na hora de enviar, e a mensagem não saiu — tente de novo'

const falhou = (motivo: string): ResultadoDoEnvio => ({ tipo: 'falhou', motivo })

/** Each script is told anew what to look for, as others may ask the page meanwhile. */
const sobre = (texto: string, script: string) =>
  `globalThis.mensagemDoMivo = ${JSON.stringify({ texto, ate: Date.now() + CLIQUE_TETO_MS })};\n${script}`

export const lerConversa = (pagina: Mensageiro, texto = '') =>
  pagina.sondar(sobre(texto, SCRIPT_CONVERSA)) as Promise<Conversa | undefined>

export async function enviarPara(
  pagina: Mensageiro,
  numero: string,
  texto: string,
  como: ComoEnviar = {},
): Promise<ResultadoDoEnvio> {
  let resultado: ResultadoDoEnvio | undefined
  try {
    resultado = await tentar(pagina, numero, texto, como)
    return resultado
  } finally {
    if (resultado?.tipo !== 'enviado') await recolher(pagina, texto)
  }
}

/**
 * Takes a message that wasn't sent out of the box, where the person's next "Enter" would send it. What they
 * have written there themselves stays.
 */
async function recolher(pagina: Mensageiro, texto: string): Promise<void> {
  const conversa = await lerConversa(pagina, texto)
  if (!conversa || conversa.naCaixa) await pagina.irParaInicio().catch(() => {})
}

async function tentar(
  pagina: Mensageiro,
  numero: string,
  texto: string,
  { autorizar = async () => true, sinal, relogio = RELOGIO }: ComoEnviar,
): Promise<ResultadoDoEnvio> {
  if (!numero) return falhou('este lead não tem telefone')
  if (!texto.trim()) return falhou('a mensagem está vazia')
  try {
    await pagina.irParaConversa(numero, texto)
  } catch {
    return { tipo: 'sem-pagina', motivo: 'não deu para abrir a conversa' }
  }

  const comeco = relogio.ms()
  /** When the page was last at work on the conversation. */
  let abrindo = comeco
  let conversa: Conversa | undefined
  for (let iguais = 0; iguais < LEITURAS_IGUAIS; ) {
    if (sinal?.aborted || pagina.emUso()) return { tipo: 'recusado' }
    const antes = conversa
    conversa = await lerConversa(pagina, texto)
    if (conversa?.estado === 'restrita') return { tipo: 'restrita' }
    if (conversa?.estado === 'numero-invalido') return { tipo: 'sem-whatsapp' }
    // Seen twice, as the reason for being logged out may come right after the QR.
    if (conversa?.estado === 'sem-sessao' && antes?.estado === 'sem-sessao') return { tipo: 'sem-sessao' }
    const pronta = conversa?.estado === 'pronto'
    iguais = pronta && antes?.escritas === conversa?.escritas ? iguais + 1 : 0
    const agora = relogio.ms()
    if (!conversa || conversa.estado === 'carregando') {
      abrindo = agora
      if (agora - comeco >= LENTO_TETO_MS) return { tipo: 'lento', motivo: LENTO }
    } else if (agora - abrindo >= ABRIR_TETO_MS) {
      const motivo = `a conversa não abriu em 30s — ${conversa.detalhe}`
      return { tipo: conversa.estado === 'sem-rede' ? 'sem-pagina' : 'falhou', motivo }
    }
    await relogio.esperar(pronta ? BOLHA_PASSO_MS : ABRIR_PASSO_MS, sinal)
  }
  const { iguais, enviadas, temBotao } = conversa!
  if (!temBotao) return falhou(SEM_BOTAO)
  if (!(await autorizar(conversa!))) return { tipo: 'recusado' }

  if ((await pagina.sondar(sobre(texto, SCRIPT_ENVIAR))) === false) return { tipo: 'ficou', motivo: FICOU }
  const clique = relogio.ms()
  /** The message is in the conversation, and waits for the connection. */
  let saindo = false
  while (relogio.ms() - clique < (saindo && !sinal?.aborted ? LENTO_TETO_MS : BOLHA_TETO_MS)) {
    await relogio.esperar(BOLHA_PASSO_MS)
    const agora = await lerConversa(pagina, texto)
    if (agora && agora.enviadas > enviadas) return { tipo: 'enviado' }
    if (agora?.estado === 'restrita') return { tipo: 'restrita' }
    saindo = agora !== undefined && agora.iguais > iguais
  }
  return saindo
    ? { tipo: 'lento', motivo: SAINDO }
    : falhou('cliquei em enviar e a mensagem não apareceu na conversa')
}
