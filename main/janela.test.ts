import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { cabeEmAlgumaTela, createWindow } from './janela'

let janela: object
vi.mock('electron', async importar => ({
  ...(await importar<typeof import('electron')>()),
  BrowserWindow: function BrowserWindow() {
    return janela
  },
}))

const TELAS = [
  { x: 0, y: 0, width: 1920, height: 1040 },
  { x: -1280, y: 0, width: 1280, height: 1024 },
]

test.each([
  [1920 - 201, 1040 - 101, true],
  [1920 - 200, 0, false],
  [0, 1040 - 100, false],
  [-1280, 0, true],
  [-1280 - 1440 + 200, 0, false],
  [3000, 0, false],
])('a window left at %i, %i can be reached: %s', (x, y, cabe) => {
  expect(cabeEmAlgumaTela(x, y, 1440, 900, TELAS)).toBe(cabe)
})

test.each([
  ['that never paints, as hidden ones under Wayland', async () => {}],
  ['whose page can’t load', () => Promise.reject(new Error('ERR_FILE_NOT_FOUND'))],
])('a window %s is shown all the same', async (_nome, loadFile) => {
  const show = vi.fn()
  const webContents = Object.assign(new EventEmitter(), { setZoomFactor: () => {} })
  const dela = { webContents, show, loadFile, isDestroyed: () => false }
  janela = Object.assign(new EventEmitter(), dela)
  createWindow()
  await vi.waitFor(() => expect(show).toHaveBeenCalledOnce())
})
