/*
 * Checks how a change is merged into the settings and how the result reaches the disk and comes
 * back. The first part gives normalizar odd input and compares the whole outcome; the second works
 * on a real ajustes.json. Settings are also held in memory, so each test of the second part first
 * calls usarPastaDeDados, which sets the folder and starts again from the defaults.
 */
import fs from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { INSTRUCAO_PADRAO } from '../../../shared/ajustes'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { usarPastaDeDados } from '../../base/disco/dados'
import { atual, gravar, ler, normalizar, PADRAO } from './ajustes'

/**
 * Several values differ from PADRAO on purpose: a zoom that was kept shows as 120, one that fell
 * back to the default as 100.
 */
const ANTES = {
  ...PADRAO,
  memoriaCompartilhada: true,
  features: { estudio: false, scrapper: false },
  instrucaoContexto: 'conte tudo',
  instrucoesPermanentes: 'sem ponto final',
  zoom: 120,
  navegador: 'edge' as const,
}

describe('normalizar', () => {
  test.each<[string, unknown, object]>([
    ['nothing', undefined, {}],
    ['a list', ['zoom'], {}],
    ['one key', { sessaoAberta: true }, { sessaoAberta: true }],
    [
      'one feature',
      { features: { estudio: true, outra: true } },
      { features: { estudio: true, scrapper: false } },
    ],
    [
      'wrong types',
      { mostrarCusto: 0, instrucaoContexto: 1, modeloPadrao: null, features: { estudio: 'sim' } },
      {},
    ],
    ['a blank instruction', { instrucaoContexto: ' \n' }, { instrucaoContexto: INSTRUCAO_PADRAO }],
    [
      'texts with blanks around',
      { instrucaoContexto: ' a ', instrucoesPermanentes: ' a ', modeloPadrao: ' m ' },
      { instrucaoContexto: ' a ', instrucoesPermanentes: 'a', modeloPadrao: 'm' },
    ],
    [
      'a long text',
      { instrucoesPermanentes: ` ${'a'.repeat(5_000)}` },
      { instrucoesPermanentes: 'a'.repeat(4_000) },
    ],
    ['a zoom too large', { zoom: 200 }, { zoom: 160 }],
    ['a zoom with a fraction', { zoom: 79.6 }, { zoom: 80 }],
    ['a zoom that is no number', { zoom: 'abc' }, { zoom: 100 }],
    ['the system browser', { navegador: '' }, { navegador: '' }],
    ['an unknown browser', { navegador: 'C:\\x.exe' }, {}],
  ])('%s changes only what it says', (_, mudanca, diferenca) => {
    // Comparing everything also shows that an unknown feature such as outra is dropped. The long
    // text proves the order of steps: it is trimmed before it is cut, so the leading blank doesn't
    // cost one of the 4,000 characters.
    expect(normalizar(mudanca, ANTES)).toEqual({ ...ANTES, ...diferenca })
  })
})

describe('the settings file', () => {
  let pasta: string
  let arquivo: string
  beforeEach(async () => {
    pasta = await pastaDoTeste()
    arquivo = join(pasta, 'ajustes.json')
    usarPastaDeDados(pasta)
  })
  afterEach(() => void vi.restoreAllMocks())

  test.each([
    ['missing', null],
    ['no JSON', '{'],
    ['a list', '[1]'],
    ['null', 'null'],
  ])('reads as the defaults when it is %s', async (_, conteudo) => {
    // The missing case has null here and writes no file.
    if (conteudo) await fs.writeFile(arquivo, conteudo)
    expect(await ler()).toEqual(PADRAO)
  })

  test('is written whole, with the content of before beside it', async () => {
    await gravar({ zoom: 110 })
    // The first save has no earlier content to keep, so no .bak may appear, nor may a temporary
    // file stay behind.
    expect(await fs.readdir(pasta)).toEqual(['ajustes.json'])
    const primeiro = await fs.readFile(arquivo, 'utf8')
    expect(primeiro).toBe(JSON.stringify({ versao: 1, ...PADRAO, zoom: 110 }, null, 2))
    await gravar({ mostrarCusto: false })
    expect(await fs.readFile(`${arquivo}.bak`, 'utf8')).toBe(primeiro)

    // Setting the folder again forgets what was in memory, so the next read has to come from the
    // file.
    usarPastaDeDados(pasta)
    expect(atual()).toEqual(PADRAO)
    expect(await ler()).toEqual({ ...PADRAO, zoom: 110, mostrarCusto: false })
    expect(atual().zoom).toBe(110)
  })

  test('a change before the first read keeps what the file holds, and two at once both count', async () => {
    await fs.writeFile(arquivo, '{"versao":1,"instrucoesPermanentes":"sem ponto final"}')
    // Neither change has seen the file yet. The first must load it before merging, and the second
    // must build on the result of the first, or one of the values would be lost.
    await Promise.all([gravar({ zoom: 110 }), gravar({ sessaoAberta: true })])
    expect(JSON.parse(await fs.readFile(arquivo, 'utf8'))).toMatchObject({
      instrucoesPermanentes: 'sem ponto final',
      zoom: 110,
      sessaoAberta: true,
    })
  })

  test('a failed write fails the change, which holds all the same', async () => {
    // Saving ends in a rename, so this makes the write fail at its last step. The new zoom is then
    // in memory only, and ler answers from there.
    vi.spyOn(fs, 'rename').mockRejectedValueOnce(new Error('disco cheio'))
    await expect(gravar({ zoom: 90 })).rejects.toThrow('disco cheio')
    expect([atual().zoom, (await ler()).zoom]).toEqual([90, 90])
  })
})
