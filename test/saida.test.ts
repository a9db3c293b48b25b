// Whoever types into their site or into the column beside it and leaves, in whatever way, finds the text in the site's files
// and in its history.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, conectar, pastaNova, pedir, trazerSite } from './apoio/aplicacao'
import { KEYRING } from './dubles/desktop'
import { Modelo, modeloLocal } from './dubles/modelo'

/**
 * Without margins and with 40 pixels each, h1 reaches from 0 to 40 and h2 from 40 to 80. `digitar`
 * can thus hit their middles at 20 and 60. The two stand side by side without a space, as the
 * pattern in `textos` wants them.
 */
const PAGINA = `<!doctype html>
<html lang="pt-BR">
<title>Padaria</title>
<style>* { margin: 0 } h1, h2 { height: 40px }</style>
<section><h1>Pão</h1><h2>Todo dia</h2></section>`

let pasta: string
let modelo: Modelo
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  await mkdir(join(pasta, 'padaria'))
  for (const nome of ['index.html', 'precos.html']) await writeFile(join(pasta, 'padaria', nome), PAGINA)
  modelo = await Modelo.subir()
  await subir()
  await conectar(app)
  await trazerSite(app, 'Padaria')
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

/**
 * Each start uses the same folder, so a new application finds the sites and the history of the one
 * before. beforeAll can call this although it stands further down, since hooks run after the whole
 * module has been evaluated.
 */
const subir = async () => {
  const programas = { 'secret-tool': KEYRING }
  app = await abrir({ pasta, programas, env: modeloLocal(modelo), respostas: [join(pasta, 'padaria')] })
}
const botao = (name: string) => app.pagina.getByRole('button', { name, exact: true })
const textos = async () =>
  /<h1>(.*)<\/h1><h2>(.*)<\/h2>/
    .exec(await readFile(join(app.dados, 'projetos/Padaria/Padaria - Copy/index.html'), 'utf8'))
    ?.slice(1)

/**
 * Needs an open site that isn't running, which is how beforeAll and `reabrir` leave it. The button
 * "sair" shows that the edit mode is on.
 */
async function editar(): Promise<void> {
  await botao('rodar agora').click()
  await app.pagina.locator('.preview-vao[data-coberto]').waitFor()
  await botao('editar').click()
  await botao('sair').waitFor()
}

/** One text is done, and another one still being typed. */
async function digitar(um: string, dois: string): Promise<void> {
  const { mouse, keyboard } = app.pagina
  await editar()
  const { x, y } = (await app.pagina.locator('.preview-moldura').boundingBox())!
  const [site] = await app.vistas()
  // The pointer goes to a slightly different place at each try, up to 9 pixels away, so the page
  // gets a real movement each time. Once the handle exists, the page is listening, and clicks
  // aren't lost.
  const marcada = async () => {
    await mouse.move(x + 20 + 9 * Math.random(), y + 20)
    return site!.evaluate(() => document.querySelector('#__mivo_edicao_alca__') !== null)
  }
  await expect.poll(marcada).toBe(true)
  for (const [i, texto] of [um, dois].entries()) {
    await mouse.click(x + 60, y + 20 + 40 * i)
    // Typing waits until the clicked heading has the focus; otherwise the first letters could go
    // elsewhere or into the previous heading.
    await expect.poll(() => site!.evaluate(() => document.activeElement?.localName)).toBe(`h${i + 1}`)
    await keyboard.type(texto)
    // What was typed replaces the whole old text. After the second round nothing confirms the text
    // or leaves the heading, so it is still being edited when the caller goes away.
    await expect.poll(() => site!.locator(`h${i + 1}`).innerText()).toBe(texto)
  }
}

/**
 * Leaves the site open but not running, ready for the next `editar`. Some cases have already ended
 * the application when they get here, so `fechar` has to bear a second call.
 */
async function reabrir(): Promise<void> {
  await app.fechar()
  await subir()
  await app.pagina.getByRole('button', { name: /^Padaria.*abrir/ }).click()
}

/**
 * Types two texts into the editor's column, so fast that the first one is still on its way when the second
 * one begins.
 */
async function preencher(um: string, dois: string): Promise<void> {
  await editar()
  for (const [i, texto] of [um, dois].entries()) {
    await app.pagina.getByRole('treeitem', { name: `h${i + 1}` }).click()
    await app.pagina.getByRole('textbox', { name: 'TEXTO' }).fill(texto)
  }
}

const outraPagina = () => app.pagina.getByRole('button', { name: /precos/ }).click()
const encerrar = () => app.fechar()

