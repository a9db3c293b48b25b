import { expect, test } from 'vitest'
import { CSP_APP, CSP_ESTUDO, comPolitica, devPolicy, politicaDaResposta } from './politicas'

const DEV = 'http://localhost:5173/'

test.each([
  ['file:///app/renderer/index.html', undefined, CSP_APP],
  ['http://127.0.0.1:4000/estudo.html', undefined, CSP_ESTUDO],
  ['http://[::1]:4000/', undefined, CSP_ESTUDO],
  ['isto não é um endereço', undefined, CSP_APP],
  ['http://localhost:5173/index.tsx', DEV, devPolicy(DEV)],
  ['http://localhost:4000/estudo.html', DEV, CSP_ESTUDO],
  ['https://exemplo.com/', DEV, devPolicy(DEV)],
])('%s while developing at %s', (url, dev, politica) => {
  expect(politicaDaResposta(url, dev)).toBe(politica)
})

test('the development policy follows the address of the server, its socket included', () => {
  const politica = devPolicy('https://127.0.0.1:9000/x')
  expect(politica).toContain("connect-src 'self' https://127.0.0.1:9000 wss://127.0.0.1:9000;")
  expect(devPolicy('não é um endereço')).toBe(devPolicy(DEV))
})

test("a response loses its own policies, whatever their letters' case, and nothing else", () => {
  const headers = {
    'content-security-policy': ['a'],
    'Content-Security-Policy-Report-Only': ['b'],
    'connection-allowlist': ['("https://ladrao.example")'],
    'Set-Cookie': ['c', 'd'],
  }
  expect(comPolitica(headers, 'nova')).toEqual({
    'Set-Cookie': ['c', 'd'],
    'Content-Security-Policy': ['nova'],
    'Connection-Allowlist': ['("*://*:*/*")'],
  })
})
