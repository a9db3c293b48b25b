// The link with which a client looks at a site from their own phone and says what they don't like. Nothing else of the
// application can be reached by others than this machine. It opens to who has the link, shows that one site and ends when
// its time is up.
//
// What a client says becomes a request to the agent, so the site's scripts must not be able to say it. The page where it is
// written and the site that it frames have a port each: to a browser they are strangers. Only cookies are shared by all
// ports of a machine. So the site's cookie shows the site alone, and each comment comes with the link's token.
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { horaExata } from '../../../shared/formatos'
import type { ComentarioDeRevisao } from '../../../shared/registros/preview'
import { LOOPBACK_BIND } from '../../base/security/windows/enderecos'
import { lanAddress } from '../servidor/portas'
import { lerComentario } from './comentarios'
import type { ComentariosDoSite } from './guardados'
import paginaRevisao from './pagina.html?raw'
import { dizer, repassar, TOQUES } from './repassarPedido'
import toques from './toques.js?raw'

/** Far more than a client writes. Each one is told and stored, and a flood of them would end the application. */
const MAX_COMENTARIOS = 200
/**
 * For each port. Each connection takes one of the places that the application also needs to open files, and who has no link
 * can connect as well.
 */
const MAX_CONEXOES = 100

/** A timer stands still while the computer sleeps, so the clock is asked this often. */
const OLHAR_O_RELOGIO_MS = 1_000

export interface OpcoesDaRevisao {
  /** Where the site can be reached from this machine, asked for anew each time; null while it doesn't run. */
  alvoUrl: () => string | null
  /** Where what the client says is kept. */
  comentarios: ComentariosDoSite
  minutos: number
  onComentario: (comentario: ComentarioDeRevisao) => void
  onAviso: (aviso: string) => void
}

export interface SessaoDeRevisao {
  url: string
  token: string
  expiraEm: string
  parar: () => void
}

type Atender = (pedido: IncomingMessage, resposta: ServerResponse, dito: string | null) => unknown

const novoToken = () => randomBytes(24).toString('base64url')

const portaDe = (servidor: Server) => (servidor.address() as AddressInfo).port

export async function abrirRevisao(opcoes: OpcoesDaRevisao): Promise<SessaoDeRevisao> {
  const { alvoUrl, comentarios, minutos, onComentario, onAviso } = opcoes
  const token = novoToken()
  const tokenDoSite = novoToken()
  const fim = new Date(Date.now() + minutos * 60_000)
  let chegados = 0

  const comentar = async (pedido: IncomingMessage, resposta: ServerResponse) => {
    const comentario = await lerComentario(pedido)
    if (chegados >= MAX_COMENTARIOS) return dizer(resposta, 429, 'comentários demais')
    if (comentario) {
      chegados += 1
      // If it can't be stored, it is in memory all the same and is told.
      comentarios.mudar(atuais => [...atuais, comentario]).catch(() => {})
      onComentario(comentario)
    }
    resposta.writeHead(204).end()
  }

  const naPagina: Atender = (pedido, resposta, dito) => {
    resposta.setHeader('content-security-policy', "frame-ancestors 'none'")
    // The site's counter of visits would note the link as the place where this one comes from.
    resposta.setHeader('referrer-policy', 'no-referrer')
    if (dito !== token) return dizer(resposta, 403, 'token inválido')
    if (pedido.method === 'POST' && pedido.url?.startsWith('/comentario?')) return comentar(pedido, resposta)
    const entrada = `:${portaDe(site)}/?token=${tokenDoSite}`
    dizer(resposta, 200, paginaRevisao.replace('{entrada}', entrada), 'text/html')
  }

  const noSite: Atender = (pedido, resposta, dito) => {
    // Pages of other addresses, also of this machine, neither frame the site nor take files from it.
    resposta.setHeader('content-security-policy', `frame-ancestors 'self' http://*:${portaDe(pagina)}`)
    // Browsers send a cookie to every port of a machine, so each link has one of its own name.
    const cookie = `revisao-${portaDe(site)}=${tokenDoSite}`
    if (dito === tokenDoSite) {
      resposta.setHeader('set-cookie', `${cookie}; Path=/; HttpOnly; SameSite=Strict`)
      return resposta.writeHead(302, { location: '/', 'cache-control': 'no-store' }).end()
    }
    if (!pedido.headers.cookie?.split('; ').includes(cookie)) return dizer(resposta, 403, 'token inválido')
    if (pedido.url === TOQUES) return dizer(resposta, 200, toques, 'text/javascript')
    return repassar(pedido, resposta, alvoUrl)
  }

  const servir = (atender: Atender): Server => {
    const servidor = createServer(async (pedido, resposta) => {
      if (!conferirRelogio()) return
      resposta.setHeader('cross-origin-resource-policy', 'same-origin')
      const [, busca] = (pedido.url ?? '').split('?', 2)
      try {
        await atender(pedido, resposta, new URLSearchParams(busca).get('token'))
      } catch {
        resposta.destroy()
      }
    })
    servidor.maxConnections = MAX_CONEXOES
    return servidor.listen(0, '0.0.0.0')
  }

  const desligar = () => {
    clearInterval(relogio)
    for (const servidor of [pagina, site]) {
      servidor.close()
      servidor.closeAllConnections()
    }
  }
  const encerrar = (aviso: string) => {
    if (!pagina.listening) return
    desligar()
    onAviso(aviso)
  }
  const conferirRelogio = () => {
    if (Date.now() >= fim.getTime()) encerrar('o link de aprovação expirou e foi desligado')
    return pagina.listening
  }

  const pagina = servir(naPagina)
  const site = servir(noSite)
  const relogio = setInterval(conferirRelogio, OLHAR_O_RELOGIO_MS)
  await Promise.all([once(pagina, 'listening'), once(site, 'listening')]).catch(erro => {
    desligar()
    throw erro
  })

  const host = `${lanAddress() ?? LOOPBACK_BIND}:${portaDe(pagina)}`
  onAviso(`link de aprovação no ar em ${host} até ${horaExata(fim)}`)
  return {
    url: `http://${host}/?token=${token}`,
    token,
    expiraEm: fim.toISOString(),
    parar: () => encerrar('link de aprovação desligado'),
  }
}
