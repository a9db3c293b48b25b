// Serves a folder to this machine alone. Nothing is kept, neither here nor in the browser, so that the preview always
// shows the files as they are now.
import { once } from 'node:events'
import { readdir, stat } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join } from 'node:path'
import { ehArquivo } from '../../base/disco/caminhos'
import { containPath, dobrar } from '../../base/security/paths'
import { LOOPBACK_BIND, loopbackOrigin } from '../../base/security/windows/enderecos'
import { enviarArquivo } from './enviarArquivo'
import { daPropriaPagina } from './origem'
import semServiceWorker from './sem-service-worker.js?raw'

export interface Servidor {
  port: number
  url: string
  stop: () => Promise<void>
}

/** Files of any other kind aren't served. */
const TIPOS = new Map([
  ['.html', 'text/html; charset=utf-8'],
  ['.htm', 'text/html; charset=utf-8'],
  ['.css', 'text/css; charset=utf-8'],
  ['.js', 'text/javascript; charset=utf-8'],
  ['.mjs', 'text/javascript; charset=utf-8'],
  ['.json', 'application/json; charset=utf-8'],
  ['.wasm', 'application/wasm'],
  ['.svg', 'image/svg+xml'],
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.gif', 'image/gif'],
  ['.webp', 'image/webp'],
  ['.avif', 'image/avif'],
  ['.apng', 'image/apng'],
  ['.jfif', 'image/jpeg'],
  ['.bmp', 'image/bmp'],
  ['.ico', 'image/x-icon'],
  ['.woff', 'font/woff'],
  ['.woff2', 'font/woff2'],
  ['.ttf', 'font/ttf'],
  ['.otf', 'font/otf'],
  ['.txt', 'text/plain; charset=utf-8'],
  ['.xml', 'application/xml; charset=utf-8'],
  ['.webmanifest', 'application/manifest+json'],
  ['.pdf', 'application/pdf'],
  ['.mp4', 'video/mp4'],
  ['.m4v', 'video/mp4'],
  ['.mov', 'video/quicktime'],
  ['.webm', 'video/webm'],
  ['.ogv', 'video/ogg'],
  ['.vtt', 'text/vtt; charset=utf-8'],
  ['.mp3', 'audio/mpeg'],
  ['.m4a', 'audio/mp4'],
  ['.aac', 'audio/aac'],
  ['.ogg', 'audio/ogg'],
  ['.oga', 'audio/ogg'],
  ['.opus', 'audio/ogg'],
  ['.wav', 'audio/wav'],
  ['.flac', 'audio/flac'],
  // 3D models, with the pictures that only they use.
  ['.glb', 'model/gltf-binary'],
  ['.gltf', 'model/gltf+json'],
  ['.usdz', 'model/vnd.usdz+zip'],
  ['.obj', 'model/obj'],
  ['.mtl', 'model/mtl'],
  ['.stl', 'model/stl'],
  ...['.bin', '.fbx', '.ply', '.tga', '.hdr', '.exr', '.ktx', '.ktx2', '.basis', '.dds'].map(
    extensao => [extensao, 'application/octet-stream'] as const,
  ),
  ['.tif', 'image/tiff'],
  ['.tiff', 'image/tiff'],
])

/** The page that stands for "/". It may be missing, when the folder has no page at all. */
async function paginaDeEntrada(realRoot: string, indicada?: string): Promise<string> {
  if (indicada && (await ehArquivo(join(realRoot, ...indicada.split('/'))))) return indicada
  const nomes: string[] = await readdir(realRoot).catch(() => [])
  if (nomes.includes('index.html')) return 'index.html'
  return nomes.filter(nome => /\.html?$/i.test(nome)).sort()[0] ?? 'index.html'
}

function dizer(resposta: ServerResponse, status: number, texto: string): void {
  resposta.writeHead(status, { 'content-type': 'text/plain; charset=utf-8' }).end(texto)
}

/** A page's own addresses are relative to its folder, so it has to be asked for by its whole path. */
function mandarPara(resposta: ServerResponse, location: string): void {
  resposta.writeHead(302, { location }).end()
}

/** Some systems find "Logo.png" by the name "logo.png". At the site's host it would be missing. */
const soParecido = (pedido: string, achado: string) =>
  pedido.normalize('NFC') !== achado.normalize('NFC') && dobrar(pedido) === dobrar(achado)

async function achar(realRoot: string, candidate: string) {
  const achado = await containPath({ realRoot, candidate, intent: 'read' })
  const existe = achado.ok && !soParecido(candidate, achado.relative)
  const info = existe ? await stat(achado.canonical).catch(() => null) : null
  return { ...achado, info }
}

async function responder(
  realRoot: string,
  entrada: string | undefined,
  pedido: IncomingMessage,
  resposta: ServerResponse,
): Promise<void> {
  const url = pedido.url ?? ''
  const [endereco = ''] = url.split(/[?#]/)
  const busca = url.slice(endereco.length)
  let rel = decodeURIComponent(endereco).replace(/^\/+/, '')
  if (!rel) {
    rel = await paginaDeEntrada(realRoot, entrada)
    if (rel.includes('/'))
      return mandarPara(resposta, `/${rel.split('/').map(encodeURIComponent).join('/')}${busca}`)
  }
  let achado = await achar(realRoot, rel)
  if (achado.info?.isDirectory()) {
    if (!endereco.endsWith('/'))
      return mandarPara(resposta, `${endereco.slice(endereco.lastIndexOf('/') + 1)}/${busca}`)
    achado = await achar(realRoot, `${rel}index.html`)
  }
  if (!achado.ok) return dizer(resposta, 403, 'fora da pasta do site')
  const tipo = TIPOS.get(extname(achado.canonical).toLowerCase())
  if (!tipo) return dizer(resposta, 415, 'tipo de arquivo não servido')
  // Anything else, such as a pipe, could be waited on forever.
  if (!achado.info?.isFile()) return dizer(resposta, 404, 'não encontrado')
  await enviarArquivo(pedido, resposta, achado.canonical, tipo)
}

/** Port 0 is any that is free. */
export async function servirPasta(realRoot: string, porta: number, entrada?: string): Promise<Servidor> {
  const servidor = createServer((pedido, resposta) => {
    resposta.setHeader('cache-control', 'no-store')
    if (!daPropriaPagina(pedido))
      return dizer(resposta, 403, 'só as páginas do próprio site leem os arquivos dele')
    if (pedido.headers['service-worker'] === 'script') {
      resposta.writeHead(200, { 'content-type': 'text/javascript; charset=utf-8' }).end(semServiceWorker)
      return
    }
    responder(realRoot, entrada, pedido, resposta).catch(() => {
      if (resposta.headersSent) resposta.destroy()
      else dizer(resposta, 404, 'não encontrado')
    })
  })
  servidor.listen(porta, LOOPBACK_BIND)
  await once(servidor, 'listening')
  const { port } = servidor.address() as AddressInfo
  return {
    port,
    url: `${loopbackOrigin(port)}/`,
    stop: () =>
      new Promise(parar => {
        servidor.close(() => parar())
        servidor.closeAllConnections()
      }),
  }
}
