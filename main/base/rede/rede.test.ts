import type { RequestListener } from 'node:http'
import { gzipSync } from 'node:zlib'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import { type Hosts, servirHosts } from '../../../test/dubles/hosts'
import { ENDERECOS, HOSTS_PERMITIDOS } from './enderecos'
import { baixar, baixarJson, baixarTexto, conferirUrl, type OpcoesDeDownload, RedeRecusada } from './rede'

const pedidos: { rota: string; autorizacao?: string }[] = []

const ROTAS: Record<string, RequestListener> = {
  '/texto': (_, res) =>
    res.setHeader('content-type', 'text/plain').end(Buffer.from('\ufeffpão \xff', 'latin1')),
  '/bom': (_, res) => res.end('\ufeffpão'),
  '/json': (_, res) => res.end('{"a":1}'),
  '/falta': (_, res) => res.writeHead(404).end('nada'),
  '/sem-destino': (_, res) => res.writeHead(302).end(),
  '/para-fora': (_, res) => res.writeHead(302, { location: 'https://exemplo.invalid/x' }).end(),
  '/para-http': (_, res) => res.writeHead(302, { location: 'http://api.github.com/x' }).end(),
  '/dez': (_, res) => res.setHeader('content-length', 10).end('0123456789'),
  '/dez-aos-poucos': (_, res) => {
    res.write('01234')
    setTimeout(() => res.end('56789'), 20)
  },
  '/bomba': (_, res) => res.setHeader('content-encoding', 'gzip').end(gzipSync(Buffer.alloc(1e6))),
  '/mudo': () => {},
  '/engasgo': (_, res) => void res.write('come'),
  '/queda': (_, res) => res.write('come', () => res.destroy()),
}

const atender: RequestListener = (req, res) => {
  const rota = req.url ?? ''
  pedidos.push({ rota, autorizacao: req.headers.authorization })
  const [, faltam] = /^\/salto\/(\d)$/.exec(rota) ?? []
  if (faltam === undefined) ROTAS[rota]?.(req, res)
  else res.writeHead(302, { location: faltam === '1' ? '../json' : `${Number(faltam) - 1}` }).end()
}

let hosts: Hosts

beforeAll(async () => {
  hosts = await servirHosts({ 'api.github.com': atender, 'github.com': null })
  await desviar(hosts.arquivo)
})
afterAll(() => hosts.fechar())
beforeEach(() => {
  pedidos.length = 0
})

const url = (rota: string) => ENDERECOS.githubApi + rota

test('the gate opens for HTTPS to the listed hosts only', () => {
  expect(new Set(HOSTS_PERMITIDOS).size).toBe(22)
  expect(conferirUrl('https://API.github.com:8443/x').host).toBe('api.github.com:8443')
  const recusas = {
    'não é endereço': 'endereço inválido',
    'http://api.github.com/': 'protocolo não permitido: http:',
    'https://x.api.github.com/': 'host não permitido: x.api.github.com',
    'https://api.github.com@exemplo.com/': 'host não permitido: exemplo.com',
    'https://sketchfab.com/': 'host não permitido: sketchfab.com',
  }
  for (const [endereco, motivo] of Object.entries(recusas))
    expect(() => conferirUrl(endereco)).toThrow(new RedeRecusada(motivo))

  const dominio = ['.amazonaws.com']
  expect(conferirUrl('https://a.s3.amazonaws.com/x', dominio).pathname).toBe('/x')
  expect(() => conferirUrl('https://outraamazonaws.com/x', dominio)).toThrow(RedeRecusada)
})

test('answers body, type and status; text loses its mark and keeps what can be read', async () => {
  const { bytes, ...resto } = await baixar(url('/texto'))
  expect(resto).toMatchObject({ tipo: 'text/plain', status: 200 })
  expect(bytes).toBeInstanceOf(Uint8Array)
  expect(await baixarTexto(url('/texto'))).toContain('\ufffd')
  expect(await baixarTexto(url('/bom'))).toBe('pão')
  expect(await baixarJson(url('/json'))).toEqual({ a: 1 })
})

test('three redirects are followed, and credentials reach the first address only', async () => {
  const cabecalhos = { Authorization: 'Token x' }
  expect(await baixarJson(url('/salto/3'), { cabecalhos })).toEqual({ a: 1 })
  expect(pedidos).toEqual([
    { rota: '/salto/3', autorizacao: 'Token x' },
    ...['/salto/2', '/salto/1', '/json'].map(rota => ({ rota, autorizacao: undefined })),
  ])
})

test.each<[string, string, OpcoesDeDownload?]>([
  ['/salto/4', 'redirecionamentos demais'],
  ['/salto/1', 'redirecionamentos demais', { maxRedirecionamentos: 0 }],
  ['/sem-destino', 'redirecionamento sem destino'],
  ['/para-fora', 'host não permitido: exemplo.invalid'],
  ['/para-http', 'protocolo não permitido: http:'],
  ['/json', 'host não permitido: api.github.com', { hosts: ['github.com'] }],
  ['/falta', 'resposta 404'],
  ['/dez', 'resposta grande demais', { tetoBytes: 9 }],
  ['/dez-aos-poucos', 'resposta grande demais', { tetoBytes: 9 }],
  ['/bomba', 'resposta grande demais', { tetoBytes: 1e5 }],
  ['/mudo', 'tempo esgotado', { timeoutMs: 100 }],
  ['/engasgo', 'tempo esgotado', { timeoutMs: 100 }],
  ['/queda', 'falha de rede'],
  ['/bom', 'resposta não é JSON'],
])('%s is refused: %s', async (rota, motivo, opcoes) => {
  await expect(baixarJson(url(rota), opcoes)).rejects.toThrow(new RedeRecusada(motivo))
})

test('a body of exactly the cap is accepted', async () => {
  for (const rota of ['/dez', '/dez-aos-poucos'])
    expect(await baixarTexto(url(rota), { tetoBytes: 10 })).toBe('0123456789')
})

test('a certificate for another host is refused', async () => {
  await expect(baixar(`${ENDERECOS.github}/json`)).rejects.toMatchObject({
    message: 'falha de rede',
    cause: { cause: { code: 'ERR_TLS_CERT_ALTNAME_INVALID' } },
  })
})
