// What the messenger's page shows to somebody who looks at it from outside. When its makers change it, this is the place to
// mend; where nothing is recognised, nothing is sent.
import { casa, corpo, estilo, filhos, raiz, todos } from '../../aplicativo/vistas/pagina/leitura'

declare global {
  /**
   * The message that is to be sent, and until when it may be. `campanha/envio.ts` puts it there before it
   * asks the page.
   */
  var mensagemDoMivo: { texto: string; ate: number } | undefined
}

/** A message as its letters and digits alone: the box has elements for lines and little pictures. */
const letras = (texto: string) =>
  texto
    .normalize('NFC')
    .replace(/\p{RGI_Emoji}/gv, '')
    .replace(/[^\p{L}\p{N}]/gu, '')

const CAIXAS = 'footer [contenteditable="true"], [data-testid="conversation-compose-box-input"]'
/** The same with boxes that have a number; some of these are for something else, such as searching. */
const COM_OUTRAS = `${CAIXAS}, [contenteditable="true"][data-tab]`

const escritos = (caixas: string) => todos(caixas).map(caixa => letras(caixa.textContent))

const aMensagem = () => letras(mensagemDoMivo?.texto ?? '')

/** Whether the message, and nothing else, is in its box. */
export const estaNaCaixa = (): boolean => aMensagem() !== '' && escritos(COM_OUTRAS).includes(aMensagem())

/** Whether somebody has begun to write something there. */
export const temRascunho = (): boolean => escritos(CAIXAS).some(Boolean)

/** By its name or its drawing, never by its place: the microphone and the attachments lie beside it. */
const BOTOES = [
  'button[aria-label="Enviar"]',
  'button[aria-label="Send"]',
  '[role="button"][aria-label="Enviar"]',
  '[role="button"][aria-label="Send"]',
  'span[data-icon="send"]',
  '[data-icon="wds-ic-send-filled"]',
  '[data-testid="send"]',
]

export function botaoDeEnviar(): HTMLElement | undefined {
  const achado = BOTOES.map(seletor => raiz.querySelector<HTMLElement>(seletor)).find(Boolean)
  return achado?.closest<HTMLElement>('button, [role="button"]') ?? achado ?? undefined
}

/** The messages that the person has written in the open conversation. */
const saidas = () => {
  const comClasse = todos('.message-out')
  return comClasse.length ? comClasse : todos('div[class*="message-out"]')
}

/** The page shows only the beginning of a long message. */
const COMECO = 200

/** Whether this is the message, and not one that only has the same words in it. */
function ehAMensagem(saida: Element): boolean {
  const comeco = aMensagem().slice(0, COMECO)
  const textos = todos('.selectable-text', saida).map(texto => letras(texto.textContent))
  if (!textos.length) return letras(saida.textContent).includes(comeco)
  return textos.some(texto => (comeco.length < COMECO ? texto === comeco : texto.startsWith(comeco)))
}

/**
 * How many messages the person has written here, how many of these are the one to be sent, and how many of those
 * have left the machine. Those with a clock haven't, and may do so hours later.
 */
export function contarSaidas() {
  const todas = saidas()
  const iguais = todas.filter(ehAMensagem)
  const enviadas = iguais.filter(saida => !saida.querySelector('[data-icon="msg-time"]'))
  return { escritas: todas.length, iguais: iguais.length, enviadas: enviadas.length }
}

const NAO_VALE = /inválido|invalid|não está no whatsapp|isn['’]t on whatsapp/i

/** Only the page itself speaks in a dialog; the same words may stand in any conversation. */
export const numeroNaoVale = (): boolean =>
  todos('[role="dialog"]').some(dialogo =>
    NAO_VALE.test(`${dialogo.getAttribute('aria-label')} ${dialogo.textContent}`),
  )

const PEDE_QR = /conectar um aparelho|link a device|escaneie o código/i

const TRABALHA = /iniciando|carregando|starting|loading/i

/** Whether the page says that a conversation is on its way. */
export const abreConversa = (): boolean =>
  todos('[role="dialog"]').some(dialogo =>
    TRABALHA.test(`${dialogo.getAttribute('aria-label')} ${dialogo.textContent}`),
  )

/** What people have written, and what they call themselves. */
const DE_PESSOAS =
  '#pane-side, header, [role="application"], .message-in, .message-out, [contenteditable="true"]'

/** What can be read in an element and comes from the page's makers. */
function doProprio(elemento: Element): string {
  if (casa(elemento, DE_PESSOAS) || estilo(elemento).display === 'none') return ''
  if (todos(DE_PESSOAS, elemento).length) return filhos(elemento).map(doProprio).join('\n')
  // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
  return (elemento as HTMLElement).innerText
}

/**
 * How WhatsApp tells that somebody may not write any more, for a time or for good. Whole phrases: its page speaks
 * of accounts and of blocked contacts too.
 */
const RESTRITA = [
  /\bconta (\S+ ){0,4}(restrit|restring|banid|bloquead|suspens|desativad|em análise)/i,
  /\bconta não (pode|tem permissão para) (mais )?usar o whatsapp|banid[oa] (do|de usar o) whatsapp/i,
  /não (pode|é possível) (mais )?(iniciar|começar) (novas )?conversas|limite de novas conversas/i,
  /\baccount (\S+ ){0,4}(restricted|banned|blocked|suspended|disabled|under review)/i,
  /\baccount (can no longer|is not allowed to) use whatsapp|banned from (using )?whatsapp/i,
  /(can['’]t|cannot) start (new )?chats|limit (of|on|for) new chats/i,
]

/** Whether WhatsApp tells that it has restricted the account, in whatever part of its page. */
export function contaRestrita(): boolean {
  const dito = doProprio(corpo)
  return RESTRITA.some(aviso => aviso.test(dito))
}

/** Whether the person's account is connected; undefined while nothing tells. */
export function conectado(): boolean | undefined {
  if (raiz.querySelector('#pane-side')) return true
  // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
  if (raiz.querySelector('canvas[aria-label]') || PEDE_QR.test(corpo.innerText)) return false
  return undefined
}
