// For tests: a real HTTPS server on the loopback interface that takes the place of outside services. Its certificate is
// made for the occasion and trusted by this process alone, which trusts nothing else meanwhile; what is tested checks
// certificates as always.
import { execFile } from 'node:child_process'
import type { RequestListener } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { promisify } from 'node:util'

const PEDIDO_DE_CERTIFICADO = [
  ...['req', '-x509', '-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes', '-days', '2'],
  ...['-subj', '/CN=localhost', '-addext', 'subjectAltName=DNS:localhost', '-keyout', '-'],
]

/** Where Node's fetch keeps what opens its connections. */
const ABRIDOR = Symbol.for('undici.globalDispatcher.1')
type Abridor = { constructor: new (opcoes: { connect: { ca: string } }) => Abridor; close(): Promise<void> }
const global = globalThis as unknown as Record<symbol, Abridor>

export interface ServidorDeTeste {
  /** Base address, without a slash at the end. */
  url: string
  fechar(): Promise<void>
}

export async function servirHttps(atender: RequestListener): Promise<ServidorDeTeste> {
  const { stdout: pem } = await promisify(execFile)('openssl', PEDIDO_DE_CERTIFICADO)
  const servidor = createServer({ key: pem, cert: pem }, atender)
  await new Promise<void>(pronto => servidor.listen(0, '127.0.0.1', pronto))

  await fetch('data:,') // Node sets up fetch at its first use.
  const antes = global[ABRIDOR]!
  const confiante = new antes.constructor({ connect: { ca: pem } })
  global[ABRIDOR] = confiante

  return {
    url: `https://localhost:${(servidor.address() as AddressInfo).port}`,
    async fechar() {
      global[ABRIDOR] = antes
      servidor.closeAllConnections()
      servidor.close()
      await confiante.close()
    },
  }
}
