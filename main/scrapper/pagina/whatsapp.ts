// What the messenger's page shows to somebody who looks at it from outside. When its makers change it, this is the place to
// mend; where nothing is recognised, nothing is sent.
import { corpo, raiz, todos } from '../../aplicativo/vistas/pagina/leitura'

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

const BOTOES = [
  'button[aria-label="Enviar"]',
  'button[aria-label="Send"]',
  'span[data-icon="send"]',
  '[data-testid="send"]',
]

export function botaoDeEnviar(): HTMLElement | undefined {
  const achado = BOTOES.map(seletor => raiz.querySelector<HTMLElement>(seletor)).find(Boolean)
  return achado?.closest('button') ?? achado ?? undefined
}

/** The messages that the person has written in the open conversation. */
const saidas = () => {
  const comClasse = todos('.message-out')
  return comClasse.length ? comClasse : todos('div[class*="message-out"]')
}

/** The page shows only the beginning of a long message. */
const COMECO = 200

/**
 * How many messages the person has written here, and how many of these are the one to be sent and have left
 * the machine. Those with a clock haven't, and may do so hours later.
 */
export function contarSaidas() {
  const todas = saidas()
  const comeco = aMensagem().slice(0, COMECO)
  const enviadas = todas.filter(
    saida => letras(saida.textContent).includes(comeco) && !saida.querySelector('[data-icon="msg-time"]'),
  )
  return { escritas: todas.length, enviadas: enviadas.length }
}

const NAO_VALE = /inválido|invalid|não está no whatsapp|isn['’]t on whatsapp/i

/** Only the page itself speaks in a dialog; the same words may stand in any conversation. */
export const numeroNaoVale = (): boolean =>
  todos('[role="dialog"]').some(dialogo =>
    NAO_VALE.test(`${dialogo.getAttribute('aria-label')} ${dialogo.textContent}`),
  )

const PEDE_QR = /conectar um aparelho|link a device|escaneie o código/i

/** Whether the person's account is connected; undefined while nothing tells. */
export function conectado(): boolean | undefined {
  if (raiz.querySelector('#pane-side')) return true
  // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
  if (raiz.querySelector('canvas[aria-label]') || PEDE_QR.test(corpo.innerText)) return false
  return undefined
}
