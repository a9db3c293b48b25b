/*
 * Starts a real server over a temporary folder and checks by HTTP what each address answers:
 * status, type, bytes, redirects, parts and refusals. `beforeAll` writes the files and starts the
 * server that nearly all tests share, and `pedir` asks it. Tests that need another entry page or
 * want to stop a server start one of their own, on ports further up.
 */
import { mkdir, mkdtemp, realpath, rm, symlink, writeFile } from 'node:fs/promises'
import { get } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { type Servidor, servirPasta } from './estatico'
import { findFreePort } from './portas'

const VIDEO = Buffer.alloc(300_000, 'mivo é ')
/**
 * `longa.txt` has 800,001 bytes, more than the 524,288 that `enviarArquivo` reads at once. After
 * the dot, 524,287 bytes of that first read remain, an odd number, so the last two-byte letter is
 * cut in half. `VIDEO` fits into one read.
 */
const ARQUIVOS: Record<string, string | Buffer> = {
  'a.html': 'página a',
  'b.htm': 'página b',
  'loja/index.html': 'a loja',
  'loja/é nova.css': 'p {}',
  'vazia/nada.txt': '',
  'FOTO.PNG': 'foto',
  'sw.js': 'self.onfetch = () => {}',
  'leia.md': 'segredo',
  'filme.mp4': VIDEO,
  'modelos/vaso/scene.gltf': '{}',
  'modelos/vaso/scene.bin': Buffer.from([0, 255]),
  'sino.MP3': 'ID3',
  'src/main.ts': 'segredo',
  '.mcp.json': 'segredo',
  '.git/x.txt': 'segredo',
  // As older programs for Windows write, where each letter is one byte.
  'velha.html': Buffer.from('<p>gestão', 'latin1'),
  'velha.js': Buffer.from('// \xe3', 'latin1'),
  'notepad.css': '\ufeffp {}',
  // What is read first ends within a letter.
  'longa.txt': `.${'é'.repeat(400_000)}`,
}

/**
 * Name asked for, then the link's target, which is relative to the link's own folder; so the last
 * one lacks `loja/`. Where the system takes both names for one, the link can't be made, and that
 * error is ignored.
 */
const SEM_DIFERENCA = [
  ['foto.png', 'FOTO.PNG'],
  ['Loja', 'loja'],
  ['loja/e\u0301 nova.css', '\u00e9 nova.css'],
] as const

let pasta: string
let servidor: Servidor
beforeAll(async () => {
  // The temporary folder may itself lie behind a link, as on macOS, and the server is given its
  // root as a real path.
  pasta = await realpath(await mkdtemp(join(tmpdir(), 'estatico-')))
  for (const [rel, conteudo] of Object.entries(ARQUIVOS)) {
    await mkdir(join(pasta, 'site', rel, '..'), { recursive: true })
    await writeFile(join(pasta, 'site', rel), conteudo)
  }
  await writeFile(join(pasta, 'fora.txt'), 'segredo')
  // Other systems find these files without a link.
  for (const [nome, achado] of SEM_DIFERENCA) await symlink(achado, join(pasta, 'site', nome)).catch(() => {})
  servidor = await servirPasta(join(pasta, 'site'), await findFreePort(21_000))
})
afterAll(async () => {
  await servidor.stop()
  await rm(pasta, { recursive: true, force: true })
})

/**
 * `servidor.url` ends in a slash, so `caminho` begins without one.
 */
const pedir = (caminho: string, init?: RequestInit) => fetch(servidor.url + caminho, init)

