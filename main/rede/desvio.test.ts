import { createSocket } from 'node:dgram'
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

const perguntas = createSocket('udp4')
let hosts: Hosts

beforeAll(async () => {
  perguntas.on('message', (pergunta, { port, address }) => {
    const fim = pergunta.indexOf(0, 12) + 5
    const cabeca = Buffer.concat([pergunta.subarray(0, 2), Buffer.from('81800001000100000000', 'hex')])
    const resposta = Buffer.from('c00c00010001000000000004cb007107', 'hex')
    perguntas.send(Buffer.concat([cabeca, pergunta.subarray(12, fim), resposta]), port, address)
  })
  await once(perguntas.bind(0, '127.0.0.1'), 'listening')
  hosts = await servirHosts(
    { 'padaria.example': (_pedido, resposta) => void resposta.end('pão') },
    { dns: [`127.0.0.1:${perguntas.address().port}`] },
  )
  await desviar(hosts.arquivo)
})
afterAll(async () => {
  perguntas.close()
  await hosts.fechar()
})

test('clients that know nothing of it reach the stand-in, whichever way they connect', async () => {
  const [resposta] = await once(get('https://padaria.example/'), 'response')
  expect(await text(resposta)).toBe('pão')

  // As in protocols that begin in the open and turn to TLS later.
  const socket = connect(21, 'padaria.example')
  await once(socket, 'connect')
  const seguro = tls.connect({ socket, host: 'padaria.example' })
  seguro.write('GET / HTTP/1.1\r\nhost: padaria.example\r\nconnection: close\r\n\r\n')
  expect(await text(seguro)).toContain('pão')
})

test('the stand-in answers for the system’s DNS server and for any other', async () => {
  const publico = new Resolver({ timeout: 1_000, tries: 1 })
  publico.setServers([DNS_PUBLICOS.google])
  const respostas = await Promise.all([
    publico.resolve4('padaria.example'),
    new Resolver().resolve4('padaria.example'),
    dns.promises.resolve4('padaria.example'),
    promisify(dns.resolve4)('padaria.example'),
  ])
  expect(respostas.flat()).toEqual(Array(4).fill('203.0.113.7'))
})
