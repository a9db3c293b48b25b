// One file as the answer to a request: whole, a part of it, or the news that the browser has it already. Players of
// audio and video jump about in a file with these parts.
import { open } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { emUtf8 } from '../../base/disco/codificacao'

/** What is read at once, which is quicker than a stream: most files are no larger. */
const PEDACO = 512 * 1024

const segundos = (data: number | string) => Math.floor(new Date(data).getTime() / 1_000)

interface Versao {
  etag: string
  mtimeMs: number
}

function jaTem({ headers }: IncomingMessage, { etag, mtimeMs }: Versao): boolean {
  const conhecidas = headers['if-none-match']
  if (conhecidas !== undefined)
    return conhecidas.split(',').some(uma => ['*', etag].includes(uma.trim().replace(/^W\//, '')))
  return segundos(headers['if-modified-since'] ?? '') >= segundos(mtimeMs)
}

/** First and last byte asked for; null for the whole file, undefined when the file has no such part. */
function parte({ headers }: IncomingMessage, { etag, mtimeMs }: Versao, tamanho: number) {
  const [, de, ate] = /^bytes=(\d*)-(\d*)$/.exec(headers.range ?? '') ?? []
  if (de === undefined || ate === undefined || !(de || ate)) return null
  const daVersao = headers['if-range']?.toString()
  if (daVersao && daVersao !== etag && segundos(daVersao) !== segundos(mtimeMs)) return null
  const inicio = de ? Number(de) : Math.max(0, tamanho - Number(ate))
  const fim = de && ate ? Math.min(Number(ate), tamanho - 1) : tamanho - 1
  return inicio <= fim ? { inicio, fim } : undefined
}

/** Answers with a file. When it isn't in UTF-8, the answer leaves out what `tipo` says of its encoding. */
export async function enviarArquivo(
  pedido: IncomingMessage,
  resposta: ServerResponse,
  caminho: string,
  tipo: string,
): Promise<void> {
  const arquivo = await open(caminho)
  try {
    const { size, mtimeMs } = await arquivo.stat()
    const versao = { etag: `"${size.toString(16)}-${mtimeMs.toString(16)}"`, mtimeMs }
    resposta.setHeader('etag', versao.etag)
    resposta.setHeader('last-modified', new Date(mtimeMs).toUTCString())
    resposta.setHeader('accept-ranges', 'bytes')
    if (jaTem(pedido, versao)) {
      resposta.writeHead(304).end()
      return
    }
    const pedida = parte(pedido, versao, size)
    if (pedida === undefined) {
      resposta.writeHead(416, { 'content-range': `bytes */${size}` }).end()
      return
    }
    const { inicio, fim } = pedida ?? { inicio: 0, fim: size - 1 }
    if (pedida) resposta.setHeader('content-range', `bytes ${inicio}-${fim}/${size}`)
    resposta.statusCode = pedida ? 206 : 200

    const tamanho = fim - inicio + 1
    const cabe = tamanho <= PEDACO
    const espaco = Buffer.allocUnsafe(cabe ? tamanho : PEDACO)
    const { bytesRead } = await arquivo.read(espaco, 0, espaco.length, inicio)
    const comeco = espaco.subarray(0, bytesRead)
    resposta.setHeader('content-type', emUtf8(comeco, !cabe) ? tipo : tipo.replace(/;.*/, ''))
    // There are fewer bytes when the file has just been written anew.
    resposta.setHeader('content-length', cabe ? bytesRead : tamanho)
    if (cabe || pedido.method === 'HEAD') {
      resposta.end(comeco)
      return
    }
    resposta.write(comeco)
    const resto = arquivo.createReadStream({ start: inicio + bytesRead, end: fim, highWaterMark: PEDACO })
    await pipeline(resto, resposta)
    // The file was cut shorter in the meantime: the browser would wait for the rest.
    if (bytesRead + resto.bytesRead < tamanho) pedido.socket.destroy()
  } finally {
    await arquivo.close()
  }
}
