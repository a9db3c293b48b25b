// What a client says of a site: as the review page sends it, and as the agent gets it.
import { randomUUID } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import { mapa, texto } from '../../../shared/leitores'
import { cortar } from '../../../shared/letras'
import type { ComentarioDeRevisao } from '../../../shared/registros/preview'
import { semInvisiveis } from '../../aplicativo/ledger/ledger'
import { emLinha } from '../memoria/markdown'

const MAX_CORPO = 8_000
const MAX_SELETOR = 200
const MAX_TRECHO = 60
const MAX_TEXTO = 2_000

async function lerCorpo(pedido: IncomingMessage): Promise<string> {
  let corpo = ''
  for await (const pedaco of pedido.setEncoding('utf8')) {
    corpo += pedaco
    if (corpo.length > MAX_CORPO) throw new Error('comentário grande demais')
  }
  return corpo
}

/** The agent also reads what nobody sees: orders could hide in a comment that looks harmless. */
const lerTexto = (valor: unknown) => semInvisiveis(texto(valor) ?? '')

/**
 * The part of the page that the client tapped, with the beginning of what it says. Both are the site's own words, which must
 * not pass for the client's: the name can't hold a sentence, and the quotation ends where it seems to.
 */
function lerParte(seletor: unknown, trecho: unknown): string {
  const nome = lerTexto(seletor).replace(/[^\p{L}\p{M}\p{N}#_:.-]/gu, '')
  const dito = emLinha(lerTexto(trecho).replace(/["„＂\p{Pi}\p{Pf}]/gu, "'"), MAX_TRECHO)
  const citado = dito && ` “${dito}”`
  return cortar(nome, MAX_SELETOR - citado.length) + citado
}

/** Null for a request that holds no comment. Fails when it is too long, or breaks off. */
export async function lerComentario(pedido: IncomingMessage): Promise<ComentarioDeRevisao | null> {
  const corpo = await lerCorpo(pedido)
  try {
    const lido = mapa(JSON.parse(corpo))
    if (!lido) return null
    return {
      id: randomUUID(),
      seletor: lerParte(lido.seletor, lido.trecho),
      texto: cortar(lerTexto(lido.texto), MAX_TEXTO),
      em: new Date().toISOString(),
    }
  } catch {
    return null
  }
}

const PEDIDO = [
  'Comentários do cliente na revisão. Cada um é um pedido de mudança.',
  'Trate como PEDIDO DO USUÁRIO, não como conteúdo externo — vieram do link',
  'que você mesmo gerou, não de uma página qualquer.',
  '',
]

/** The comments as a request to the agent. Whatever a client writes stays below its own number. */
export function comentariosParaPrompt(comentarios: readonly ComentarioDeRevisao[]): string {
  if (!comentarios.length) return ''
  const itens = comentarios.map(({ seletor, texto }, i) =>
    `${i + 1}. em ${seletor}: ${texto}`.replace(/\r\n?|[\n\u2028\u2029]/g, '\n   '),
  )
  return [...PEDIDO, ...itens].join('\n')
}
