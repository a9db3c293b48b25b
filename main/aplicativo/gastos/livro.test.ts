import fs, { appendFile, readdir, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { agregar, EXTRATO_VAZIO } from './extrato'
import { apagar, type Lancamento, lancamentos, registrar, tamanhoEmBytes } from './livro'

let livro: string
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  livro = emDados('uso')
})
afterEach(() => void vi.unstubAllEnvs())

const linha = (em: string, resto: Partial<Lancamento> = {}): Lancamento => ({
  modelo: 'sonnet',
  entrada: 1,
  saida: 2,
  cacheLeitura: 3,
  cacheEscrita: 4,
  usd: 1,
  em,
  projeto: 'loja',
  origem: 'chat',
  sessao: 's',
  ...resto,
})

test('bookings, statements and a deletion asked for at once happen in that order, and no cent is lost', async () => {
  const turno = (i: number) =>
    lancamentos(
      ['sonnet', 'opus'].map(modelo => ({ ...linha(''), modelo, usd: 0.0137 * i })),
      { projeto: `site ${i % 3}`, origem: i % 5 ? 'chat' : 'scrapper', sessao: '' },
    )
  void registrar(turno(1_000))
  void apagar()
  for (let i = 1; i <= 100; i++) void registrar(turno(i))
  const extrato = await agregar()
  // 2 x 0.0137 x (1 + 2 + ... + 100)
  expect(extrato.sempre).toEqual({ usd: 138.37, tokens: 2_000, turnos: 200 })
  expect(extrato.hoje).toEqual(extrato.sempre)
  for (const partes of [extrato.porProjeto, extrato.porModelo, extrato.porOrigem, extrato.ultimos30])
    expect(partes.reduce((soma, { usd }) => soma + usd, 0)).toBeCloseTo(138.37, 6)
  expect(extrato.porOrigem.map(({ origem, turnos }) => [origem, turnos])).toEqual([
    ['chat', 160],
    ['scrapper', 40],
  ])

  const [mes = ''] = await readdir(livro)
  const { size, mode } = await stat(join(livro, mes))
  expect(await tamanhoEmBytes()).toBe(size)
  if (process.platform !== 'win32') expect(mode & 0o777).toBe(0o600)
  await apagar()
  expect([await agregar(), await tamanhoEmBytes()]).toEqual([EXTRATO_VAZIO, 0])
})

test.each([
  {
    caso: 'a Sunday evening whose UTC month is the next',
    fuso: 'America/Sao_Paulo',
    agora: '2025-09-01T01:00:00Z', // Sunday, 31 August, 22:00
    linhas: { '2025-08-31T02:59:00Z': 1, '2025-08-31T03:00:00Z': 10, '2025-09-01T00:30:00Z': 100 },
    esperado: { hoje: 110, semana: 111, mes: 111, sempre: 111 },
  },
  {
    caso: 'the week begins after a day without a midnight',
    fuso: 'America/Sao_Paulo',
    agora: '2018-11-05T12:00:00Z', // Monday
    linhas: {
      '2018-11-04T02:59:00Z': 1,
      '2018-11-04T03:00:00Z': 10,
      '2018-11-05T01:59:00Z': 100,
      '2018-11-05T02:00:00Z': 1000,
    },
    esperado: { hoje: 1000, semana: 1000, mes: 1111, sempre: 1111 },
  },
  {
    caso: 'the evening of a day that had 25 hours',
    fuso: 'Europe/Berlin',
    agora: '2025-10-26T22:30:00Z', // Sunday, 23:30
    linhas: {
      '2025-10-19T21:59:00Z': 1,
      '2025-10-19T22:00:00Z': 10,
      '2025-10-25T22:00:00Z': 100,
      '2025-10-26T22:15:00Z': 1000,
    },
    esperado: { hoje: 1100, semana: 1110, mes: 1111, sempre: 1111 },
  },
])('days, weeks and months are local: $caso, $fuso', async ({ fuso, agora, linhas, esperado }) => {
  vi.stubEnv('TZ', fuso)
  for (const [em, usd] of Object.entries(linhas)) await registrar([linha(em, { usd })])
  const extrato = await agregar(new Date(agora))
  const { hoje, semana, mes, sempre } = extrato
  expect({ hoje: hoje.usd, semana: semana.usd, mes: mes.usd, sempre: sempre.usd }).toEqual(esperado)
  expect(extrato.desde).toBe(Object.keys(linhas)[0])
  expect(new Set(extrato.ultimos30.map(({ dia }) => dia)).size).toBe(30)
  expect(extrato.ultimos30.at(-1)?.usd).toBe(esperado.hoje)
})

test('a line that was cut off costs neither the lines before it nor the next one', async () => {
  await registrar([linha('2025-03-01T12:00:00.000Z')])
  const mes = join(livro, '2025-03.jsonl')
  await appendFile(mes, '{"modelo":"sonnet","entrada":1,"sa')
  await registrar([linha('2025-03-02T12:00:00.000Z')])
  await appendFile(mes, 'null\n{"em":"ontem","projeto":"loja","usd":5}\n')
  expect((await agregar()).sempre).toEqual({ usd: 2, tokens: 20, turnos: 2 })
})

test('a book that can be neither read nor written is an empty one, and costs the turn nothing', async () => {
  await writeFile(livro, 'a file where the folder should be')
  await registrar([linha('2025-03-01T12:00:00.000Z')])
  expect(await agregar()).toEqual(EXTRATO_VAZIO)
})

test('a deletion that leaves the book behind is not reported as done', async () => {
  const preso = Object.assign(new Error('preso'), { code: 'EIO' })
  vi.spyOn(fs, 'rm').mockRejectedValueOnce(preso)
  await expect(apagar()).rejects.toThrow('preso')
})
