// What a person does with a site after the first day: publishing it, taking that back, returning to yesterday's version,
// and saying which model works on it and for how much.
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  type Aplicacao,
  abrir,
  apagar,
  conectar,
  nomesRepetidos,
  pastaNova,
  pedir,
  trazerSite,
} from './apoio/aplicacao'
import { Modelo, modeloLocal } from './dubles/modelo'

let pasta: string
let modelo: Modelo
let app: Aplicacao
let preview: Page

const PAGINA = `<!doctype html>
<html lang="pt-BR">
<meta name="viewport" content="width=device-width">
<title>Padaria</title>
<h1>Pão</h1>`

beforeAll(async () => {
  pasta = await pastaNova()
  await mkdir(join(pasta, 'padaria'))
  await writeFile(join(pasta, 'padaria/index.html'), PAGINA)
  modelo = await Modelo.subir()
  // The first folder is the site that is brought in here, the second is where the files go when
  // they are taken along later. They are given in the order in which they are needed.
  const respostas = [join(pasta, 'padaria'), join(pasta, 'levar')]
  app = await abrir({ pasta, env: modeloLocal(modelo), respostas })
  await conectar(app)
  await trazerSite(app, 'Padaria')
  await botao('rodar agora').click()
  await app.pagina.locator('.preview-vao[data-coberto]').waitFor()
  // The preview is the first of the views; later there are others, in which the site is reviewed.
  preview = (await app.vistas())[0]!
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

const botao = (name: string) => app.pagina.getByRole('button', { name, exact: true })
const painel = () => app.pagina.getByRole('dialog', { name: 'histórico' })
const linha = (texto: string) => painel().getByRole('listitem').filter({ hasText: texto })
/**
 * The focus is told by the text of the element that has it, which lets the tests follow where it
 * goes after a dialog step.
 */
const focado = () => app.pagina.evaluate(() => document.activeElement?.textContent)

/**
 * The agent works in `Padaria - Copy`; publishing carries its work over to `Padaria` beside it.
 * The helpers below read the title in the copy, in the official folder and in the preview, since
 * the three may differ.
 */
const naPasta = (arquivo = '') => join(app.dados, 'projetos/Padaria/Padaria - Copy', arquivo)
/**
 * From `<h1>Pão</h1>` it takes `Pão`; without a heading it gives undefined.
 */
const titulo = (html: string) => /<h1>(.*)</.exec(html)?.[1]
const naCopia = async () => titulo(await readFile(naPasta('index.html'), 'utf8'))
const noOficial = async () => titulo(await app.ler('projetos/Padaria/Padaria/index.html'))
const noPreview = () => preview.locator('h1').innerText()

/** Has the agent write another title. */
async function trocar(de: string, para: string, demora = 0): Promise<void> {
  const file_path = naPasta('index.html')
  // The steps are played in this order, with the file read before it is edited. `demora` belongs
  // to the closing text alone, so the agent is still busy when the new title is already on disk.
  modelo.roteiro.push(
    { ferramentas: [{ name: 'Read', input: { file_path } }] },
    { ferramentas: [{ name: 'Edit', input: { file_path, old_string: de, new_string: para } }] },
    { texto: Array(10).fill('pronto '), demora },
  )
  await pedir(app, `troque ${de} por ${para}`)
}

test('a site is published, taken back, and returned to an earlier day', async () => {
  const { keyboard } = app.pagina
  await botao('histórico').click()
  await linha('projeto criado').getByText('publicado').waitFor()
  await painel().getByText(join('/dados/projetos/Padaria/Padaria')).waitFor()
  await keyboard.press('Escape')

  await trocar('Pão', 'Bolo')
  await botao('enviar').waitFor()
  await botao('histórico').click()
  await linha('troque Pão por Bolo').getByText('pendente').waitFor()
  await linha('projeto criado').getByText('publicado').waitFor()
  await botao('publicar as alterações').press('Enter')
  await app.pagina.getByText('site atualizado — 1 arquivo').waitFor()
  await linha('troque Pão por Bolo').getByText('publicado').waitFor()
  expect(await noOficial()).toBe('Bolo')
  // The button that was pressed has nothing left to publish, so the focus has to land on the
  // message that replaces it and not get lost.
  expect(await focado()).toMatch(/^o site está igual ao seu trabalho/)
  await keyboard.press('Escape')

  // While the agent works nobody can return, and what it leaves is listed before somebody does.
  await writeFile(naPasta('torta.html'), PAGINA.replace('Pão', 'Torta'))
  await trocar('Bolo', 'Torta', 200)
  await botao('histórico').click()
  // Pressed while the agent is still working. The question opens and says so, and the button to go
  // through with it appears by itself once the work is done, without a second press.
  await linha('projeto criado').getByRole('button', { name: 'voltar' }).click()
  await painel().getByText('o agente está mexendo no site').waitFor()
  await linha('troque Bolo por Torta').getByText('pendente').waitFor()
  await botao('descartar o que veio depois').waitFor()
  await app.pagina.getByRole('button', { name: /torta\.html/ }).click()

  expect(await nomesRepetidos(app)).toEqual([])
  await botao('publicar as alterações').click()
  await expect.poll(noOficial).toBe('Torta')
  const desfazer = painel().getByRole('button', { name: 'desfazer' })
  // There have been two publications, hence two buttons; the first belongs to the latest one.
  await expect.poll(() => desfazer.count()).toBe(2)
  await desfazer.first().press('Enter')
  await keyboard.press('Escape')
  // Escape takes back only the question, and the focus returns to the button that asked it, so
  // Enter alone asks again.
  expect(await focado()).toBe('desfazer')
  await keyboard.press('Enter')
  await botao('desfazer a publicação').press('Enter')
  await painel().getByText('desfeita').waitFor()
  // Undoing a publication touches the official folder only: it is back at `Bolo`, while the work
  // in the copy stays at `Torta`.
  expect([await noOficial(), await naCopia()]).toEqual(['Bolo', 'Torta'])
  expect(await focado()).toMatch(/desfeita$/)

  const voltar = linha('troque Pão por Bolo').getByRole('button', { name: 'voltar' })
  await voltar.press('Enter')
  // Without its Git folder the copy can't go back. The failure must leave the files and the
  // preview as they were, and the question open, so that the same button works once the folder is
  // in place again.
  await rename(naPasta('.git'), naPasta('.fora'))
  await botao('descartar o que veio depois').click()
  await painel().getByText('não foi possível voltar para este ponto').waitFor()
  expect([await naCopia(), await noPreview()]).toEqual(['Torta', 'Torta'])

  await rename(naPasta('.fora'), naPasta('.git'))
  await botao('descartar o que veio depois').press('Enter')
  await linha('troque Bolo por Torta').waitFor({ state: 'detached' })
  await expect.poll(noPreview).toBe('Bolo')
  expect(await naCopia()).toBe('Bolo')
  await painel().getByText('o site está igual ao seu trabalho').waitFor()
  expect(await focado()).toContain('troque Pão por Bolo')
  // Only one button may match here, or the click would fail: the later entry is gone and the
  // current one offers no return, which leaves `projeto criado`.
  await painel().getByRole('button', { name: 'voltar' }).click()
  await botao('descartar o que veio depois').click()
  await expect.poll(noPreview).toBe('Pão')
  await linha('projeto criado').getByText('publicado').waitFor()
  // Returning changes the copy, not the site: the copy is at `Pão`, the official folder still at
  // `Bolo`.
  await painel().getByText('há alterações que ainda não estão no site').waitFor()
  await keyboard.press('Escape')
})

test('the model and the cap chosen in the project panel hold in the chat, and the files can be taken along', async () => {
  const { pagina } = app
  await botao('ajustes').click()
  // The arrow key moves the choice on to the neighbouring model, which is seen in the chat as
  // `Opus 5` at the end.
  await pagina.getByRole('radio', { name: /^Sonnet 5/ }).press('ArrowDown')
  const teto = pagina.getByRole('spinbutton', { name: 'TETO DE GASTO' })
  // A comma is taken as a decimal point, 20000 is above the limit of 10,000, and 0 removes the
  // cap, so the text names only what was spent. 7.5 has to come last, because the chat is checked
  // for it.
  for (const [digitado, fica] of [
    ['2,5', / de \$2\.50\./],
    ['20000', 'o teto vai até 10.000 dólares'],
    ['0', /gasto até agora: \$[\d.]+\. ao/],
    ['7.5', / de \$7\.50\./],
  ] as const) {
    await teto.fill('')
    await teto.pressSequentially(digitado)
    await teto.press('Enter')
    await pagina.getByText(fica).waitFor()
  }

  await botao('pegar os arquivos').click()
  await pagina.getByText(/\d arquivos? copiados? \(1 kB\)$/).waitFor()
  // What is taken along is the working copy. After the first test its title differs from the
  // published one, so the comparison can tell the two apart.
  expect(titulo(await readFile(join(pasta, 'levar/index.html'), 'utf8'))).toBe(await naCopia())

  await botao('fechar').click()
  await botao('Opus 5').waitFor()
  await pagina.getByText(/^\$[\d.]+ \/ \$7\.50$/).waitFor()
})

test('the agent of another site leaves the one that is shown alone', async () => {
  // A mark on `window` lives only as long as the loaded page, so it is gone after any reload.
  await preview.evaluate(() => Reflect.set(window, 'formulario', 'meio preenchido'))
  const pagina = join(app.dados, 'projetos/Oficina/Oficina - Copy/precos.html')
  modelo.roteiro.push({ ferramentas: [{ name: 'Write', input: { file_path: pagina, content: PAGINA } }] })
  await app.pagina.evaluate(async () => {
    const outro = await window.mivo.projects.pickFolder('Oficina', undefined, 'nova')
    await window.mivo.agent.send(outro!.id, 'uma página de preços')
  })
  // Until the agent has written the file, reading it fails and counts as empty, and the poll goes
  // on.
  await expect.poll(() => readFile(pagina, 'utf8').catch(() => '')).toBe(PAGINA)
  await app.pagina.waitForTimeout(1_000) // for pages older than their files to be loaded again
  expect(await preview.evaluate(() => Reflect.get(window, 'formulario'))).toBe('meio preenchido')
})
