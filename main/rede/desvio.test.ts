import { createSocket, type Socket } from 'node:dgram'
import dns from 'node:dns'
import { Resolver } from 'node:dns/promises'
import { once } from 'node:events'
import { get } from 'node:https'
import { connect } from 'node:net'
import { text } from 'node:stream/consumers'
import tls from 'node:tls'
import { promisify } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Hosts, servirHosts } from '../../test/hosts'
import { desviar } from './desvio'
import { DNS_PUBLICOS } from './enderecos'

const servidoresDeNomes: Socket[] = []
let hosts: Hosts

/** Whatever the name, its address ends with this number. Answers the server's port. */
async function servirNomes(fimDoEndereco: number): Promise<number> {
  const servidor = createSocket('udp4')
  servidoresDeNomes.push(servidor)
  servidor.on('message', (pergunta, { port, address }) => {
    // The name starts after the 12-byte header and ends with a zero byte; that byte, the type and
    // the class make five. For padaria.example the zero is at 28, so the question ends before 33.
    const fim = pergunta.indexOf(0, 12) + 5
    // A client matches an answer to its question by these first two bytes, so they go back
    // unchanged.
    const cabeca = Buffer.concat([pergunta.subarray(0, 2), Buffer.from('81800001000100000000', 'hex')])
    const resposta = Buffer.from('c00c00010001000000000004cb0071', 'hex')
    const partes = [cabeca, pergunta.subarray(12, fim), resposta, Buffer.of(fimDoEndereco)]
    servidor.send(Buffer.concat(partes), port, address)
  })
  // Port 0 lets the system pick a free one, which is known once the socket listens.
  await once(servidor.bind(0, '127.0.0.1'), 'listening')
  return servidor.address().port
}

beforeAll(async () => {
  hosts = await servirHosts(
    { 'padaria.example': (_pedido, resposta) => void resposta.end('pão') },
    {
      dns: [`127.0.0.1:${await servirNomes(7)}`],
      hosts: { [DNS_PUBLICOS.cloudflare]: await servirNomes(8) },
    },
  )
  await desviar(hosts.arquivo)
})
afterAll(async () => {
  for (const servidor of servidoresDeNomes) servidor.close()
  await hosts.fechar()
})

test('clients that know nothing of it reach the stand-in, whichever way they connect', async () => {
  const [resposta] = await once(get('https://padaria.example/'), 'response')
  expect(await text(resposta)).toBe('pão')

  // As in protocols that begin in the open and turn to TLS later, with a host that a person has typed.
  const host = 'Padaria.example'
  const socket = connect(21, host)
  await once(socket, 'connect')
  const seguro = tls.connect({ socket, host })
  // `text` waits for the end of the stream, so the server is asked to close after its answer.
  seguro.write('GET / HTTP/1.1\r\nhost: padaria.example\r\nconnection: close\r\n\r\n')
  expect(await text(seguro)).toContain('pão')
})

test('one stand-in answers for the system’s DNS server and for any other without one of its own', async () => {
  const perguntarA = (servidor: string) => {
    // One short try, so a question that nobody answers fails soon.
    const publico = new Resolver({ timeout: 1_000, tries: 1 })
    publico.setServers([servidor])
    return publico.resolve4('padaria.example')
  }
  expect(await perguntarA(DNS_PUBLICOS.cloudflare)).toEqual(['203.0.113.8'])
  const respostas = await Promise.all([
    perguntarA(DNS_PUBLICOS.google),
    new Resolver().resolve4('padaria.example'),
    dns.promises.resolve4('padaria.example'),
    promisify(dns.resolve4)('padaria.example'),
  ])
  expect(respostas.flat()).toEqual(Array(4).fill('203.0.113.7'))
})
