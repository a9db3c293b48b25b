// The page shows nothing from outside, so this server on the machine itself gives it the map's images. Each is fetched once
// and then kept, so that what somebody has seen of the map is there without a network too.
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { ehArquivo } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { substituir } from '../../base/disco/disco'
import { vagas } from '../../base/processos/vagas'
import { ENDERECOS } from '../../base/rede/enderecos'
import { baixar, RedeRecusada } from '../../base/rede/rede'
import { LOOPBACK_BIND, loopbackOrigin } from '../../base/security/windows/enderecos'
import { enviarArquivo } from '../../site/servidor/enviarArquivo'

const ZOOM_MAX = 19
const MAX_BYTES = 512 * 1024
const PRAZO_MS = 15_000
const PNG = 'image/png'
const CABECALHOS = {
  accept: `${PNG},image/*`,
  'user-agent': 'Mivo-Scrapper/1.0 (aplicativo local; sem redistribuição)',
}

/** The path of an image, the same at this server and at the service; undefined for any other address. */
export function lerCaminho(url: string): string | undefined {
  const [, z, x, y] = /^\/(\d{1,2})\/(\d{1,7})\/(\d{1,7})\.png(?:\?|$)/.exec(url)?.map(Number) ?? []
  if (z === undefined || z > ZOOM_MAX || Math.max(x!, y!) >= 2 ** z) return undefined
  return `${z}/${x}/${y}.png`
}

const comVaga = vagas(4)

/** Fetches an image, unless the map has been moved on and nobody waits for it any more. */
async function baixarImagem(
  caminho: string,
  arquivo: string,
  esperam: readonly ServerResponse[],
): Promise<void> {
  const { bytes, tipo } = await comVaga(async () => {
    if (esperam.every(({ destroyed }) => destroyed)) throw new Error('ninguém espera mais por esta imagem')
    return baixar(`${ENDERECOS.tiles}/${caminho}`, {
      cabecalhos: CABECALHOS,
      tetoBytes: MAX_BYTES,
      timeoutMs: PRAZO_MS,
    })
  })
  // An image is kept for good, so nothing else may take its place.
  if (!tipo.startsWith(PNG)) throw new Error('isto não é uma imagem do mapa')
  await substituir(arquivo, bytes)
}

const emCurso = new Map<string, { chegada: Promise<void>; esperam: ServerResponse[] }>()

/** Whoever asks for the same image at the same time waits for the same answer. */
function baixarUmaVez(caminho: string, arquivo: string, quem: ServerResponse): Promise<void> {
  const outra = emCurso.get(arquivo)
  if (outra) {
    outra.esperam.push(quem)
    return outra.chegada
  }
  const esperam = [quem]
  const chegada = baixarImagem(caminho, arquivo, esperam).finally(() => emCurso.delete(arquivo))
  emCurso.set(arquivo, { chegada, esperam })
  return chegada
}

async function responder(caminho: string, pedido: IncomingMessage, resposta: ServerResponse): Promise<void> {
  const arquivo = join(emDados('imagensDoMapa'), ...caminho.split('/'))
  if (!(await ehArquivo(arquivo))) await baixarUmaVez(caminho, arquivo, resposta)
  resposta.setHeader('cache-control', 'public, max-age=604800')
  await enviarArquivo(pedido, resposta, arquivo, PNG)
}

async function subir(): Promise<string> {
  // Any page in the person's browser can ask this machine for images. By how soon they come it would learn where the person
  // looks for clients, and it could have thousands fetched in our name, so only who knows the address gets any.
  const segredo = `/${randomBytes(16).toString('base64url')}`
  const servidor = createServer((pedido, resposta) => {
    const { url = '' } = pedido
    const caminho = url.startsWith(segredo) ? lerCaminho(url.slice(segredo.length)) : undefined
    if (!caminho) return void resposta.writeHead(404).end()
    responder(caminho, pedido, resposta).catch(erro => {
      if (resposta.headersSent) return void resposta.destroy()
      const status = erro instanceof RedeRecusada && erro.cause instanceof Response ? erro.cause.status : 502
      resposta.writeHead(status, { 'cache-control': 'no-store' }).end()
    })
  })
  servidor.listen(0, LOOPBACK_BIND)
  await once(servidor, 'listening')
  return loopbackOrigin((servidor.address() as AddressInfo).port) + segredo
}

let subida: Promise<string> | undefined

/** The address of the server of the map's images, which starts with the first call; empty when it can't. */
export const enderecoDasImagens = (): Promise<string> => (subida ??= subir().catch(() => ''))
