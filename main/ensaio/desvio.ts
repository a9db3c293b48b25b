// Lets the whole application be tried with stand-ins for outside hosts. A file says on which port of this machine each of
// them lies, and from then on every connection to such a host ends there. Whoever opens one names the public host and has
// its certificate checked as ever, so that what is tried is what people run.
import dns from 'node:dns'
import { readFile } from 'node:fs/promises'
import { syncBuiltinESMExports } from 'node:module'
import { Socket } from 'node:net'
import { dirname, resolve } from 'node:path'
import tls from 'node:tls'
import type { App } from 'electron'
import { inteiro, lista, mapaDe, objeto, opcional, textoDe } from '../../shared/leitores'
import { desviarPaginas } from './tunel'

const EXEMPLO = '{"hosts": {"api.github.com": 8443}, "certificado": "ca.pem", "dns": ["127.0.0.1:5353"]}'

const lerDesvios = objeto({
  hosts: mapaDe(/^[a-z\d.-]+$/i, inteiro(1, 65_535)),
  /**
   * The file with the certificate authority that vouches for all the hosts above, and the only one that does.
   * Its path starts from the folder of the file that names them.
   */
  certificado: opcional(textoDe(1, 4_096)),
  /** DNS servers that answer in place of any other, unless that one is among the hosts above. */
  dns: opcional(lista(textoDe(1, 100), 1, 10)),
})

/** The port of a host's stand-in. People type names in capitals too. */
type PortaDe = (host: unknown) => number | undefined

/**
 * To be called before anything connects and before the first window opens. Without a file that makes sense the
 * application ends: it would go to the real hosts.
 */
export async function desviar(arquivo: string, app: App): Promise<void> {
  try {
    const lido = lerDesvios(JSON.parse(await readFile(arquivo, 'utf8')))
    if (!lido) throw new Error(`devia ser como ${EXEMPLO}`)
    const { hosts, certificado, dns } = lido
    const portas = new Map(Object.entries(hosts).map(([host, porta]) => [host.toLowerCase(), porta]))
    const portaDe: PortaDe = host => portas.get(String(host).toLowerCase())
    desviarPerguntas(portaDe, dns)
    if (certificado) {
      const ca = await readFile(resolve(dirname(arquivo), certificado), 'utf8')
      if (!ca.includes('BEGIN CERTIFICATE')) throw new Error(`${certificado} não é um certificado em PEM`)
      confiar(portaDe, ca)
    }
    desviarConexoes(portaDe)
    syncBuiltinESMExports()
    await desviarPaginas([...portas.keys()], app)
  } catch (erro) {
    console.error(`mivo: MIVO_HOSTS=${arquivo} não serve: ${(erro as Error).message}`)
    process.exit(1)
  }
}

/** Every client, of Node or of a package, ends up calling this one method. */
function desviarConexoes(portaDe: PortaDe): void {
  const conectar = Socket.prototype.connect as (...args: unknown[]) => Socket
  Socket.prototype.connect = function (this: Socket, ...args: unknown[]) {
    // `connect` takes a record, or a port and a host; Node itself hands it a list of these.
    const [destino, host, ...resto] = args.flat()
    const opcoes = typeof destino === 'object' ? destino : { host }
    const port = portaDe(Object(opcoes).host)
    if (port === undefined) return conectar.apply(this, args)
    const pronto = [host, ...resto].find(arg => typeof arg === 'function')
    return conectar.call(this, { ...opcoes, host: '127.0.0.1', port }, pronto)
  }
}

function confiar(portaDe: PortaDe, ca: string): void {
  const { createSecureContext } = tls
  tls.createSecureContext = opcoes => {
    const { servername, host } = Object(opcoes)
    return createSecureContext(portaDe(servername || host) ? { ...opcoes, ca } : opcoes)
  }
}

function desviarPerguntas(portaDe: PortaDe, servidores?: readonly string[]): void {
  /**
   * A DNS server among the hosts has a stand-in of its own: servers may disagree, as they do while a change
   * spreads.
   */
  const noLugarDe = (servidor: string) => {
    const porta = portaDe(servidor)
    return porta ? `127.0.0.1:${porta}` : (servidores ?? servidor)
  }
  if (servidores) dns.setServers(servidores)
  for (const modulo of [dns, dns.promises])
    Object.assign(modulo, {
      Resolver: class extends (modulo.Resolver as typeof dns.Resolver) {
        constructor(opcoes?: dns.ResolverOptions) {
          super(opcoes)
          const perguntarA = this.setServers.bind(this)
          if (servidores) perguntarA(servidores)
          this.setServers = pedidos => perguntarA(pedidos.flatMap(noLugarDe))
        }
      },
    })
}
