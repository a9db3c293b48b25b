// One message, from the address of its conversation to the proof that it left. It is never typed: the page opens with it in the
// box, and the page's own button sends it. Only a new message in the conversation counts as sent.
import SCRIPT_CONVERSA from '../pagina/conversa.ts?script'
import SCRIPT_ENVIAR from '../pagina/enviar.ts?script'
import { RELOGIO, type Relogio } from './relogio'
import type { Conversa } from './tipos'

/** The page in which messages are sent. */
export interface Mensageiro {
  /** Opens a conversation with a text in its box; the number with the country's code, digits only. */
  irParaConversa(numero: string, texto: string): Promise<void>
  /** The value of a script; nothing if the page doesn't answer. */
  sondar(script: string): Promise<unknown>
}

export type ResultadoDoEnvio =
  { tipo: 'enviado' | 'sem-whatsapp' | 'sem-sessao' | 'recusado' } | { tipo: 'falhou'; motivo: string }

export interface ComoEnviar {
  /**
   * Asked right before the message leaves, with how many the person has written there before. Unless it says yes, the message
   * stays.
   */
  autorizar?: (saidas: number) => Promise<boolean>
  /** Ends the waiting for the conversation. */
  sinal?: AbortSignal
  relogio?: Relogio
}

const ABRIR_TETO_MS = 30_000
const ABRIR_PASSO_MS = 700
const BOLHA_TETO_MS = 15_000
const BOLHA_PASSO_MS = 400
/** Earlier messages may come after the box does. As long as their number changes, a new one proves nothing. */
const LEITURAS_IGUAIS = 5

const falhou = (motivo: string): ResultadoDoEnvio => ({ tipo: 'falhou', motivo })

export const lerConversa = (zap: Mensageiro, mensagem?: string) =>
  zap.sondar(comMensagem(SCRIPT_CONVERSA, mensagem)) as Promise<Conversa | undefined>

const comMensagem = (script: string, mensagem?: string) =>
  `globalThis.mensagemDoMivo = ${JSON.stringify(mensagem)};\n${script}`

export async function enviarPara(
  zap: Mensageiro,
  numero: string,
  texto: string,
  { autorizar = async () => true, sinal, relogio = RELOGIO }: ComoEnviar = {},
): Promise<ResultadoDoEnvio> {
  if (!numero) return falhou('este lead não tem telefone')
  if (!texto.trim()) return falhou('a mensagem está vazia')
  try {
    await zap.irParaConversa(numero, texto)
  } catch {
    return falhou('não deu para abrir a conversa')
  }

  let conversa: Conversa | undefined
  let iguais = 0
  for (const ate = relogio.ms() + ABRIR_TETO_MS; iguais < LEITURAS_IGUAIS; ) {
    if (sinal?.aborted) return { tipo: 'recusado' }
    const antes = conversa
    conversa = await lerConversa(zap, texto)
    if (conversa?.estado === 'numero-invalido') return { tipo: 'sem-whatsapp' }
    if (conversa?.estado === 'sem-sessao') return { tipo: 'sem-sessao' }
    const pronta = conversa?.estado === 'pronto'
    iguais = pronta && antes?.saidas === conversa?.saidas ? iguais + 1 : 0
    if (relogio.ms() >= ate)
      return falhou(`a conversa não abriu em 30s — ${conversa?.detalhe ?? 'a sonda não rodou'}`)
    await relogio.esperar(pronta ? BOLHA_PASSO_MS : ABRIR_PASSO_MS, sinal)
  }
  const { saidas, temBotao } = conversa!
  if (!temBotao) return falhou('o botão de enviar não foi encontrado — a tela do WhatsApp mudou')
  if (!(await autorizar(saidas))) return { tipo: 'recusado' }

  if (!(await zap.sondar(comMensagem(SCRIPT_ENVIAR, texto))))
    return falhou('o botão de enviar não foi encontrado — a tela do WhatsApp mudou')
  for (const ate = relogio.ms() + BOLHA_TETO_MS; relogio.ms() < ate; ) {
    await relogio.esperar(BOLHA_PASSO_MS)
    const agora = await lerConversa(zap, texto)
    if (agora && agora.saidas > saidas) return { tipo: 'enviado' }
  }
  return falhou('cliquei em enviar e a mensagem não apareceu na conversa')
}
