// Hands a request from the network on to the site's own server, and its answer back. That server listens to this machine
// alone, and hears nothing of who asks but what these lists name.
import { type IncomingHttpHeaders, type IncomingMessage, request, type ServerResponse } from 'node:http'
import { pipeline } from 'node:stream'
import { isLoopbackUrl } from '../../base/security/windows/enderecos'
import parado from './parado.html?raw'
import { permitido } from './permitido'

const PARA_O_SITE = [
  ...['accept', 'accept-encoding', 'accept-language', 'user-agent'],
  ...['range', 'if-range', 'if-none-match', 'if-modified-since'],
]

/**
 * What the client gets of an answer's headers: neither cookies, which other sites of this machine would get
 * too, nor what forbids the site to be framed.
 */
const PARA_O_CLIENTE = [
  ...['content-type', 'content-length', 'content-encoding', 'content-language', 'vary'],
  ...['accept-ranges', 'content-range', 'etag', 'last-modified', 'cache-control', 'expires'],
]

/** What may lie at an address without a file's ending: a page, or what the site's scripts ask its server. */
const DE_PAGINA = /^(text\/html|application\/json|image\/)/

const soEstes = (nomes: readonly string[], cabecalhos: IncomingHttpHeaders) =>
  Object.fromEntries(nomes.flatMap(nome => (cabecalhos[nome] ? [[nome, cabecalhos[nome]]] : [])))

export function dizer(resposta: ServerResponse, status: number, texto: string, tipo = 'text/plain'): void {
  resposta.writeHead(status, { 'content-type': `${tipo}; charset=utf-8`, 'cache-control': 'no-store' })
  resposta.end(texto)
}

const naoEncontrado = (resposta: ServerResponse) => dizer(resposta, 404, 'não encontrado')

const foraDoAr = (resposta: ServerResponse) => dizer(resposta, 503, parado, 'text/html')

/**
 * Where a redirection leads for the client. An address on the site's own server is one that only this machine can reach.
 */
function destinoVistoDeFora(location: string, pedida: URL): string {
  if (!URL.canParse(location, pedida.href)) return '/'
  const { href, port, pathname, search, hash } = new URL(location, pedida)
  // Two slashes would begin the name of another host.
  return isLoopbackUrl(href) && port === pedida.port ? pathname.replace(/^\/+/, '/') + search + hash : href
}

export async function repassar(
  pedido: IncomingMessage,
  resposta: ServerResponse,
  alvo: () => string | null,
): Promise<void> {
  const { method = '', headers, url = '' } = pedido
  const permissao = ['GET', 'HEAD'].includes(method) && (await permitido(url))
  if (!permissao) return naoEncontrado(resposta)
  const site = alvo()
  if (!site) return foraDoAr(resposta)

  const pedida = new URL(permissao.endereco, site)
  // A connection kept from before may lead to a server that has ended.
  const pergunta = request(pedida, { method, headers: soEstes(PARA_O_SITE, headers), agent: false })
  pergunta.on('error', () => (resposta.headersSent ? resposta.destroy() : foraDoAr(resposta)))
  pergunta.on('response', deLa => {
    const { statusCode: status = 500, headers } = deLa
    const { location, 'content-type': tipo = '' } = headers
    const outraCoisa = status < 300 && !permissao.deArquivo && !DE_PAGINA.test(tipo)
    // Refusals and errors tell the developer why, with paths and pieces of the source.
    if (outraCoisa || status === 403 || status >= 500) {
      deLa.resume()
      return status < 500 ? naoEncontrado(resposta) : foraDoAr(resposta)
    }
    resposta.writeHead(status, {
      ...soEstes(PARA_O_CLIENTE, headers),
      ...(location && { location: destinoVistoDeFora(location, pedida) }),
    })
    // An answer that breaks off here breaks off there too.
    pipeline(deLa, resposta, () => {})
  })
  resposta.on('close', () => pergunta.destroy())
  pergunta.end()
}
