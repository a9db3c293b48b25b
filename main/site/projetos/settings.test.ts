/*
 * Checks a site's settings through the real file in its essentials folder: reading damaged
 * content, changing it from several sides at once, and working out what is left to spend. Each
 * test gets a fresh folder, and the file doesn't exist until a test writes it.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { gravar } from '../../aplicativo/ajustes/ajustes'
import { usarPastaDeDados } from '../../base/disco/dados'
import { lerSettings, mudarSettings, restante, somarGasto } from './settings'

const HAIKU = 'claude-haiku-4-5-20251001'
const NOVO = { model: 'claude-sonnet-5', forca: 'normal', budgetUsd: null, gastoUsd: 0 } as const

let pasta: string
let realRoot: string
let arquivo: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  realRoot = join(pasta, 'Loja - Copy')
  arquivo = join(pasta, 'mivo essentials', 'settings.json')
  await mkdir(join(pasta, 'mivo essentials'))
})

// The third column holds just what differs from `NOVO`. A cap of 0 becomes `null`, no cap at all,
// while the 3 already spent stay.
test.each<[string, string, object]>([
  ['no JSON', '{', { model: HAIKU }],
  ['null', 'null', { model: HAIKU }],
  [
    'what is no longer offered, and a cap of 0',
    '{"model":"claude-1","forca":"Alta","budgetUsd":0,"gastoUsd":3}',
    { model: HAIKU, gastoUsd: 3 },
  ],
  [
    'numbers that are none, beside good choices',
    '{"model":"claude-opus-5","forca":"leve","budgetUsd":"5","gastoUsd":-1}',
    { model: 'claude-opus-5', forca: 'leve' },
  ],
])('a file with %s loses only what makes no sense', async (_, conteudo, diferenca) => {
  await writeFile(arquivo, conteudo)
  expect(await lerSettings(realRoot, HAIKU)).toEqual({ ...NOVO, ...diferenca })
})

test('a change and the cost of turns at the same moment are all kept', async () => {
  usarPastaDeDados(pasta)
  // The spending function takes its default model from the application's settings, so these must
  // name the same model as the change below.
  await gravar({ modeloPadrao: HAIKU })
  await Promise.all([
    somarGasto(realRoot, 1.5),
    mudarSettings(realRoot, HAIKU, atuais => ({ ...atuais, budgetUsd: 5 })),
    somarGasto(realRoot, 0.5),
    somarGasto(realRoot, -1),
    somarGasto(realRoot, Number.NaN),
  ])
  // 1.5 and 0.5 make 2; the negative cost and the NaN each add 0. A lost update would show as a
  // smaller sum or a missing cap.
  const esperado = { model: HAIKU, forca: 'normal', budgetUsd: 5, gastoUsd: 2 }
  expect(await readFile(arquivo, 'utf8')).toBe(`${JSON.stringify(esperado, null, 2)}\n`)
})

// Spending 6 of 5 leaves 0, not -1.
test.each([
  [5, 4.5, 0.5],
  [5, 6, 0],
  [null, 6, null],
])('of a cap of %s with %s spent, %s remains', (budgetUsd, gastoUsd, resta) => {
  expect(restante({ ...NOVO, budgetUsd, gastoUsd })).toBe(resta)
})
