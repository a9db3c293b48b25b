// What the messenger's page shows to somebody who looks at it from outside. When its makers change it, this is the place to
// mend; where nothing is recognised, nothing is sent.
import { corpo, raiz, todos } from '../../vistas/pagina/leitura'

declare global {
  /** The one that is to be sent, if there is one: whoever asks the page puts it there. */
  var mensagemDoMivo: string | undefined
}

/** A message as its letters alone: the box has elements for lines and little pictures. */
const letras = (texto: string) => texto.normalize('NFC').replace(/\P{L}/gu, '')

const CAIXAS = [
  'footer [contenteditable="true"]',
  '[contenteditable="true"][data-tab]',
  '[data-testid="conversation-compose-box-input"]',
]

/** The box that holds the message; the one for searching looks like it. */
export function caixaCom(mensagem: string | undefined): Element | undefined {
  if (mensagem === undefined) return undefined
  const procuradas = letras(mensagem)
  return CAIXAS.flatMap(seletor => todos(seletor)).find(caixa =>
    letras(caixa.textContent).includes(procuradas),
  )
}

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

/** How many messages the person has written in the open conversation. */
export const saidas = (): number => todos('.message-out').length || todos('div[class*="message-out"]').length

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
