// The link with which a client looks at a site from their own phone and says what they don't like. This is the only server
// of the application that others than this machine can reach. It opens to who has the link, shows that one site and ends
// when its time is up.
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { horaExata } from '../../../shared/formatos'
import type { ComentarioDeRevisao } from '../../../shared/registros/preview'
import { Arquivo, json } from '../../base/disco/disco'
import { LOOPBACK_BIND } from '../../base/security/windows/enderecos'
import { lanAddress } from '../servidor/portas'
import { lerComentario } from './comentarios'
import paginaRevisao from './pagina.html?raw'
import { dizer, repassar } from './repassarPedido'

/** Far more than a client writes. Each one is told and stored, and a flood of them would end the application. */
const MAX_COMENTARIOS = 200
/**
 * Each connection takes one of the places that the application also needs to open files, and who has no link can connect as
 * well.
 */
const MAX_CONEXOES = 200

/** A timer stands still while the computer sleeps, so the clock is asked this often. */
const OLHAR_O_RELOGIO_MS = 1_000

/**
 * Headers of every answer: pages of other addresses, also of this machine, neither frame the site nor take
 * files from it.
 */
const SO_AQUI = {
  'content-security-policy': "frame-ancestors 'self'",
  'cross-origin-resource-policy': 'same-origin',
}

export interface OpcoesDaRevisao {
  /** Where the site can be reached from this machine, asked for anew each time; null while it doesn't run. */
  alvoUrl: () => string | null
  /** Where the comments are kept. */
  arquivo: string
  minutos: number
  onComentario: (comentario: ComentarioDeRevisao) => void
  onAviso: (aviso: string) => void
}

export interface SessaoDeRevisao {
  url: string
  token: string
  expiraEm: string
  comentarios: () => ComentarioDeRevisao[]
  parar: () => void
}

export async function abrirRevisao(opcoes: OpcoesDaRevisao): Promise<SessaoDeRevisao> {
  const { alvoUrl, arquivo, minutos, onComentario, onAviso } = opcoes
  const token = randomBytes(24).toString('base64url')
  const comentarios: ComentarioDeRevisao[] = []
  const guardados = new Arquivo<readonly ComentarioDeRevisao[]>(
    arquivo,
    json(() => [], { fim: '\n' }),
  )

  const comentar = async (pedido: IncomingMessage, resposta: ServerResponse) => {
    const comentario = await lerComentario(pedido)
    if (comentarios.length >= MAX_COMENTARIOS) return dizer(resposta, 429, 'comentários demais')
    if (comentario) {
      comentarios.push(comentario)
      onComentario(comentario)
      // If it can't be stored, it is in memory all the same and has been told.
      guardados.mudar(() => comentarios).catch(() => {})
    }
    resposta.writeHead(204).end()
  }

  const atender = async (pedido: IncomingMessage, resposta: ServerResponse) => {
    for (const [nome, valor] of Object.entries(SO_AQUI)) resposta.setHeader(nome, valor)
    const [caminho, busca] = (pedido.url ?? '').split('?', 2)
    const dito = new URLSearchParams(busca).get('token')
    const conhecido = dito === null ? pedido.headers.cookie?.split('; ').includes(cookie) : dito === token
    if (!conhecido) return dizer(resposta, 403, 'token inválido')
    if (dito === null) return repassar(pedido, resposta, alvoUrl)
    if (pedido.method === 'POST' && caminho === '/comentario') return comentar(pedido, resposta)
    resposta.setHeader('set-cookie', `${cookie}; Path=/; HttpOnly; SameSite=Strict`)
    // The site's counter of visits would note the link as the place where this one comes from.
    resposta.setHeader('referrer-policy', 'no-referrer')
    dizer(resposta, 200, paginaRevisao, 'text/html')
  }

  const servidor = createServer((pedido, resposta) => {
    if (!conferirRelogio()) return
    atender(pedido, resposta).catch(() => resposta.destroy())
  })
  servidor.maxConnections = MAX_CONEXOES
  servidor.listen(0, '0.0.0.0')
  await once(servidor, 'listening')
  const { port } = servidor.address() as AddressInfo
  // Browsers send a cookie to every port of a machine, so each link has one of its own name.
  const cookie = `revisao-${port}=${token}`
  const host = `${lanAddress() ?? LOOPBACK_BIND}:${port}`
  const fim = new Date(Date.now() + minutos * 60_000)

  const encerrar = (aviso: string) => {
    if (!servidor.listening) return
    clearInterval(relogio)
    servidor.close()
    servidor.closeAllConnections()
    onAviso(aviso)
  }
  const conferirRelogio = () => {
    if (Date.now() >= fim.getTime()) encerrar('o link de aprovação expirou e foi desligado')
    return servidor.listening
  }
  const relogio = setInterval(conferirRelogio, OLHAR_O_RELOGIO_MS)

  onAviso(`link de aprovação no ar em ${host} até ${horaExata(fim)}`)
  return {
    url: `http://${host}/?token=${token}`,
    token,
    expiraEm: fim.toISOString(),
    comentarios: () => [...comentarios],
    parar: () => encerrar('link de aprovação desligado'),
  }
}
