// Outside hosts, played on this machine under their public names: for the process of a test with `desviar(hosts.arquivo)`,
// and for a whole application with `env: { MIVO_HOSTS: hosts.arquivo }`. Their certificate is made for the occasion.
import { execFile } from 'node:child_process'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import type { RequestListener } from 'node:http'
import { createServer } from 'node:https'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { subir } from './servidor'

const PEDIDO_DE_CERTIFICADO = [
  ...['req', '-x509', '-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes', '-days', '2'],
  ...['-subj', '/CN=ensaio', '-keyout', '-', '-addext'],
]

export interface Hosts {
  /** What MIVO_HOSTS takes. */
  arquivo: string
  /** Where they all lie. */
  porta: number
  fechar(): Promise<void>
}

interface Mais {
  /** Hosts that lie elsewhere, by their ports. */
  hosts?: Record<string, number>
  dns?: string[]
}

/** The certificate names only the hosts that somebody answers for. */
export async function servirHosts(
  atendem: Record<string, RequestListener | null>,
  { hosts, dns }: Mais = {},
): Promise<Hosts> {
  const nomes = Object.keys(atendem)
  const alternativos = nomes.filter(nome => atendem[nome]).map(nome => `DNS:${nome}`)
  const pedido = [...PEDIDO_DE_CERTIFICADO, `subjectAltName=${alternativos}`]
  const { stdout: pem } = await promisify(execFile)('openssl', pedido)
  const { porta, fechar } = await subir(
    createServer({ key: pem, cert: pem }, (req, res) => atendem[req.headers.host!]?.(req, res)),
  )

  const pasta = await mkdtemp(join(tmpdir(), 'mivo-hosts-'))
  const arquivo = join(pasta, 'hosts.json')
  const daqui = Object.fromEntries(nomes.map(nome => [nome, porta]))
  await writeFile(
    arquivo,
    JSON.stringify({ hosts: { ...daqui, ...hosts }, certificado: 'certificado.pem', dns }),
  )
  await writeFile(join(pasta, 'certificado.pem'), pem)
  return {
    arquivo,
    porta,
    async fechar() {
      fechar()
      await rm(pasta, { recursive: true })
    },
  }
}
