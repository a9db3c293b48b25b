// Hands a request from the network on to the site's own server, and its answer back. That server listens to this machine
// alone, and hears nothing of who asks but what these lists name.
import { type IncomingHttpHeaders, type IncomingMessage, request, type ServerResponse } from 'node:http'
import { pipeline } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { isLoopbackUrl } from '../../base/security/windows/enderecos'
import parado from './parado.html?raw'
import { permitido } from './permitido'

/** Where the pages find the script that tells what was tapped. No file of the site can be asked for by such a name. */
export const TOQUES = '/__toques.js'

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

/** What stands before a page's first tag. A script above the doctype would change how the page looks. */
const ANTES_DA_PAGINA = /^(?:\s|\u00ef\u00bb\u00bf|<!--[\s\S]*?-->|<\?[^>]*>)*(?:<!doctype[^>]*>)?/i

/**
 * The script comes first, when a page that forbids foreign ones hasn't said so yet. It has an address, as its text would
 * push the name of the page's encoding out of where browsers look for it.
 */
const comToques = (pagina: string): string =>
  pagina.replace(ANTES_DA_PAGINA, antes => `${antes}<script src="${TOQUES}"></script>`)

const naoEncontrado = (resposta: ServerResponse) => dizer(resposta, 404, 'não encontrado')

const foraDoAr = (resposta: ServerResponse) => dizer(resposta, 503, comToques(parado), 'text/html')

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
  // A service worker would stay on the phone and answer for whatever has this port after the site.
  const serve = ['GET', 'HEAD'].includes(method) && !headers['service-worker']
  const permissao = serve && (await permitido(url))
  if (!permissao) return naoEncontrado(resposta)
  const site = alvo()
  if (!site) return foraDoAr(resposta)

  const pedida = new URL(permissao.endereco, site)
  // Only who goes to a page says so. What the site's scripts fetch stays as it is.
  const vaiAPagina = method === 'GET' && !!headers.accept?.includes('text/html')
  // A connection kept from before may lead to a server that has ended.
  const pergunta = request(pedida, {
    method,
    headers: { ...soEstes(PARA_O_SITE, headers), ...(vaiAPagina && { 'accept-encoding': 'identity' }) },
    agent: false,
  })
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
    const paraOCliente = {
      ...soEstes(PARA_O_CLIENTE, headers),
      ...(location && { location: destinoVistoDeFora(location, pedida) }),
    }
    const inteira = ![206, 304].includes(status) && !headers['content-encoding']
    if (vaiAPagina && inteira && tipo.startsWith('text/html')) {
      const mandar = (lida: Buffer) => {
        // Byte for byte, as the page may be in any encoding.
        const pagina = Buffer.from(comToques(lida.toString('latin1')), 'latin1')
        resposta.writeHead(status, { ...paraOCliente, 'content-length': pagina.length }).end(pagina)
      }
      return buffer(deLa).then(mandar, () => resposta.destroy())
    }
    resposta.writeHead(status, paraOCliente)
    // An answer that breaks off here breaks off there too.
    pipeline(deLa, resposta, () => {})
  })
  resposta.on('close', () => pergunta.destroy())
  pergunta.end()
}
