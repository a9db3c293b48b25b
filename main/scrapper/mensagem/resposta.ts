// From Claude's answer to a message that can be sent as it is.
import { mapa, texto } from '../../../shared/leitores'
import { cortar } from '../../../shared/letras'
import { MOLDE } from '../../../shared/limites'
import { extrairJson } from '../dados'

/** A message has line breaks and quotes, and where they are written bare the answer is no JSON any more. */
const QUASE_JSON = /\{\s*"mensagem"\s*:\s*"(.*)"\s*\}/s

/** Other forms, and refusals, which may come as plain text. */
const SEM_MENSAGEM = /^\s*([`{<[]|desculp|sinto muito|infelizmente|n[ãa]o (posso|consigo)|i('m| am| can))/i

/** An answer in no form at all is the message itself. */
export function mensagemDaResposta(resposta: string): string {
  const pedida = texto(mapa(extrairJson(resposta))?.mensagem)
  const crua = QUASE_JSON.exec(resposta)?.[1]?.replaceAll('\\n', '\n').replace(/\\(.)/g, '$1')
  return limparMensagem(pedida ?? crua ?? (SEM_MENSAGEM.test(resposta) ? '' : resposta))
}

const LIMPEZA: readonly (readonly [RegExp, string])[] = [
  [/https?:\/\/[^\s"]+/gi, ''],
  [/\bwww\.[^\s"]+/gi, ''],
  [/[*`#]/g, ''],
  // Within a word it belongs to the name of a profile.
  [/(?<![a-z\d])_|_(?![a-z\d])/gi, ''],
  // On a phone nobody types it. The shorter one stands between hours and days.
  [/(?<=[\p{L}\d]) *— */gu, ', '],
  [/[ \t]+/g, ' '],
  [/ ?\n ?/g, '\n'],
  [/\n{3,}/g, '\n\n'],
]

function limparMensagem(crua: string): string {
  const limpa = LIMPEZA.reduce((texto, [de, para]) => texto.replace(de, para), crua).trim()
  const semAspas = /^"(.*)"$/s.exec(limpa)?.[1]?.trim() ?? limpa
  return cortar(semAspas, MOLDE.texto)
}
