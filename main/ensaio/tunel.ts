// Windows and views on their way to a replaced host. Chromium can't be told of another authority for certificates, only of
// single keys that it then takes for any host. So its connections come through here: the main process opens each anew,
// with its own strict check, and answers Chromium with such a key. Where the check fails, Chromium gets to see the host's
// own certificate, and refuses it.
import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { type Duplex, pipeline } from 'node:stream'
import tls from 'node:tls'
import type { App } from 'electron'
import { criarCredencial } from './credencial'

/** A key of this run alone, by which Chromium knows whose answers to take. */
const { impressao, ...CREDENCIAL } = criarCredencial(['localhost'])

/** Every window and view that opens from now on finds these hosts here, and takes them for public ones. */
export async function desviarPaginas(hosts: readonly string[], app: App): Promise<void> {
  const tuneis = await Promise.all(hosts.map(async host => ({ host, lugar: await abrirTunel(host) })))
  const listas = {
    'host-resolver-rules': tuneis.map(({ host, lugar }) => `MAP ${host} ${lugar}`),
    'ip-address-space-overrides': tuneis.map(({ lugar }) => `${lugar}=public`),
    'ignore-certificate-errors-spki-list': [impressao],
  }
  for (const [nome, lista] of Object.entries(listas)) app.commandLine.appendSwitch(nome, lista.join())
  // A proxy of this machine's network would look for the real hosts.
  process.env.no_proxy = [process.env.no_proxy ?? process.env.NO_PROXY ?? '', ...hosts].join()
}

async function abrirTunel(host: string): Promise<string> {
  const servidor = createServer(pagina => {
    pagina.once('data', inicio => atravessar(pagina, inicio, host))
    pagina.on('error', () => {}) // Pages break off connections as they like.
  })
  await once(servidor.listen(0, '127.0.0.1').unref(), 'listening')
  return `127.0.0.1:${(servidor.address() as AddressInfo).port}`
}

/** The first byte of every connection over TLS. */
const APERTO_DE_MAO = 22
const ALPNProtocols = ['http/1.1']

function atravessar(pagina: Socket, inicio: Buffer, host: string): void {
  pagina.pause()
  pagina.unshift(inicio)
  const direto = () => juntar(pagina, connect(443, host))
  if (inicio[0] !== APERTO_DE_MAO) {
    direto()
    return
  }
  const servidor = tls.connect({ host, port: 443, servername: host, ALPNProtocols })
  const falhou = (erro: Error) => {
    // The page won't tell why it didn't open.
    console.error(`mivo: ${host} não atende: ${erro.message}`)
    direto()
  }
  servidor.once('error', falhou)
  servidor.once('secureConnect', () => {
    servidor.off('error', falhou)
    juntar(new tls.TLSSocket(pagina, { isServer: true, ...CREDENCIAL, ALPNProtocols }), servidor)
  })
}

/** When one side ends or breaks off, so does the other. */
const juntar = (pagina: Duplex, servidor: Duplex) => void pipeline(pagina, servidor, pagina, () => {})
