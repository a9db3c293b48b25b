// The review's own window, in a real Chromium, on sites that behave as sites do.
import { mkdtemp, rm } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { BrowserWindow } from 'electron'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fecharCamada, subirCamada } from '../../../test/apoio/camada'
import { type Servidor, servir } from '../../../test/apoio/servidor'
import { revisar } from './revisar'

const PAGINA = '<!doctype html><title>Padaria</title><h1>Pão quente</h1>'

const SITE: Record<string, (resposta: ServerResponse) => void> = {
  '/': resposta => resposta.setHeader('set-cookie', 'visita=1').end(PAGINA),
  '/pergunta': resposta => resposta.end(`${PAGINA}<script>alert(confirm('fica?'))</script>`),
  '/idioma': resposta => resposta.end('<script>location.replace("/pergunta")</script>'),
  '/despido': resposta =>
    resposta.end(`${PAGINA}<link rel="stylesheet" href="http://127.0.0.1:1/grade.css">`),
  '/sem-letra': resposta =>
    resposta.end(`${PAGINA}<link rel="stylesheet" href="http://127.0.0.1:1/fonts.css">`),
  '/calado': () => {},
  '/fora': resposta => resposta.writeHead(302, { location: 'https://exemplo.com/' }).end(),
  '/vazio': resposta => resposta.writeHead(204).end(),
}

let pasta: string
let servidor: Servidor
let site: string
const cookies: (string | undefined)[] = []

beforeAll(async () => {
  pasta = await mkdtemp(join(tmpdir(), 'mivo-'))
  await subirCamada(pasta)
  servidor = await servir(({ url = '', headers }, resposta) => {
    resposta.setHeader('content-type', 'text/html')
    if (url === '/') cookies.push(headers.cookie)
    if (SITE[url]) SITE[url](resposta)
    else resposta.writeHead(404).end('<h1>não encontrado</h1>')
  })
  site = servidor.url
})
afterAll(async () => {
  await fecharCamada()
  servidor.fechar()
  await rm(pasta, { recursive: true, force: true, maxRetries: 5 })
})

async function olhar(endereco: string, cancelada = new AbortController().signal): Promise<string> {
  const resultado = await revisar(endereco, cancelada)
  return resultado.ok ? resultado.achados.map(({ id }) => id).join(' ') : resultado.motivo
}

test('what a site does by itself is waited for, and what is no site of this machine isn’t judged', {
  timeout: 25_000,
}, async () => {
  const casos = {
    [`${site}/`]: 'sem-viewport sem-main sem-lang',
    [`${site}/pergunta`]: 'sem-viewport sem-main sem-lang',
    [`${site}/idioma`]: 'sem-viewport sem-main sem-lang',
    [`${site}/despido`]: 'um estilo que o site busca na internet não abriu',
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
  const ditos = await Promise.all(Object.keys(casos).map(endereco => olhar(endereco)))
  expect(ditos).toEqual(Object.values(casos))
})

test('a site that is stopped meanwhile isn’t blamed for what it could no longer send', async () => {
  const parando = await servir((pedido, resposta) => {
    if (pedido.url === '/') resposta.end(`${PAGINA}<img src="/forno.jpg" alt="Forno">`)
    else parando.fechar()
  })
  expect(await olhar(parando.url)).toBe('não consegui abrir o site')
})

test('a review leaves no window, and nothing that the next one would find', async () => {
  const cancelamento = new AbortController()
  const cancelada = olhar(site, cancelamento.signal)
  expect(BrowserWindow.getAllWindows()).toHaveLength(1)
  cancelamento.abort()
  expect(BrowserWindow.getAllWindows()).toHaveLength(0)
  await cancelada

  cookies.length = 0
  await olhar(site)
  await olhar(site)
  expect(BrowserWindow.getAllWindows()).toHaveLength(0)
  expect(cookies).toEqual([undefined, undefined])
})