test.each([
  ['', 200, 'text/html; charset=utf-8', 'página a'],
  ['loja/?x=1', 200, 'text/html; charset=utf-8', 'a loja'],
  ['loja/%C3%A9%20nova.css?v=2', 200, 'text/css; charset=utf-8', 'p {}'],
  ['FOTO.PNG', 200, 'image/png', 'foto'],
  ['foto.png', 404, 'text/plain; charset=utf-8', 'não encontrado'],
  ['Loja/', 404, 'text/plain; charset=utf-8', 'não encontrado'],
  ['vazia/nada.txt', 200, 'text/plain; charset=utf-8', ''],
  ['velha.html', 200, 'text/html', '<p>gest\ufffdo'],
  ['velha.js', 200, 'text/javascript', '// \ufffd'],
  ['notepad.css', 200, 'text/css; charset=utf-8', 'p {}'],
  ['longa.txt', 200, 'text/plain; charset=utf-8', `.${'é'.repeat(400_000)}`],
  ['vazia/', 404, 'text/plain; charset=utf-8', 'não encontrado'],
  ['faltou.png', 404, 'text/plain; charset=utf-8', 'não encontrado'],
  ['%E0%A4%A', 404, 'text/plain; charset=utf-8', 'não encontrado'],
  ['modelos/vaso/scene.gltf', 200, 'model/gltf+json', '{}'],
  ['modelos/vaso/scene.bin', 200, 'application/octet-stream', '\0\ufffd'],
  ['sino.MP3', 200, 'audio/mpeg', 'ID3'],
  ['src/main.ts', 415, 'text/plain; charset=utf-8', 'tipo de arquivo não servido'],
  ['leia.md', 415, 'text/plain; charset=utf-8', 'tipo de arquivo não servido'],
  ['..%2Ffora.txt', 403, 'text/plain; charset=utf-8', 'fora da pasta do site'],
  ['.git/x.txt', 403, 'text/plain; charset=utf-8', 'fora da pasta do site'],
  ['.mcp.json', 403, 'text/plain; charset=utf-8', 'fora da pasta do site'],
])('/%s answers %i', async (caminho, status, tipo, texto) => {
  const resposta = await pedir(caminho)
  expect([resposta.status, resposta.headers.get('content-type')]).toEqual([status, tipo])
  // Set before anything is decided, so refusals carry it too.
  expect(resposta.headers.get('cache-control')).toBe('no-store')
  expect(await resposta.text()).toBe(texto)
})

// Not on Windows, which takes the two ways of writing it for two names, as servers do.
test.skipIf(process.platform === 'win32')('a letter and its accent may come apart', async () => {
  // The address spells the letter as e and a separate accent, the file has it as one. `soParecido`
  // compares both in NFC, so this isn't taken for a merely similar name.
  expect(await (await pedir('loja/e%CC%81%20nova.css')).text()).toBe('p {}')
})

test('a link leads nobody out of the site', async () => {
  // Points at the folder above the site, so `fora.txt` does exist behind it. The link stays in the
  // shared site for the tests that follow.
  await symlink(pasta, join(pasta, 'site', 'atalho'), 'junction')
  const resposta = await pedir('atalho/fora.txt')
  expect([resposta.status, await resposta.text()]).toEqual([403, 'fora da pasta do site'])
})

test('a page in a folder is shown under its whole path, where the addresses in it hold', async () => {
  // `fetch` follows the redirect, and `url` is where it ended. Without the last slash, a relative
  // address in the page would be looked up in the root instead of `loja`.
  expect((await pedir('loja?x=1')).url).toBe(`${servidor.url}loja/?x=1`)
  const comEntrada = await servirPasta(join(pasta, 'site'), await findFreePort(21_100), 'loja/index.html')
  expect((await fetch(comEntrada.url)).url).toBe(`${comEntrada.url}loja/index.html`)
  await comEntrada.stop()
})

test('only the site’s own pages read its files, whatever name leads here', async () => {
  const { host } = new URL(servidor.url)
  // Uses `get` from `node:http` to send the headers as given, Host among them. `resume` throws the
  // body away, as only the status matters.
  const status = (headers: Record<string, string>) =>
    new Promise(dito =>
      get(`${servidor.url}a.html`, { headers }, resposta => dito(resposta.resume().statusCode)),
    )
  const outra = 'http://127.0.0.1:1'
  // Following a link from another site is allowed, but loading a file into another page isn't,
  // even from another port of this machine. In the last row the browser would call the request
  // same-origin, because a foreign name led here, and only Host gives that away.
  for (const [headers, esperado] of [
    [{ origin: `http://${host}`, 'sec-fetch-site': 'same-origin' }, 200],
    [{ 'sec-fetch-site': 'none', 'sec-fetch-mode': 'navigate' }, 200],
    [{ 'sec-fetch-site': 'cross-site', 'sec-fetch-mode': 'navigate' }, 200],
    [{ 'sec-fetch-site': 'same-site', 'sec-fetch-mode': 'no-cors' }, 403],
    [{ origin: outra }, 403],
    [{ host: `site.exemplo.com:${servidor.port}`, 'sec-fetch-site': 'same-origin' }, 403],
  ] as const)
    expect([headers, await status(headers)]).toEqual([headers, esperado])
})

