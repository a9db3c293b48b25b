/*
 * Runs Atualizacao with the real update client against releases that a double publishes, to check
 * that only properly signed ones get installed. The tests ask for procurar, baixar and instalar
 * themselves, in that order, because ligada stops the timed checks. The states sent to the window
 * gather in vistos, and what was installed is read back from the program file. Further tests cover
 * failures, the timer and runs in which updating is off.
 */
import type { EventEmitter } from 'node:events'
import { readFile, rm } from 'node:fs/promises'
import { app, type BrowserWindow } from 'electron'
import type { AppImageUpdater } from 'electron-updater'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { EstadoDaAtualizacao } from '../../../shared/registros/aplicacao'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { ATUAL, Lancamentos } from '../../../test/dubles/lancamentos'
import { Atualizacao } from './atualizacao'

vi.mock('electron', async () => {
  // The factory runs before the imports above are ready, so it fetches EventEmitter itself.
  const { EventEmitter } = await import('node:events')
  // The app must be a real emitter: the client installs a finished download when it hears quit,
  // with exit code 0.
  const app = new EventEmitter()
  return {
    app: Object.assign(app, { isPackaged: false, quit: () => app.emit('quit', {}, 0), relaunch: vi.fn() }),
  }
})

const EM_DIA = { fase: 'em-dia', versao: null, pct: 0 }
const NOVA = '#!/bin/sh\n# 2.0.0\n'

let lancamentos: Lancamentos
let avisos: ReturnType<typeof vi.spyOn>
let vistos: EstadoDaAtualizacao[]

const janela = () =>
  ({
    isDestroyed: () => false,
    webContents: { send: (_: string, estado: EstadoDaAtualizacao) => vistos.push(estado) },
  }) as unknown as BrowserWindow

beforeEach(async () => {
  lancamentos = await Lancamentos.subir(await pastaDoTeste())
  // On Linux the client learns from APPIMAGE which file it has to replace.
  vi.stubEnv('APPIMAGE', lancamentos.instalada)
  avisos = vi.spyOn(console, 'error').mockReturnValue()
  vistos = []
})
// A quit listener left by one test would run again at the next test's app.quit().
afterEach(() => {
  avisos.mockRestore()
  vi.unstubAllEnvs()
  ;(app as unknown as EventEmitter).removeAllListeners()
  lancamentos.fechar()
})

/** The real client, as it runs in an installed application of version 1.0.0, and the key of its releases. */
const instalado = (): Promise<{ updater: AppImageUpdater; chave: string }> => import(lancamentos.atualizador)

const naMaquina = () => readFile(lancamentos.instalada, 'utf8')

