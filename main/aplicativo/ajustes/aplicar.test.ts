/*
 * Checks what aplicarPreferencias carries into the desktop: the login item, the zoom of the window
 * and the program that opens outside links. Electron's shell is a double, and the system is handed
 * in as a plain object. The chosen opener outlives the call that set it, so the link tests apply
 * the settings first and then open links through openExternalIfSafe.
 */
import fs from 'node:fs/promises'
import { join } from 'node:path'
import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { openExternalIfSafe } from '../../base/security/windows/externo'
import { PADRAO } from './ajustes'
import { aplicarPreferencias } from './aplicar'

/**
 * vi.mock runs before the imports, so the function that its factory uses must be made in
 * vi.hoisted to exist by then.
 */
const { padrao } = vi.hoisted(() => ({ padrao: vi.fn(async (_url: string) => {}) }))
vi.mock('electron', () => ({ app: {}, shell: { openExternal: padrao } }))

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
})
afterEach(() => void padrao.mockClear())

const desktop = ({ isPackaged = false, navegador = null as string | null } = {}) => ({
  app: { isPackaged, setLoginItemSettings: vi.fn() },
  ondeEsta: () => navegador,
})

test('the login item follows the settings, in packaged builds only, and a refusal is no matter', () => {
  const [instalado, emObras] = [desktop({ isPackaged: true }), desktop()]
  // The refusing system comes first in the loop: if its error got out, the test would fail there.
  instalado.app.setLoginItemSettings.mockImplementation(() => {
    throw new Error('recusado')
  })
  for (const sistema of [instalado, emObras]) {
    aplicarPreferencias({ ...PADRAO, abrirComOSistema: true }, null, sistema)
  }
  expect(instalado.app.setLoginItemSettings).toHaveBeenCalledWith({ openAtLogin: true })
  expect(emObras.app.setLoginItemSettings).not.toHaveBeenCalled()
})

test('the zoom reaches a window that is still there', () => {
  const setZoomFactor = vi.fn()
  const janela = (fechada: boolean) =>
    ({ isDestroyed: () => fechada, webContents: { setZoomFactor } }) as unknown as BrowserWindow
  // Both windows share one setZoomFactor, so the closed one has to be tried while it is still
  // uncalled.
  aplicarPreferencias({ ...PADRAO, zoom: 110 }, janela(true), desktop())
  expect(setZoomFactor).not.toHaveBeenCalled()
  aplicarPreferencias({ ...PADRAO, zoom: 110 }, janela(false), desktop())
  expect(setZoomFactor).toHaveBeenCalledWith(1.1)
})

test.skipIf(process.platform === 'win32')('outside links open in the chosen browser', async () => {
  const navegador = join(pasta, 'navegador')
  // The script writes the number of its arguments and the first argument to a file beside itself.
  // The expected text therefore begins with 1, and the unexpanded $HOME shows that the address
  // wasn't read as shell code.
  await fs.writeFile(navegador, '#!/bin/sh\nprintf %s "$#$1" > "$0.aberto"\n', { mode: 0o755 })
  aplicarPreferencias(PADRAO, null, desktop({ navegador }))
  openExternalIfSafe('https://exemplo.com/?a=1&b=$HOME')
  await vi.waitFor(async () =>
    expect(await fs.readFile(`${navegador}.aberto`, 'utf8')).toBe('1https://exemplo.com/?a=1&b=$HOME'),
  )
  expect(padrao).not.toHaveBeenCalled()
})

test('a browser that does not start gives way to the default one, for this link and the next', async () => {
  // No program lies at this path, so starting it fails.
  const navegador = join(pasta, 'sumiu')
  aplicarPreferencias(PADRAO, null, desktop({ navegador }))
  openExternalIfSafe('https://um.com/')
  await vi.waitFor(() => expect(padrao).toHaveBeenCalledWith('https://um.com/'))
  openExternalIfSafe('https://dois.com/')
  // Needs no waiting: the first failure already put the default opener back, so the second link
  // goes straight to it.
  expect(padrao.mock.calls).toEqual([['https://um.com/'], ['https://dois.com/']])
})