describe('parts and conditions', () => {
  // Both ends of a range are included. `bytes=-5` means the last five: 300,000 - 5 = 299,995. An
  // end past the file is cut to 299,999, but a start at 300,000 has nothing left and gets 416.
  // Several ranges at once aren't supported, so the whole file comes with 200.
  test.each([
    ['bytes=0-9', 206, 'bytes 0-9/300000', VIDEO.subarray(0, 10)],
    ['bytes=100000-', 206, 'bytes 100000-299999/300000', VIDEO.subarray(100_000)],
    ['bytes=-5', 206, 'bytes 299995-299999/300000', VIDEO.subarray(-5)],
    ['bytes=299990-999999', 206, 'bytes 299990-299999/300000', VIDEO.subarray(-10)],
    ['bytes=300000-', 416, 'bytes */300000', Buffer.alloc(0)],
    ['bytes=0-1,5-6', 200, null, VIDEO],
  ])('%s', async (range, status, parte, bytes) => {
    const resposta = await pedir('filme.mp4', { headers: { range } })
    expect([resposta.status, resposta.headers.get('content-range')]).toEqual([status, parte])
    expect(bytes.equals(Buffer.from(await resposta.arrayBuffer()))).toBe(true)
  })

  test('only what changed is sent again, and parts never mix two versions', async () => {
    const cabeca = await pedir('filme.mp4', { method: 'HEAD' })
    expect([cabeca.status, cabeca.headers.get('content-length')]).toEqual([200, '300000'])
    const etag = cabeca.headers.get('etag') ?? ''
    const data = cabeca.headers.get('last-modified') ?? ''
    const status = async (headers: HeadersInit) => {
      const resposta = await pedir('filme.mp4', { headers })
      await resposta.arrayBuffer()
      return resposta.status
    }
    // The tag is found in a list and behind the weak mark `W/`.
    expect(await status({ 'if-none-match': `"outra", W/${etag}` })).toBe(304)
    // A tag that doesn't match decides alone, although the date would have given 304.
    expect(await status({ 'if-none-match': '"outra"', 'if-modified-since': data })).toBe(200)
    expect(await status({ 'if-modified-since': data })).toBe(304)
    expect(await status({ range: 'bytes=0-1', 'if-range': etag })).toBe(206)
    // The browser holds a part of another version, so it gets the whole file rather than a piece
    // that doesn't fit.
    expect(await status({ range: 'bytes=0-1', 'if-range': '"outra"' })).toBe(200)
  })
})

test('no service worker of a site stays in the browser', async () => {
  // Browsers send this header when they fetch a service worker's script. The server then answers
  // with its own script; the plain request below still gets the file.
  const trabalhador = await pedir('sw.js', { headers: { 'service-worker': 'script' } })
  expect(await trabalhador.text()).toContain('unregister()')
  expect(await (await pedir('sw.js')).text()).toBe(ARQUIVOS['sw.js'])
})

test('a port that is taken fails the start, and a stopped server leaves its own', async () => {
  await expect(servirPasta(pasta, servidor.port)).rejects.toThrow('EADDRINUSE')
  const outro = await servirPasta(pasta, await findFreePort(21_200))
  await fetch(outro.url) // Leaves a connection open.
  await outro.stop()
  // With a range of one port, `findFreePort` returns that very port or fails, which shows whether
  // it was released.
  expect(await findFreePort(outro.port, 1)).toBe(outro.port)
  await expect(findFreePort(servidor.port, 1)).rejects.toThrow('nenhuma porta livre no intervalo')
})
