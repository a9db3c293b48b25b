// Outside hosts, played on this machine under their public names: for the process of a test with `desviar(hosts.arquivo)`,
// and for a whole application with `env: { MIVO_HOSTS: hosts.arquivo }`. Their certificate is made for the occasion.
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import type { RequestListener } from 'node:http'
import { createServer } from 'node:https'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { criarCredencial } from '../../main/ensaio/credencial'
import { subir } from '../apoio/servidor'

export interface Hosts {
  /** What MIVO_HOSTS takes. */
  arquivo: string
  /** The port of the server that plays them all. */
  porta: number
  fechar(): Promise<void>
}

interface Mais {
  /** Hosts that other servers play, by their ports. */
  hosts?: Record<string, number>
  dns?: string[]
}

/** Plays these hosts. One that is null has the same port, and no certificate. */
export async function servirHosts(
  atendem: Record<string, RequestListener | null>,
  { hosts, dns }: Mais = {},
): Promise<Hosts> {
  const nomes = Object.keys(atendem)
  const { key, cert } = criarCredencial(nomes.filter(nome => atendem[nome]))
  const { porta, fechar } = await subir(
    createServer({ key, cert }, (req, res) => atendem[req.headers.host!]?.(req, res)),
  )

  const pasta = await mkdtemp(join(tmpdir(), 'mivo-hosts-'))
  const arquivo = join(pasta, 'hosts.json')
  const daqui = Object.fromEntries(nomes.map(nome => [nome, porta]))
  await writeFile(
    arquivo,
    JSON.stringify({ hosts: { ...daqui, ...hosts }, certificado: 'certificado.pem', dns }),
  )
  await writeFile(join(pasta, 'certificado.pem'), cert)
  return {
    arquivo,
    porta,
    async fechar() {
      fechar()
      await rm(pasta, { recursive: true, force: true })
    },
  }
}

/** Makes one file for MIVO_HOSTS out of those of several stand-ins. */
export async function juntarHosts(pasta: string, arquivos: readonly string[]): Promise<string> {
  const lidos = await Promise.all(arquivos.map(async arquivo => JSON.parse(await readFile(arquivo, 'utf8'))))
  const certificados = arquivos.map((arquivo, i) =>
    readFile(join(dirname(arquivo), lidos[i].certificado), 'utf8'),
  )
  await writeFile(join(pasta, 'todos.pem'), (await Promise.all(certificados)).join('\n'))
  const todos = { hosts: Object.assign({}, ...lidos.map(({ hosts }) => hosts)), certificado: 'todos.pem' }
  await writeFile(join(pasta, 'hosts.json'), JSON.stringify(todos))
  return join(pasta, 'hosts.json')
}
