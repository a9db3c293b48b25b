import { expect, test } from 'vitest'
import { isLoopbackUrl, isSafeExternalUrl, isSameOrigin, safeScheme, urlDaPagina } from './enderecos'

test.each([
  // address, opens in the person's browser, is a loopback address
  ['https://exemplo.com/a?b#c', true, false],
  ['http://exemplo.com', false, false],
  ['http://127.0.0.1:5173/', true, true],
  ['http://[::1]:8080/', true, true],
  ['http://localhost.exemplo.com/', false, false],
  ['http://127.0.0.1@exemplo.com/', false, false],
  ['https://127.0.0.1/', true, false],
  ['ws://localhost:5173/', false, true],
  ['https://ana@exemplo.com/', false, false],
  ['https://:senha@exemplo.com/', false, false],
  ['mailto:ana@exemplo.com', false, false],
  ['file:///etc/passwd', false, false],
  ['javascript:alert(1)', false, false],
  ['about:blank', false, false],
  ['não é um endereço', false, false],
])('%s', (url, externo, loopback) => {
  expect(isSafeExternalUrl(url)).toBe(externo)
  expect(isLoopbackUrl(url)).toBe(loopback)
})

test.each([
  ['http://127.0.0.1:5173/pagina', true],
  ['http://127.0.0.1:5174/', false],
  ['http://localhost:5173/', false],
  ['https://127.0.0.1:5173/', false],
  ['', false],
])('same origin: %s', (url, igual) => {
  expect(isSameOrigin(url, 'http://127.0.0.1:5173')).toBe(igual)
})

test.each([
  [undefined, ''],
  ['  ', ''],
  ['//\\', ''],
  ['../a\\b/./c d.html', '/a/b/c%20d.html'],
  ['sobre?x=1#y.html', '/sobre%3Fx%3D1%23y.html'],
])('page %j of a loopback server', (rel, caminho) => {
  expect(urlDaPagina(5173, rel)).toBe(`http://127.0.0.1:5173${caminho}`)
})

test.each([
  ['https://ana:senha@exemplo.com:8443/segredo?chave=1#x', 'https://exemplo.com:8443'],
  ['mailto:ana@exemplo.com', 'mailto://'],
  ['sem esquema', 'url-invalida'],
])('log text of %s', (url, texto) => {
  expect(safeScheme(url)).toBe(texto)
})
