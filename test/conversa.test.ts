/*
 * Tests the conversation with the agent against a local model whose replies are scripted. A test
 * queues replies in the model's script or replaces its responder, sends a request through the
 * page, and then reads the log, the message box or the requests the model received. All tests
 * share one application and one site, so a changed budget or a renamed folder has to be put back
 * before the next test. The responder set for the failed request stays in place afterwards.
 */
import { access, rename, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, conectar, criarSite, pedir } from './apoio/aplicacao'
import { Modelo, modeloLocal } from './dubles/modelo'

let modelo: Modelo
let app: Aplicacao

beforeAll(async () => {
  modelo = await Modelo.subir()
  app = await abrir({ env: modeloLocal(modelo) })
  await conectar(app)
  await criarSite(app, 'Padaria')
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
})

const botao = (name: string) => app.pagina.getByRole('button', { name, exact: true })
const naPasta = (arquivo: string) => join(app.dados, 'projetos/Padaria/Padaria - Copy', arquivo)
const conversa = () => app.pagina.getByRole('log')
const caixa = () => app.pagina.getByRole('textbox', { name: 'mensagem para o agente' })
/** In whole pixels: while the window is zoomed, the end lies anywhere within the last one. */
const foraDaVista = () =>
  conversa().evaluate(log => Math.floor(Math.abs(log.scrollHeight - log.scrollTop - log.clientHeight)))

test('a long reply streams under the eyes of who is there, and lets go of who reads further up', async () => {
  // Three hundred separate pieces with a delay between them keep the reply streaming long enough
  // to scroll away in the middle of it.
  const linhas = Array.from({ length: 300 }, (_, i) => `linha ${i}\n`)
  const pagina = { name: 'Write', input: { file_path: naPasta('pao.html'), content: 'pão' } }
  modelo.roteiro.push({ texto: 'vou criar a página', ferramentas: [pagina] }, { texto: linhas, demora: 4 })
  await pedir(app, 'faça a página do pão')
  await conversa().getByText('linha 60', { exact: true }).waitFor()
  await expect.poll(foraDaVista).toBe(0)

  await conversa().press('PageUp')
  const seguir = botao('↓ acompanhar')
  await seguir.waitFor()
  const topo = () => conversa().evaluate(log => log.scrollTop)
  let parado = -1
  // The left side is read before the assignment on the right, so each reading is compared with the
  // previous one. Two equal readings mean the scrolling has come to rest; the starting -1 can't
  // match a scroll position.
  await expect.poll(async () => parado === (parado = await topo())).toBe(true)
  // The stream has moved on far below the reader by now, and the position compared next must still
  // be the one from before.
  await conversa().getByText('linha 290', { exact: true }).waitFor({ state: 'attached' })
  expect(await topo()).toBe(parado)
  await seguir.press('Enter')
  await botao('enviar').waitFor()
  await expect.poll(foraDaVista).toBe(0)
  // Zooming reflows the log and can leave fractions of a pixel, so the end must still be in view
  // after three changes in a row.
  for (const zoom of [110, 120, 130])
    await app.pagina.evaluate(zoom => window.mivo.ajustes.set({ zoom }), zoom)
  await expect.poll(() => app.pagina.evaluate(() => devicePixelRatio)).toBeCloseTo(1.3)
  await expect.poll(foraDaVista).toBe(0)
  expect(await seguir.count()).toBe(0)
  await botao('página 2 — pao.html').waitFor()

  // The copied text below includes this mark of seven hexadecimal digits, so it has to be there
  // before the selection is made.
  await conversa()
    .getByText(/^[0-9a-f]{7}$/)
    .waitFor()
  const copiado = await conversa().evaluate(log => {
    getSelection()?.selectAllChildren(log)
    return String(getSelection()).slice(0, 300)
  })
  // Selecting the whole log must give the parts in reading order, each on its own line, with no
  // labels or button texts in between.
  expect(copiado).toMatch(/\nvou criar a página\ncriou pao\.html [0-9a-f]{7}\nlinha 0\nlinha 1\n/)
})

test.each([30, 150, 200])(
  'the end stays in view when a card gives way to %i pixels at once',
  async altura => {
    const falta = await conversa().evaluate(async (log, altura) => {
      log.style.overflowAnchor = 'none' // Chromium's own anchor may hide the fault.
      // The timeout set within the animation frame fires after that frame's layout, so whatever
      // the page does in reaction to a size change has had its turn.
      const quadro = () => new Promise(passou => requestAnimationFrame(() => setTimeout(passou)))
      const por = (altura: number) => {
        const bloco = log.firstElementChild!.appendChild(document.createElement('div'))
        bloco.style.height = `${altura}px`
        return bloco
      }
      const cartao = por(150)
      for (let vez = 0; vez < 3; vez++) await quadro()
      // The removal cuts the scroll position back before the replacement is added in the same
      // step. Against the 150-pixel card, 30 leaves the log 120 shorter, 150 leaves its height
      // unchanged, so a comparison of heights would notice nothing, and 200 makes it 50 taller.
      cartao.remove()
      log.getBoundingClientRect() // Makes Chromium lay out the page without the card.
      const linha = por(altura)
      await quadro()
      const resposta = por(200)
      await quadro()
      const falta = log.scrollHeight - log.scrollTop - log.clientHeight
      for (const bloco of [linha, resposta]) bloco.remove()
      return falta
    }, altura)
    // Allows for a fraction of a pixel in either direction.
    expect(Math.abs(falta)).toBeLessThan(1)
  },
)

