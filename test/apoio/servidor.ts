import { once } from 'node:events'
import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { findFreePort } from '../../main/site/servidor/portas'

export type Servidor = Awaited<ReturnType<typeof servir>>

/** A server on this machine for as long as a test needs it. */
export const servir = (atender: RequestListener) => subir(createServer(atender))

export async function subir(servidor: Server) {
  await once(servidor.listen(0, '127.0.0.1'), 'listening')
  const { port: porta } = servidor.address() as AddressInfo
  return {
    porta,
    url: `http://127.0.0.1:${porta}`,
    /** Closes the server, and breaks off what it hasn't answered yet. */
    fechar(): void {
      servidor.close()
      servidor.closeAllConnections()
    },
  }
}

/**
 * A free port for a site whose server is started by its port. It is sought from a random one on, as tests
 * that run at the same time would find the same one.
 */
export const umaPorta = () => findFreePort(20_000 + Math.floor(Math.random() * 10_000))
