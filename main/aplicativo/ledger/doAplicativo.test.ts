/*
 * Drives the application's ledger with a window made of an event emitter, whose `send` records
 * what the page would get. Blocks come in through `report`, and emitting 'did-navigate' and
 * 'did-finish-load' plays the loading of a page.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { expect, test, vi } from 'vitest'
import { report } from '../../base/security/windows/externo'
import { LedgerDoAplicativo } from './doAplicativo'

test('a page gets the lines from before it once it has loaded, and each line once', () => {
  const recebidas: number[] = []
  const webContents = Object.assign(new EventEmitter(), {
    send: (_canal: string, linha: { id: number }) => recebidas.push(linha.id),
  })
  const ledger = new LedgerDoAplicativo()
  ledger.semGit()
  ledger.mostrarEm({ webContents, isDestroyed: () => false } as unknown as BrowserWindow)
  const bloquear = () => report({ kind: 'blocked-navigation', detail: 'https://exemplo.com' })

  webContents.emit('did-navigate')
  bloquear()
  expect(recebidas).toEqual([])
  webContents.emit('did-finish-load')
  bloquear()
  expect(recebidas).toEqual([1, 2, 3])

  webContents.emit('did-navigate')
  bloquear()
  webContents.emit('did-finish-load')
  expect(recebidas.slice(3)).toEqual([1, 2, 3, 4])

  for (let vez = 0; vez < 99; vez++) bloquear()
  expect(recebidas.at(-1)).toBe(11)
})

test('the person reads once in a while which site has a certificate that isn’t good, and why', () => {
  // The fake clock also drives `Date.now`, by which the ledger tells how old a line is.
  vi.useFakeTimers()
  const lidas: string[] = []
  const webContents = Object.assign(new EventEmitter(), {
    send: (_canal: string, { target }: { target: string }) => lidas.push(target),
  })
  new LedgerDoAplicativo().mostrarEm({ webContents, isDestroyed: () => false } as unknown as BrowserWindow)
  webContents.emit('did-finish-load')
  const visitar = (host: string, erro: string) =>
    report({ kind: 'cert-error', detail: `https://${host} net::ERR_CERT_${erro}` })

  // Three equal visits give one line, but another error on the same site makes another text and so
  // a line of its own.
  for (let vez = 0; vez < 3; vez++) visitar('exemplo.com', 'DATE_INVALID')
  visitar('exemplo.com', 'COMMON_NAME_INVALID')
  visitar('loja.com:8443', 'WEAK_KEY')
  // Two hours outlast the one for which a certificate's line is remembered.
  vi.advanceTimersByTime(2 * 3_600_000)
  visitar('exemplo.com', 'DATE_INVALID')
  vi.useRealTimers()

  const inicio = 'uma conexão que não é segura: o certificado de'
  const venceu = `${inicio} exemplo.com venceu, ou o relógio deste computador está errado`
  expect(lidas).toEqual([
    venceu,
    `${inicio} exemplo.com é de outro endereço`,
    `${inicio} loja.com:8443 não vale`,
    venceu,
  ])
})