test('cards wait while the person is away, and the keyboard alone answers them one after the other', async () => {
  // Both files lie outside the site's folder, so reading them needs the person's consent, and one
  // reply asks for both at once.
  const ler = ['um', 'dois'].map(nome => ({ name: 'Read', input: { file_path: join(app.pasta, nome) } }))
  for (const { input } of ler) await writeFile(input.file_path, `segredo de ${basename(input.file_path)}`)
  modelo.roteiro.push({ ferramentas: ler }, { texto: 'li o que deu' })
  await pedir(app, 'leia os dois')
  const cartoes = conversa().getByRole('region', { name: 'ler um arquivo fora do projeto' })
  await expect.poll(() => cartoes.count()).toBe(2)
  await botao('voltar para os sites').click()
  await app.pagina.getByRole('button', { name: /^Padaria.*espera você/ }).click()
  await expect.poll(() => cartoes.count()).toBe(2)

  await cartoes
    .filter({ hasText: join(app.pasta, 'um') })
    .getByRole('button', { name: 'confirmar' })
    .press('Enter')
  expect(await cartoes.count()).toBe(1)
  // Right after an answer the next card has the focus, but none of its buttons: the first key does nothing.
  for (const tecla of ['Enter', 'Tab', 'Tab', 'Enter']) await app.pagina.keyboard.press(tecla)
  await conversa().getByText('li o que deu', { exact: true }).waitFor()
  expect(await caixa().evaluate(campo => campo === document.activeElement)).toBe(true)
  const lido = JSON.stringify(modelo.pedidos.at(-1)?.messages)
  expect(['um', 'dois'].map(nome => lido.includes(`segredo de ${nome}`))).toEqual([true, false])
})

test('a request that comes to nothing is back in the box, wherever the person is, and is done once', async () => {
  const { pagina } = app
  const teto = (budgetUsd: number | null) =>
    pagina.evaluate(async budgetUsd => {
      const [site] = await window.mivo.projects.list()
      await window.mivo.settings.set(site!.id, { budgetUsd })
    }, budgetUsd)
  // A limit this small makes the application refuse the request, which must leave the text in the
  // box.
  await teto(0.0001)
  await pedir(app, 'ponha o preço do café')
  await conversa()
    .getByText('o teto de gasto deste projeto foi atingido. ajuste no painel "projeto"')
    .waitFor()
  expect(await caixa().inputValue()).toBe('ponha o preço do café')

  await teto(null)
  modelo.pedidos.length = 0
  modelo.responder = () => ({ erro: { status: 529 } })
  await caixa().press('Enter')
  // Leaves the site while the request is failing, so the text has to be restored even though its
  // box isn't on the screen.
  await botao('voltar para os sites').click()
  await pagina.getByRole('button', { name: /^Padaria.*abrir/ }).click()
  await conversa().getByText('o Claude está sobrecarregado').waitFor()
  expect(await caixa().inputValue()).toBe('ponha o preço do café')

  modelo.responder = () => ({ texto: 'preços postos' })
  // Sends what was put back without typing it again. The box must be empty afterwards, or the same
  // request could be sent twice.
  await caixa().press('Enter')
  await conversa().getByText('preços postos').waitFor()
  expect(await caixa().inputValue()).toBe('')
})

test('a text that is too long is back in the box', async () => {
  // Gives 100,003 characters: 25,001 times four, less the final space. Without that space the
  // comparison with the box doesn't depend on whether the text is trimmed on its way.
  const texto = 'pão '.repeat(25_001).trim()
  await pedir(app, texto)
  await app.pagina.getByText('a mensagem é longa demais').waitFor()
  expect(await caixa().inputValue()).toBe(texto)
  expect(await conversa().innerText()).not.toContain(texto)
  await botao('enviar').waitFor()
})

test('a request for a site whose folder has gone is back in the box, and makes no new folder', async () => {
  const projeto = join(app.dados, 'projetos/Padaria')
  await rename(projeto, `${projeto} mudou`)
  await pedir(app, 'outra cor')
  // After a click on the notice, the person goes on writing.
  await app.pagina.getByText('a pasta deste site mudou de lugar').click()
  // Typed without clicking the box, so the text must continue at its end even after the click on
  // the notice.
  await app.pagina.keyboard.type(' e outra letra')
  expect(await caixa().inputValue()).toBe('outra cor e outra letra')
  // Checked before the folder is moved back, since afterwards the path exists again in any case.
  await expect(access(projeto)).rejects.toThrow()
  await rename(`${projeto} mudou`, projeto)
})
