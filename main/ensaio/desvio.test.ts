import dns from 'node:dns'
import { Resolver } from 'node:dns/promises'
import { once } from 'node:events'
import { get } from 'node:https'
import { connect } from 'node:net'
import { text } from 'node:stream/consumers'
import tls from 'node:tls'
import { promisify } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { desviar } from '../../test/apoio/desviar'
import { servirNomes } from '../../test/dubles/dns'
import { type Hosts, servirHosts } from '../../test/dubles/hosts'
import { DNS_PUBLICOS } from '../base/rede/enderecos'

let hosts: Hosts
const fechar: (() => void)[] = []

/** Answers the port of a DNS server that gives this address. */
async function servirEndereco(ip: string): Promise<number> {
  const servidor = await servirNomes({ 'padaria.example': { a: [ip] } })
  fechar.push(servidor.fechar)
  return servidor.porta
}

beforeAll(async () => {
  // Both DNS servers must listen first, as their ports go into these options. Their addresses
  // differ in the last number, which tells the tests which one answered.
  hosts = await servirHosts(
    { 'padaria.example': (_pedido, resposta) => void resposta.end('pão') },
    {
      dns: [`127.0.0.1:${await servirEndereco('203.0.113.7')}`],
      hosts: { [DNS_PUBLICOS.cloudflare]: await servirEndereco('203.0.113.8') },
    },
  )
  await desviar(hosts.arquivo)
})
afterAll(async () => {
  for (const parar of fechar) parar()
  await hosts.fechar()
})

test('clients that know nothing of it reach the stand-in, whichever way they connect', async () => {
  const [resposta] = await once(get('https://padaria.example/'), 'response')
  expect(await text(resposta)).toBe('pão')

  // As with protocols that begin in the open and turn to TLS later. People type names in capitals, too.
  const host = 'Padaria.example'
  const socket = connect(21, host)
  await once(socket, 'connect')
  const seguro = tls.connect({ socket, host })
  // Closing the connection ends the stream; `text` waits for that end.
  seguro.write('GET / HTTP/1.1\r\nhost: padaria.example\r\nconnection: close\r\n\r\n')
  expect(await text(seguro)).toContain('pão')
})

test('one stand-in answers for the system’s DNS server and for any other without one of its own', async () => {
  const perguntarA = (servidor: string) => {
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
