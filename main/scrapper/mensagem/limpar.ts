// From Claude's answer to a message that can be sent as it is.
import { mapa, texto } from '../../../shared/leitores'
import { cortar } from '../../../shared/letras'
import { MOLDE } from '../../../shared/limites'
import { extrairJson } from '../claude/lerResposta'

/** A message has line breaks and quotes, and where they are written bare the answer is no JSON any more. */
const QUASE_JSON = /\{\s*"mensagem"\s*:\s*"(.*)"\s*\}/s

/** Answers without a message: in another format, or a refusal in plain words. */
const SEM_MENSAGEM = /^\s*([`{<[]|desculp|sinto muito|infelizmente|n[ãa]o (posso|consigo)|i('m| am| can))/i

/**
 * The message in Claude's answer, ready to be sent; empty without one. An answer that isn't JSON is the
 * message itself.
 */
export function mensagemDaResposta(resposta: string): string {
  const pedida = texto(mapa(extrairJson(resposta))?.mensagem)
  const crua = QUASE_JSON.exec(resposta)?.[1]?.replaceAll('\\n', '\n').replace(/\\(.)/g, '$1')
  return limparMensagem(pedida ?? crua ?? (SEM_MENSAGEM.test(resposta) ? '' : resposta))
}

const LIMPEZA: readonly (readonly [RegExp, string])[] = [
  [/https?:\/\/[^\s"]+/gi, ''],
  [/\bwww\.[^\s"]+/gi, ''],
  [/[*`#]/g, ''],
  // An underscore within a word stays: it belongs to the name of a profile.
  [/(?<![a-z\d])_|_(?![a-z\d])/gi, ''],
  // The long dash, which nobody types on a phone. The shorter one stays, as between hours and days.
  [/(?<=[\p{L}\d]) *— */gu, ', '],
  [/[ \t]+/g, ' '],
  [/ ?\n ?/g, '\n'],
  [/\n{3,}/g, '\n\n'],
]

/** What is too long ends with the last whole sentence: nobody may look at it again before it is sent. */
function limparMensagem(crua: string): string {
  const limpa = LIMPEZA.reduce((texto, [de, para]) => texto.replace(de, para), crua).trim()
  const semAspas = /^"(.*)"$/s.exec(limpa)?.[1]?.trim() ?? limpa
  if (semAspas.length <= MOLDE.texto) return semAspas
  const comeco = cortar(semAspas, MOLDE.texto)
  return /^.*[.!?…](?=\s)/s.exec(comeco)?.[0] ?? comeco
}
