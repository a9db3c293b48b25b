/*
 * Drives `Atualizacao` with the real electron-updater client against a local HTTP server that
 * plays the release feed, with feeds signed by the project's own script. Before each test a key,
 * an installed file and an empty feed are made. `publicar` then fills the feed, `ligada` joins a
 * client to the object under test, `sair` plays the end of the application, and `naMaquina` tells
 * whether the installed file was replaced. The server has to be listening before `cliente` runs,
 * as its port goes into the client's configuration. The tests of a packaged run need Linux, since
 * the client is the one for AppImage.
 */
import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import type { EventEmitter } from 'node:events'
import { readFile, writeFile } from 'node:fs/promises'
import { createServer, request, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { configureRequestOptions, configureRequestUrl, HttpExecutor } from 'builder-util-runtime'
import { app, type BrowserWindow } from 'electron'
import { AppImageUpdater } from 'electron-updater'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { EstadoDaAtualizacao } from '../../shared/registros/aplicacao'
import { pastaDoTeste } from '../../test/pasta'
import { Atualizacao } from './atualizacao'

// Vitest lifts this call above the imports, so the factory has to import the emitter itself. The
// application is reduced to something that can emit and hear "quit".
vi.mock('electron', async () => {
  const { EventEmitter } = await import('node:events')
  return { app: Object.assign(new EventEmitter(), { isPackaged: false }) }
})

const executar = promisify(execFile)
const assinador = join(import.meta.dirname, '..', '..', 'scripts', 'sign-release.mjs')

const EM_DIA = { fase: 'em-dia', versao: null, pct: 0 }
const ATUAL = '#!/bin/sh\n# 1.0.0\n'
const NOVA = '#!/bin/sh\n# 2.0.0\n'

let pasta: string
let chave: string
let instalada: string
let servidor: Server
/** What the release server hands out, by file name. */
let publicados: Record<string, string>
/**
 * Keeps the errors out of the output and lets the tests count and read them.
 */
let avisos: ReturnType<typeof vi.spyOn>
/**
 * Every state sent to the window, in order and with repeats.
 */
let vistos: EstadoDaAtualizacao[]

const janela = () =>
  ({
    isDestroyed: () => false,
    webContents: { send: (_: string, estado: EstadoDaAtualizacao) => vistos.push(estado) },
  }) as unknown as BrowserWindow

beforeEach(async () => {
  pasta = await pastaDoTeste()
  instalada = join(pasta, 'Mivo.AppImage')
  await writeFile(instalada, ATUAL, { mode: 0o755 })
  // The client takes from this variable the path of the file that it is to replace.
  vi.stubEnv('APPIMAGE', instalada)
  // `publicar` signs with the file written here, and what the script prints is the key that
  // `Atualizacao` gets to check with.
  chave = (await executar(process.execPath, [assinador, '--new-key', join(pasta, 'chave.pem')])).stdout.trim()
  publicados = {}
  servidor = createServer((req, res) => {
    // The name of the feed varies with the platform, and the client may add a query:
    // "/latest-linux.yml?noCache=1" becomes "latest.yml". Other names are looked up as they are.
    const arquivo =
      publicados[new URL(req.url!, 'http://x').pathname.slice(1).replace(/^latest.*/, 'latest.yml')]
    if (arquivo === undefined) res.writeHead(404)
    res.end(arquivo)
  })
  // With port 0 the system picks a free one, which `cliente` reads back from the server.
  await new Promise<void>(pronto => servidor.listen(0, '127.0.0.1', pronto))
  avisos = vi.spyOn(console, 'error').mockReturnValue()
  vistos = []
})
afterEach(() => {
  avisos.mockRestore()
  vi.unstubAllEnvs()
  ;(app as unknown as EventEmitter).removeAllListeners()
  // Connections that the client keeps alive would otherwise hold the server open after `close`.
  servidor.closeAllConnections()
  servidor.close()
})

/** The client's requests by way of Node: the desktop shell's network isn't here. */
class PorNode extends HttpExecutor<ReturnType<typeof request>> {
  createRequest = request as never

  /**
   * Turns the callback of `doDownload` into a promise: an error rejects it, null resolves it. The
   * final 0 is the number of redirects followed so far.
   */
  download(url: URL, destination: string, options: never) {
    const pedido = {}
    configureRequestUrl(url, pedido)
    configureRequestOptions(pedido)
    return new Promise<void>((certo, errado) => {
      const callback = (erro: Error | null) => (erro ? errado(erro) : certo())
      this.doDownload(
        pedido,
        { destination, options, callback, onCancel: () => {}, responseHandler: null },
        0,
      )
    })
  }
}

/** The real client, as it runs in an installed application of version 1.0.0. */
async function cliente() {
  // Stands for the file that a packaged application carries with it. The cache named in it lies
  // below `baseCachePath`, so downloads stay in the test's folder.
  const appUpdateConfigPath = join(pasta, 'app-update.yml')
  const url = `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`
  await writeFile(appUpdateConfigPath, `provider: generic\nurl: ${url}\nupdaterCacheDirName: cache\n`)
  const updater = new AppImageUpdater(null, {
    version: '1.0.0',
    name: 'mivo',
    isPackaged: true,
    appUpdateConfigPath,
    userDataPath: pasta,
    baseCachePath: pasta,
    whenReady: async () => {},
    // Neither relaunching nor quitting may touch the process that runs the tests.
    relaunch: () => {},
    quit: () => {},
    // Electron passes the event first and the exit code second; the client wants only the code.
    onQuit: (handler: (codigo: number) => void) => void app.once('quit', (_, codigo) => handler(codigo)),
  })
  // The packages here are a few bytes of text without a block map, so they are fetched whole.
  updater.disableDifferentialDownload = true
  return Object.assign(updater, { httpExecutor: new PorNode() })
}

/**
 * Replaces the whole feed with one release. The script signs the feed where it lies, so the file
 * is read back only afterwards. The size is a count of characters, which equals the bytes only
 * while packages are plain ASCII.
 */
async function publicar(versao: string, pacote: string, assinar = true): Promise<void> {
  const sha512 = createHash('sha512').update(pacote).digest('base64')
  const info = join(pasta, 'latest.yml')
  await writeFile(
    info,
    `version: ${versao}
files:
  - url: Mivo.AppImage
    sha512: ${sha512}
    size: ${pacote.length}
path: Mivo.AppImage
sha512: ${sha512}
releaseDate: '2025-01-01T00:00:00.000Z'
`,
  )
  if (assinar) await executar(process.execPath, [assinador, join(pasta, 'chave.pem'), info])
  publicados = { 'latest.yml': await readFile(info, 'utf8'), 'Mivo.AppImage': pacote }
}

/**
 * The code has to be 0: after any other, the client doesn't install at quit.
 */
const sair = () => (app as unknown as EventEmitter).emit('quit', {}, 0)
const naMaquina = () => readFile(instalada, 'utf8')

describe.skipIf(process.platform !== 'linux')('a packaged run', () => {
  async function ligada() {
    const updater = await cliente()
    const atualizacao = new Atualizacao({ janela, empacotado: true, updater, chave })
    atualizacao.iniciar()
    // Ends the checks on a timer, so that a test searches only when it says so.
    atualizacao.parar()
    return { atualizacao, updater }
  }

  test('finds, downloads on request and installs at quit what was signed', async () => {
    await publicar('2.0.0', NOVA)
    const { atualizacao } = await ligada()
    // Nothing has been found yet, so there is nothing to download and the state stays as it was.
    expect(await atualizacao.baixar()).toEqual(EM_DIA)
    expect(await atualizacao.procurar()).toEqual({ fase: 'disponivel', versao: '2.0.0', pct: 0 })
    expect(atualizacao.instalar()).toBe(false)
    expect(await atualizacao.baixar()).toEqual({ fase: 'pronta', versao: '2.0.0', pct: 100 })
    // A new search must not lose the package that is ready.
    expect(await atualizacao.procurar()).toMatchObject({ fase: 'pronta' })
    // Progress can report "baixando" many times over. Dropping each phase that equals the one
    // before leaves the order of the changes, whatever their number.
    expect(vistos.map(({ fase }) => fase).filter((fase, i, todas) => fase !== todas[i - 1])).toEqual([
      'procurando',
      'disponivel',
      'baixando',
      'pronta',
    ])
    expect(await naMaquina()).toBe(ATUAL)
    // `emit` runs its listeners before it returns, and the client swaps the file synchronously, so
    // the result can be read at once.
    sair()
    expect(await naMaquina()).toBe(NOVA)
  })

  test.each([
    ['without a signature', () => publicar('2.0.0', NOVA, false)],
    [
      'whose package was replaced, its hash in the feed too',
      async () => {
        await publicar('2.0.0', NOVA)
        const assinatura = /assinatura: .*/.exec(publicados['latest.yml']!)![0]
        // The hash in the feed now fits the other package, while the signature put back below was
        // made for the first one.
        await publicar('2.0.0', '#!/bin/sh\n# outra\n', false)
        publicados['latest.yml'] = publicados['latest.yml']!.replace(/^ +size/m, `    ${assinatura}\n$&`)
      },
    ],
    [
      'that is an old package under a new number',
      async () => {
        await publicar('0.9.0', NOVA)
        // Only the first match is replaced, which is the version line. Package, hash and signature
        // stay as published, so the signature has to cover the number too.
        publicados['latest.yml'] = publicados['latest.yml']!.replace('0.9.0', '2.0.0')
      },
    ],
  ])('never installs a release %s', async (_, publicarMal) => {
    await publicarMal()
    const { atualizacao } = await ligada()
    await atualizacao.procurar()
    expect(await atualizacao.baixar()).toEqual(EM_DIA)
    // Makes sure that the release was refused for its signature and not for some other failure.
    expect(avisos.mock.calls.join()).toContain('assinatura')
    expect(atualizacao.instalar()).toBe(false)
    sair()
    expect(await naMaquina()).toBe(ATUAL)
  })

  test('a failure is told once and forgets the offer; progress stays between 0 and 100', async () => {
    await publicar('2.0.0', NOVA)
    const { atualizacao, updater } = await ligada()
    await atualizacao.procurar()
    // The event is emitted by hand, as real downloads don't give such values: 130 has to become
    // 100, and -5 has to become 0.
    const progresso = (percent: number) => {
      updater.emit('download-progress', { percent } as never)
      return atualizacao.estado
    }
    expect(progresso(130)).toEqual({ fase: 'baixando', versao: '2.0.0', pct: 100 })
    expect(progresso(-5)).toMatchObject({ pct: 0 })
    expect(await atualizacao.procurar()).toMatchObject({ fase: 'baixando' })
    updater.emit('error', new Error('caiu'))
    expect(atualizacao.estado).toEqual(EM_DIA)

    // Now even the feed answers 404. Earlier errors are cleared from the count, so the one call
    // expected below belongs to this search.
    publicados = {}
    avisos.mockClear()
    expect(await atualizacao.procurar()).toEqual(EM_DIA)
    expect(avisos).toHaveBeenCalledOnce()
  })

  test('checks by itself after 20 seconds and then every 6 hours', async () => {
    // Made before the clock is faked, as it writes a file.
    const updater = await cliente()
    const checkForUpdates = vi.spyOn(updater, 'checkForUpdates').mockResolvedValue(null)
    vi.useFakeTimers()
    try {
      const atualizacao = new Atualizacao({ janela, empacotado: true, updater, chave })
      atualizacao.iniciar()
      // A second start must not set a second timer: the count after 20 seconds would be 2.
      atualizacao.iniciar()
      await vi.advanceTimersByTimeAsync(20_000)
      expect(checkForUpdates).toHaveBeenCalledTimes(1)
      expect(atualizacao.estado).toEqual(EM_DIA)
      await vi.advanceTimersByTimeAsync(6 * 3_600_000)
      expect(checkForUpdates).toHaveBeenCalledTimes(2)
      atualizacao.parar()
      // Another six hours after the stop leave the count at 2.
      await vi.advanceTimersByTimeAsync(6 * 3_600_000)
      expect(checkForUpdates).toHaveBeenCalledTimes(2)
    } finally {
      vi.useRealTimers()
    }
  })
})

// The number is how many errors are logged in all: a packaged run reports its missing key once,
// however many methods are called after that.
test.each([
  ['that is not packaged', {}, 0],
  ['packaged without a key', { empacotado: true, chave: '' }, 1],
])('a run %s does nothing', async (_, opcoes, linhas) => {
  // Reading any property of this client fails the test.
  const updater = new Proxy({} as never, {
    get: () => expect.unreachable('the client was used'),
  })
  const atualizacao = new Atualizacao({ janela, updater, ...opcoes })
  atualizacao.iniciar()
  expect(await atualizacao.procurar()).toEqual(EM_DIA)
  expect(await atualizacao.baixar()).toEqual(EM_DIA)
  expect(atualizacao.instalar()).toBe(false)
  expect(avisos).toHaveBeenCalledTimes(linhas)
})