test.each([
  ['goes back to the sites', digitar, () => botao('voltar para os sites').click()],
  ['stops the site', digitar, () => botao('parar o site').click()],
  ['goes on to another page', digitar, outraPagina],
  ['ends the application', digitar, encerrar],
  [
    'closes the window',
    digitar,
    async () => {
      // The listener is set before the window is closed, or the end of the connection could be
      // missed. With runBeforeUnload the page gets the chance to hold on to its text, and close
      // doesn't wait for the page to be gone.
      const fechou = new Promise(resolver => app.navegador.once('disconnected', resolver))
      await app.pagina.close({ runBeforeUnload: true })
      await fechou
    },
  ],
  ['goes from the column to another page', preencher, outraPagina],
  ['ends the application from the column', preencher, encerrar],
])('who %s', async (como, escrever, sair) => {
  // The texts carry the name of the case, so what an earlier case has left in the file can't pass
  // for a success.
  await escrever(`Bolo que ${como}`, `Hoje ${como}`)
  await sair()
  await expect.poll(textos).toEqual([`Bolo que ${como}`, `Hoje ${como}`])
  await reabrir()
})

test('the history has a point for each of these runs and changes, apart from what the agent did next, and returns to them', async () => {
  await digitar('Um', 'Dois')
  const file_path = join(app.dados, 'projetos/Padaria/Padaria - Copy/index.html')
  // Three scripted answers make up the turn: the agent reads the page, changes the second text and
  // ends. The test thereby gets one change by the agent after those by hand.
  modelo.roteiro.push(
    { ferramentas: [{ name: 'Read', input: { file_path } }] },
    { ferramentas: [{ name: 'Edit', input: { file_path, old_string: 'Dois', new_string: 'Três' } }] },
    { texto: 'pronto' },
  )
  await pedir(app, 'troque Dois por Três')
  await expect.poll(textos).toEqual(['Um', 'Três'])
  await botao('enviar').waitFor()
  await botao('histórico').click()
  const pontos = app.pagina.locator('.checkpoints-rotulo')
  // The newest comes first. The changes by hand aren't among these labels, as they are folded up
  // behind one button.
  const doResto = ['troque Dois por Três', 'projeto criado']
  await expect.poll(() => pontos.allInnerTexts()).toEqual(doResto)
  // Ten fits one point for each run of `digitar`, five above and one here, and one for each of the
  // four texts that `preencher` fills in: 6 + 4. Another case in the table above changes this
  // number and the texts below.
  const aMao = app.pagina.getByRole('button', { name: /^10 alterações de texto/ })
  await aMao.press('Enter')
  await expect.poll(() => pontos.filter({ hasText: /^texto alterado: / }).count()).toBe(10)
  await aMao.press('Enter')
  await app.pagina.getByRole('dialog').getByRole('button', { name: 'voltar' }).first().click()
  // Returning to before the changes drops all ten and the agent's one. Returning to after them
  // drops just the agent's, so "Três" becomes "Dois" again while "Um" stays.
  await app.pagina.getByRole('radio', { name: 'antes delas' }).check()
  await app.pagina.getByText('estas 10 alterações e 1 feita depois serão descartadas').waitFor()
  await app.pagina.getByRole('radio', { name: 'depois delas' }).check()
  await app.pagina.getByText('a alteração feita depois será descartada').waitFor()
  await botao('descartar o que veio depois').click()
  await expect.poll(textos).toEqual(['Um', 'Dois'])
  await reabrir()
})

test('a site that hangs keeps no window open', async () => {
  await digitar('Três', 'Quatro')
  const [site] = await app.vistas()
  // The endless loop starts from a timer, so evaluate can still return. Run directly, it would
  // block the page before the answer and the test would hang here.
  await site!.evaluate(
    () =>
      void setTimeout(() => {
        for (;;);
      }),
  )
  const fechar = async () => {
    const antes = Date.now()
    await app.fechar()
    return Date.now() - antes
  }
  // The first measurement closes the application with the hanging site, the second, within the
  // comparison, one just started. The limit thus follows the speed of the machine: if a plain
  // close takes 1 second, the hanging one must take less than 9, which is below the ten-second
  // wait.
  const demora = await fechar()
  await subir()
  // Normally a text that is still on its way is waited for up to ten seconds, which is too long for a window
  // that somebody closes.
  expect(demora).toBeLessThan((await fechar()) + 8_000)
  // Starts once more, so that afterAll has an application to close.
  await subir()
})
