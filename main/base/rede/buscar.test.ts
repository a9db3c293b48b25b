// Mivo's own requests on the network of a company, whose proxy asks for a password.
import { createServer } from 'node:http'
import { connect } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import { subir } from '../../../test/apoio/servidor'
import { servirHosts } from '../../../test/dubles/hosts'
import { buscar } from './buscar'
import { ENDERECOS } from './enderecos'
import { baixarJson } from './rede'

const SENHA = `Basic ${Buffer.from('ana:s3nha@x').toString('base64')}`

test('downloads pass through the proxy, each redirect is vetted, and this machine is asked directly', async () => {
  const hosts = await servirHosts({
    'api.github.com': ({ url }, res) =>
      url === '/json' ? res.end('{"a":1}') : res.writeHead(302, { location: url!.slice(1) }).end(),
  })
  const pedidos: string[] = []
  const servidor = createServer((req, res) => {
    pedidos.push(`${req.method} ${req.url}`)
    res.end('daqui')
  })
  servidor.on('connect', ({ url, headers }, cliente) => {
    pedidos.push(url!)
    if (headers['proxy-authorization'] !== SENHA) return cliente.end('HTTP/1.1 407 Senha\r\n\r\n')
    cliente.write('HTTP/1.1 200 OK\r\n\r\n')
    cliente
      .pipe(connect(hosts.porta, '127.0.0.1'))
      .on('error', () => {})
      .pipe(cliente)
  })
  const proxy = await subir(servidor)
  onTestFinished(() => {
    proxy.fechar()
    return hosts.fechar()
  })
  await desviar(hosts.arquivo)
  vi.stubEnv('no_proxy', 'intranet.firma')
  vi.stubEnv('https_proxy', `http://ana:s3nha%40x@127.0.0.1:${proxy.porta}`)
  vi.stubEnv('http_proxy', `http://127.0.0.1:${proxy.porta}`)

  const porta = 'api.github.com:443'
  expect(await baixarJson(`${ENDERECOS.githubApi}/json`)).toEqual({ a: 1 })
  expect(await baixarJson(`${ENDERECOS.githubApi}//json`)).toEqual({ a: 1 })
  await expect(baixarJson(`${ENDERECOS.githubApi}/https://exemplo.invalid/x`)).rejects.toThrow(
    'host não permitido: exemplo.invalid',
  )
  expect(new Set(pedidos)).toEqual(new Set([porta]))

  pedidos.length = 0
  for (const host of ['127.0.0.1', 'localhost']) await buscar(`http://${host}:${proxy.porta}/`, {})
  expect(pedidos).toEqual(['GET /', 'GET /'])
})
