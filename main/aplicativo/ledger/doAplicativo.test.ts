import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { expect, test } from 'vitest'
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
