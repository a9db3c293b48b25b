import { EventEmitter } from 'node:events'
import { screen } from 'electron'
import { expect, test, vi } from 'vitest'
import { cabeEmAlgumaTela, createWindow } from './janela'
import { JANELA_INICIAL, type LayoutStore } from './layout'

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

/** Stands in for the next window. */
function aberta(loadFile: () => Promise<void>) {
  const [show, maximize] = [vi.fn(), vi.fn()]
  const webContents = Object.assign(new EventEmitter(), { setZoomFactor: () => {} })
  janela = Object.assign(new EventEmitter(), {
    ...{ webContents, show, maximize, loadFile },
    isDestroyed: () => false,
  })
  return { show, maximize }
}

test.each([
  ['that never paints, as hidden ones under Wayland', async () => {}],
  ['whose page can’t load', () => Promise.reject(new Error('ERR_FILE_NOT_FOUND'))],
])('a window %s is shown all the same', async (_nome, loadFile) => {
  const { show, maximize } = aberta(loadFile)
  createWindow()
  await vi.waitFor(() => expect(show).toHaveBeenCalledOnce())
  expect(maximize).not.toHaveBeenCalled()
})

test.each([
  ['opened for the first time', undefined],
  ['last used on a larger screen', { ...JANELA_INICIAL, x: 0, y: 0 }],
])('a window %s fills one that is too small for it', async (_, guardada) => {
  const notebook = { ...screen.getPrimaryDisplay(), workArea: { x: 0, y: 0, width: 1366, height: 720 } }
  vi.spyOn(screen, 'getPrimaryDisplay').mockReturnValueOnce(notebook)
  const { maximize } = aberta(async () => {})
  createWindow(guardada && ({ janela: guardada, setJanela: async () => {} } as unknown as LayoutStore))
  await vi.waitFor(() => expect(maximize).toHaveBeenCalledOnce())
})