describe.skipIf(process.platform !== 'linux')('a packaged run', () => {
  async function ligada() {
    const { updater, chave } = await instalado()
    const atualizacao = new Atualizacao({ janela, empacotado: true, updater, chave })
    // Starting and stopping at once leaves the updater ready for use but without checks of its own
    // that could mix with those of the test.
    atualizacao.iniciar()
    atualizacao.parar()
    return { atualizacao, updater }
  }

  test('finds, downloads on request and installs at quit what was signed', async () => {
    await lancamentos.publicar('2.0.0', NOVA)
    const { atualizacao } = await ligada()
    // Before a check has found a release there is nothing to download, and the state stays as it
    // was.
    expect(await atualizacao.baixar()).toEqual(EM_DIA)
    expect(await atualizacao.procurar()).toEqual({ fase: 'disponivel', versao: '2.0.0', pct: 0 })
    expect(atualizacao.instalar()).toBe(false)
    expect(await atualizacao.baixar()).toEqual({ fase: 'pronta', versao: '2.0.0', pct: 100 })
    // Another check must not turn a finished download back into a mere offer.
    expect(await atualizacao.procurar()).toMatchObject({ fase: 'pronta' })
    // Equal phases in a row count once, since baixando may be sent many times as the download
    // advances.
    expect(vistos.map(({ fase }) => fase).filter((fase, i, todas) => fase !== todas[i - 1])).toEqual([
      'procurando',
      'disponivel',
      'baixando',
      'pronta',
    ])
    expect(await naMaquina()).toBe(ATUAL)
    app.quit()
    expect(await naMaquina()).toBe(NOVA)
  })

  test.each([
    ['without a signature', () => lancamentos.publicar('2.0.0', NOVA, false)],
    [
      'whose package was replaced, its hash in the feed too',
      async () => {
        await lancamentos.publicar('2.0.0', NOVA)
        // Moves the valid signature of the first package into the feed of the second. The hash in
        // that feed fits the new package, but the signature covers the hash of the old one.
        const assinatura = /assinatura: .*/.exec(lancamentos.publicados['latest.yml']!)![0]
        await lancamentos.publicar('2.0.0', '#!/bin/sh\n# outra\n', false)
        lancamentos.publicados['latest.yml'] = lancamentos.publicados['latest.yml']!.replace(
          /^ +size/m,
          `    ${assinatura}\n$&`,
        )
      },
    ],
    [
      'that is an old package under a new number',
      async () => {
        await lancamentos.publicar('0.9.0', NOVA)
        // Only the number in the feed changes. The signature was made over 0.9.0, so it no longer
        // fits once foiAssinado puts 2.0.0 before the hash.
        lancamentos.publicados['latest.yml'] = lancamentos.publicados['latest.yml']!.replace('0.9.0', '2.0.0')
      },
    ],
  ])('never installs a release %s', async (_, publicarMal) => {
    await publicarMal()
    const { atualizacao } = await ligada()
    await atualizacao.procurar()
    expect(await atualizacao.baixar()).toEqual(EM_DIA)
    expect(avisos.mock.calls.join()).toContain('assinatura')
    expect(atualizacao.instalar()).toBe(false)
    // Quitting is the moment when an accepted download would replace the program.
    app.quit()
    expect(await naMaquina()).toBe(ATUAL)
  })

  test('whoever wanted to restart gets the old version back when the new one can’t be installed', async () => {
    await lancamentos.publicar('2.0.0', NOVA)
    const { atualizacao } = await ligada()
    await atualizacao.procurar()
    await atualizacao.baixar()
    // Without the installed file the installation fails. instalar still answers true, because the
    // download is ready, and the relaunch comes only later, so the test waits for it.
    await rm(lancamentos.instalada)
    expect(atualizacao.instalar()).toBe(true)
    await vi.waitFor(
      () => expect(app.relaunch).toHaveBeenCalledWith({ execPath: lancamentos.instalada }),
      3_000,
    )
  })

  test('a failure is told once and leaves the offer; progress stays between 0 and 100', async () => {
    await lancamentos.publicar('2.0.0', NOVA)
    const { atualizacao, updater } = await ligada()
    await atualizacao.procurar()
    // Sends the client's event by hand to bring percentages outside the range: 130 must become
    // 100, and -5 must become 0.
    const progresso = (percent: number) => {
      updater.emit('download-progress', { percent } as never)
      return atualizacao.estado
    }
    expect(progresso(130)).toEqual({ fase: 'baixando', versao: '2.0.0', pct: 100 })
    expect(progresso(-5)).toMatchObject({ pct: 0 })
    expect(await atualizacao.procurar()).toMatchObject({ fase: 'baixando' })
    const oferta = { fase: 'disponivel', versao: '2.0.0', pct: 0 }
    // An error in the middle of a download goes back to the offer rather than to em-dia, so the
    // person can ask again.
    updater.emit('error', new Error('caiu'))
    expect(atualizacao.estado).toEqual(oferta)

    // With nothing published both requests fail. The client reports a failure by an event as well
    // as by a rejected promise, yet only one line may be logged for each request.
    lancamentos.publicados = {}
    for (const pedir of [() => atualizacao.baixar(), () => atualizacao.procurar()]) {
      avisos.mockClear()
      expect(await pedir()).toEqual(oferta)
      expect(avisos).toHaveBeenCalledOnce()
    }
    await lancamentos.publicar('2.0.0', NOVA)
    expect(await atualizacao.baixar()).toMatchObject({ fase: 'pronta' })
  })

  test('checks by itself after 20 seconds and then every 6 hours', async () => {
    const { updater, chave } = await instalado()
    // The replaced check sends no events and answers null, which has to leave the state at em-dia.
    const checkForUpdates = vi.spyOn(updater, 'checkForUpdates').mockResolvedValue(null)
    vi.useFakeTimers()
    try {
      const atualizacao = new Atualizacao({ janela, empacotado: true, updater, chave })
      atualizacao.iniciar()
      // A second start must not add a second timer, or the counts below would double.
      atualizacao.iniciar()
      await vi.advanceTimersByTimeAsync(20_000)
      expect(checkForUpdates).toHaveBeenCalledTimes(1)
      expect(atualizacao.estado).toEqual(EM_DIA)
      await vi.advanceTimersByTimeAsync(6 * 3_600_000)
      expect(checkForUpdates).toHaveBeenCalledTimes(2)
      atualizacao.parar()
      // Another whole period passes after parar, and the count must stay at two.
      await vi.advanceTimersByTimeAsync(6 * 3_600_000)
      expect(checkForUpdates).toHaveBeenCalledTimes(2)
    } finally {
      vi.useRealTimers()
    }
  })
})

// The last column is the number of error lines for the whole run: none when not packaged, and a
// single one without a key, however many requests follow.
test.each([
  ['that is not packaged', {}, 0],
  ['packaged without a key', { empacotado: true, chave: '' }, 1],
])('a run %s does nothing', async (_, opcoes, linhas) => {
  // Reading any property of this client fails the test, so a run without updates may not even
  // attach a listener to it.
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
