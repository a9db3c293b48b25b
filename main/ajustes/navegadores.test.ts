/*
 * Tries the browser lookup on an invented machine, made of environment variables and a list of the
 * files that exist, so the outcome doesn't depend on the real disk.
 */
import { expect, test } from 'vitest'
import { navegadoresInstalados, ondeEsta } from './navegadores'

const maquina = (...existentes: string[]) => ({
  env: { ProgramFiles: 'D:\\Programas', LOCALAPPDATA: 'C:\\Users\\ana\\AppData\\Local' },
  existe: (caminho: string) => existentes.includes(caminho),
})

const DA_PESSOA = 'C:\\Users\\ana\\AppData\\Local\\Google\\Chrome\\Application\\chrome.exe'
const DE_TODOS = 'D:\\Programas\\Google\\Chrome\\Application\\chrome.exe'
const EDGE = 'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe'

test('a browser is where the first of its usual places says', () => {
  expect(ondeEsta('chrome', maquina(DA_PESSOA, DE_TODOS))).toBe(DE_TODOS)
  expect(ondeEsta('chrome', maquina(DA_PESSOA))).toBe(DA_PESSOA)
  // LOCALAPPDATA has no fixed folder to fall back on, so without the variable that place is
  // skipped although the file exists.
  expect(ondeEsta('chrome', { ...maquina(DA_PESSOA), env: {} })).toBeNull()
  expect(ondeEsta('', maquina(DE_TODOS))).toBeNull()
  expect(navegadoresInstalados(maquina(EDGE, DA_PESSOA))).toEqual(['chrome', 'edge'])
})
