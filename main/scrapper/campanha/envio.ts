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
  | { tipo: 'enviado' | 'sem-whatsapp' | 'sem-sessao' | 'recusado' }
  /** "sem-pagina" says nothing of the lead, nor of the messenger: it couldn't be reached. */
  | { tipo: 'falhou' | 'sem-pagina'; motivo: string }

interface ComoEnviar {
  /**
   * Asked right before the message leaves, with how many the person has written there before. Unless it says yes, the message
   * stays.
   */
  autorizar?: (escritas: number) => Promise<boolean>
  /** Ends the waiting for the conversation. */
  sinal?: AbortSignal
  relogio?: Relogio
}

const ABRIR_TETO_MS = 30_000
const ABRIR_PASSO_MS = 700
const BOLHA_TETO_MS = 15_000
const BOLHA_PASSO_MS = 400
/**
 * The conversation has loaded once its messages were counted so many times with the same result. Earlier ones
 * may come late, and would pass for the one that is sent.
 */
const LEITURAS_IGUAIS = 5
/** How long the page may take to come to the click. */
const CLIQUE_TETO_MS = 5_000

const SEM_BOTAO = 'o botão de enviar não foi encontrado — a tela do WhatsApp mudou'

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

  let conversa: Conversa | undefined
  let iguais = 0
  for (const ate = relogio.ms() + ABRIR_TETO_MS; iguais < LEITURAS_IGUAIS; ) {
    if (sinal?.aborted || pagina.emUso()) return { tipo: 'recusado' }
    const antes = conversa
    conversa = await lerConversa(pagina, texto)
    if (conversa?.estado === 'numero-invalido') return { tipo: 'sem-whatsapp' }
    if (conversa?.estado === 'sem-sessao') return { tipo: 'sem-sessao' }
    const pronta = conversa?.estado === 'pronto'
    iguais = pronta && antes?.escritas === conversa?.escritas ? iguais + 1 : 0
    if (relogio.ms() >= ate) {
      const motivo = `a conversa não abriu em 30s — ${conversa?.detalhe ?? 'a sonda não rodou'}`
      return { tipo: conversa?.estado === 'sem-rede' ? 'sem-pagina' : 'falhou', motivo }
    }
    await relogio.esperar(pronta ? BOLHA_PASSO_MS : ABRIR_PASSO_MS, sinal)
  }
  const { escritas, enviadas, temBotao } = conversa!
  if (!temBotao) return falhou(SEM_BOTAO)
  if (!(await autorizar(escritas))) return { tipo: 'recusado' }

  if (!(await pagina.sondar(sobre(texto, SCRIPT_ENVIAR)))) return falhou(SEM_BOTAO)
  for (const ate = relogio.ms() + BOLHA_TETO_MS; relogio.ms() < ate; ) {
    await relogio.esperar(BOLHA_PASSO_MS)
    const agora = await lerConversa(pagina, texto)
    if (agora && agora.enviadas > enviadas) return { tipo: 'enviado' }
  }
  return falhou('cliquei em enviar e a mensagem não apareceu na conversa')
}
