/*
 * Compares the usage statement on the screen with the book behind it, one file of JSON lines for
 * each month in the data folder. The setup writes three large months, and beforeEach opens the
 * statement again for each test. The expected amounts are worked out from the files on disk, so
 * the screen is checked against a separate calculation. The order of the tests matters: the first
 * reads the written book, the second adds a turn to it, and the last erases it.
 */
import { mkdir, readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Aplicacao, abrir, conectar, criarSite, pedir } from './apoio/aplicacao'
import { Modelo, modeloLocal } from './dubles/modelo'

let modelo: Modelo
let app: Aplicacao
let padaria: string

beforeAll(async () => {
  modelo = await Modelo.subir()
  app = await abrir({ env: modeloLocal(modelo) })
  await conectar(app)
  await criarSite(app, 'Padaria')
  // The book names a site by its id, so the lines can be written only after the site exists.
  padaria = await app.pagina.evaluate(async () => (await window.mivo.projects.list())[0]!.id)
  // Without the recursive option mkdir fails if the folder is already there, so nothing may have
  // been measured before this point.
  await mkdir(join(app.dados, 'uso'))
  for (const mes of ['2025-11', '2025-12', '2026-01']) {
    const linhas = Array.from({ length: 4_001 }, (_, i) =>
      JSON.stringify(linha(`${mes}-15T12:00:00.000Z`, i)),
    )
    // A line that breaks off in the middle, as a write that was cut short would leave it. It has
    // to be passed over without losing the 4,001 good ones around it.
    linhas.splice(500, 0, '{"modelo":"sonnet","usd":9')
    await writeFile(join(app.dados, 'uso', `${mes}.jsonl`), linhas.join('\n'))
  }
})
beforeEach(abrirExtrato)
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
})

/**
 * The remainders mix the fields so that no grouping matches another. Index 5 gives sonnet,
 * 0.000003 dollars, the removed site and chat; index 8 gives sonnet, the same price, no site and
 * the scrapper.
 */
const linha = (em: string, i: number) => ({
  modelo: i % 7 ? 'sonnet' : 'opus',
  entrada: 1,
  saida: 2,
  cacheLeitura: 3,
  cacheEscrita: 4,
  usd: [0.005, 0.0137, 0.000003][i % 3]!,
  em,
  projeto: i % 4 ? (i % 5 ? padaria : 'removido') : '',
  origem: i % 4 ? 'chat' : 'scrapper',
  sessao: '',
})
type Linha = Pick<ReturnType<typeof linha>, 'usd' | 'modelo' | 'projeto' | 'origem'>

async function livro(): Promise<Linha[]> {
  const meses = await readdir(join(app.dados, 'uso'))
  const textos = await Promise.all(meses.map(mes => app.ler(`uso/${mes}`)))
  // Only lines that open and close with a brace are parsed. The broken one ends in 9 and is left
  // out, so JSON.parse never meets it.
  return textos.flatMap(texto => texto.match(/^{.*}$/gm)!.map(linha => JSON.parse(linha)))
}

/** A sum in dollars, added in whole millionths, as on paper, and rounded once. */
function somar(linhas: readonly Pick<Linha, 'usd'>[]): string {
  const milionesimos = linhas.reduce((soma, { usd }) => soma + Math.round(usd * 1e6), 0)
  // Adding 5,000 millionths rounds half a cent up. The three prices 0.005, 0.0137 and 0.000003
  // make 18,703 millionths, which gives 2 cents, padded to "002" and shown as "US$ 0,02". Rounding
  // each price first would give the same here but drift over thousands of lines.
  const centavos = String(Math.floor((milionesimos + 5_000) / 10_000)).padStart(3, '0')
  return `US$ ${centavos.slice(0, -2)},${centavos.slice(-2)}`
}

async function abrirExtrato() {
  await app.pagina.keyboard.press('Control+,')
  await app.pagina.getByRole('tab', { name: 'Uso' }).click()
}

const desdeSempre = () => app.pagina.locator('dl > div', { hasText: 'desde sempre' }).innerText()

test('the statement is the sum of the book, also by site, model and origin', async () => {
  const linhas = await livro()
  // Each month comes to 24.949799 dollars, so the three together give "US$ 74,85".
  expect(await desdeSempre()).toContain(somar(linhas))
  // Three months of 4,001 good lines make 12,003 turns, and the broken lines aren't among them.
  expect(await desdeSempre()).toContain('medido em 12003 turnos')

  const tabela = async (name: string) => {
    const rows = await app.pagina.getByRole('table', { name }).locator('tbody tr').all()
    return Promise.all(rows.map(row => row.locator('th, td:nth-child(2)').allInnerTexts()))
  }
  const soma = (campo: 'projeto' | 'modelo' | 'origem', valor: string) =>
    somar(linhas.filter(linha => linha[campo] === valor))
  // The order of the rows is checked too. Of the lines, about 60 percent belong to the bakery, 25
  // percent to no site and 15 percent to the removed one.
  expect(await tabela('por site')).toEqual([
    ['Padaria', soma('projeto', padaria)],
    ['Scrapper', soma('projeto', '')],
    ['site removido', soma('projeto', 'removido')],
  ])
  expect(await tabela('por modelo')).toEqual([
    ['sonnet', soma('modelo', 'sonnet')],
    ['opus', soma('modelo', 'opus')],
  ])
  expect(await tabela('por origem')).toEqual([
    ['conversa nos sites', soma('origem', 'chat')],
    ['Scrapper', soma('origem', 'scrapper')],
  ])
})

test('a turn adds what it cost', async () => {
  const antes = await livro()
  await app.pagina.getByRole('button', { name: /^Meus sites/ }).click()
  await app.pagina.getByRole('button', { name: /^Padaria.*abrir/ }).click()
  // The listener is set up before the request is sent and awaited only after it. Asked for later,
  // it could miss the event.
  const custo = app.pagina.evaluate(
    () =>
      new Promise<number>(pronto =>
        window.mivo.agent.onEvent(evento => {
          if (evento.type === 'resultado') pronto(evento.custoDoTurnoUsd)
        }),
      ),
  )
  // So many output tokens push the cost above a cent. A cheaper turn might vanish in the rounding,
  // and the total would look right without it.
  modelo.roteiro.push({ texto: 'pronto', uso: { output_tokens: 20_000 } })
  await pedir(app, 'oi')
  const usd = await custo
  expect(usd).toBeGreaterThan(0.01)
  await abrirExtrato()
  expect(await desdeSempre()).toContain(somar([...antes, { usd }]))
})

test('an erased book begins anew, and the keyboard goes on from the tab', async () => {
  // Pressed with Enter because the button goes away with the history, and a person at the keyboard
  // needs the focus to land somewhere useful: on the tab.
  await app.pagina.getByRole('button', { name: 'apagar o histórico' }).press('Enter')
  await app.pagina.getByRole('heading', { name: 'nada medido ainda' }).waitFor()
  expect(await app.pagina.evaluate(() => document.activeElement?.textContent)).toBe('Uso')
  // The folder itself must be gone, not just the files in it.
  expect(await readdir(app.dados)).not.toContain('uso')
})
