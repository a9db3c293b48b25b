/*
 * Checks the browser lookup with an invented environment and a list of existing files instead of
 * the real disk. ondeEsta takes a plain check, navegadoresInstalados one that answers later.
 */
import { expect, test } from 'vitest'
import { navegadoresInstalados, ondeEsta } from './navegadores'

const ENV = { ProgramFiles: 'D:\\Programas', LOCALAPPDATA: 'C:\\Users\\ana\\AppData\\Local' }
const com =
  (...existentes: string[]) =>
  (caminho: string) =>
    existentes.includes(caminho)

const DA_PESSOA = 'C:\\Users\\ana\\AppData\\Local\\Google\\Chrome\\Application\\chrome.exe'
const DE_TODOS = 'D:\\Programas\\Google\\Chrome\\Application\\chrome.exe'
const EDGE = 'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe'

test('a browser is where the first of its usual places says', async () => {
  expect(ondeEsta('chrome', ENV, com(DA_PESSOA, DE_TODOS))).toBe(DE_TODOS)
  expect(ondeEsta('chrome', ENV, com(DA_PESSOA))).toBe(DA_PESSOA)
  expect(ondeEsta('chrome', {}, com(DA_PESSOA))).toBeNull()
  expect(ondeEsta('', ENV, com(DE_TODOS))).toBeNull()
  // Edge is found in the fixed folder, as ENV doesn't name ProgramFiles(x86). The answer follows
  // the order of NAVEGADORES, not that of the files given.
  expect(await navegadoresInstalados(ENV, async lugar => com(EDGE, DA_PESSOA)(lugar))).toEqual([
    'chrome',
    'edge',
  ])
})
