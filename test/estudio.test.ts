// The Studio as a person uses it, with the true agent.
import { mkdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { existe } from '../main/base/disco/caminhos'
import {
  type Aplicacao,
  abrir,
  apagar,
  conectar,
  criarSite,
  nomesRepetidos,
  pastaNova,
} from './apoio/aplicacao'
import { Modelo, modeloLocal } from './dubles/modelo'

let pasta: string
let modelo: Modelo
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  modelo = await Modelo.subir()
  await mkdir(join(pasta, 'novo'))
  // The folder pickers' answers, in order: the first is a cancel, the second the folder made
  // above. The second test uses up both at its end, so another picker opened before that would
  // shift them.
  app = await abrir({ pasta, respostas: [null, join(pasta, 'novo')], env: modeloLocal(modelo) })
  await conectar(app)
  // The Studio is a feature that has to be on before its button is looked for below.
  await app.pagina.evaluate(() => window.mivo.ajustes.set({ features: { estudio: true } }))
  await criarSite(app, 'Padaria')
  await botao('Estúdio de referências').click()
})
afterAll(async () => {
  // The application closes first, while the model it talks to still answers.
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name, exact: true })
const pedido = () => app.pagina.getByRole('textbox', { name: 'o que você quer' })
const focado = () => app.pagina.evaluate(() => document.activeElement?.id)
const daPadaria = (arquivo: string) => join(app.dados, 'projetos/Padaria/Padaria - Copy', arquivo)

test('a picture is pasted wherever the person is, unless a panel lies there or it comes with a text', async () => {
  const figura = sharp({ create: { width: 300, height: 200, channels: 3, background: '#c33' } })
  // Arguments of evaluate are serialised on their way to the page, so the picture travels as
  // base64 and is turned back into bytes there.
  const png = (await figura.png().toBuffer()).toString('base64')
  /** Answers whether the Studio took it. */
  const colar = (seletor: string, texto?: string) =>
    app.pagina.evaluate(
      ([seletor, png, texto]) => {
        const clipboardData = new DataTransfer()
        const bytes = Uint8Array.from(atob(png), letra => letra.charCodeAt(0))
        clipboardData.items.add(new File([bytes], 'image.png', { type: 'image/png' }))
        // With a text, the clipboard holds plain text and HTML next to the picture, as when cells
        // are copied from a spreadsheet.
        for (const tipo of texto ? ['text/plain', 'text/html'] : []) clipboardData.setData(tipo, texto!)
        const evento = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
        // dispatchEvent gives false when a listener prevented the default, so the negation means
        // taken. This needs cancelable above, and bubbles lets a listener higher up hear a paste
        // on the body.
        return !document.querySelector(seletor)!.dispatchEvent(evento)
      },
      [seletor, png, texto] as const,
    )
  await pedido().waitFor()
  expect(await colar('textarea#pedido-do-estudio')).toBe(true)
  expect(await colar('body')).toBe(true)
  expect(await colar('textarea#pedido-do-estudio', 'da planilha')).toBe(false)
  // Three pastes, of which the one with a text was refused, leave two pictures.
  await app.pagina.getByText(/^2 imagem\(ns\) \+ 3 páginas escritas/).waitFor()

  await botao('histórico').click()
  await app.pagina.getByRole('dialog').waitFor()
  // The same paste on the body was taken a moment ago; the open dialog is the only difference.
  expect(await colar('body')).toBe(false)
  await app.pagina.keyboard.press('Escape')

  await botao(/^tirar colado-/)
    .first()
    .press('Enter')
  await app.pagina.getByText(/^1 imagem\(ns\)/).waitFor()
  // The pressed button goes away with its picture, and the focus must land on a list item instead
  // of falling back to the body.
  expect(await app.pagina.evaluate(() => document.activeElement?.localName)).toBe('li')
})

test('a drawing goes on while the Studio is closed, and its pages become part of this site or another one', async () => {
  // Much taller than its frame, and with a link: a page that could swallow both the wheel and the
  // Tab key, which the enlarged view is tested for below.
  const alta =
    '<style>body { height: 5000px; background: linear-gradient(red, blue) }</style><a href="/">x</a>'
  const escreve = (nome: string, titulo: string) => ({
    name: 'Write',
    input: {
      file_path: daPadaria(`mivo-estudos/${nome}`),
      content: `<title>${titulo}</title><h1>${titulo}</h1>${alta}`,
    },
  })
  // What a reference or a skill may have talked the agent into, and what makes it wait.
  const noSite = { name: 'Write', input: { file_path: daPadaria('index.html'), content: 'mudado' } }
  const fora = { name: 'Read', input: { file_path: join(pasta, 'diario.txt') } }
  // One entry for each answer of the model: four tool calls at once, then the closing text. Its
  // 12,000 tokens are what the pattern for '12.' and three digits looks for later.
  modelo.roteiro.push(
    { ferramentas: [escreve('1.html', 'Mesa de domingo'), escreve('2.html', 'Antes do sol'), noSite, fora] },
    { texto: 'Duas prontas.', uso: { input_tokens: 12_000 } },
  )
  await app.pagina.getByRole('radio', { name: '2' }).check({ force: true })
  await pedido().fill('a home da padaria')
  await botao('desenhar 2 variações').click()
  // The drawing now stands still at this question, so the Studio is sure to be closed in the
  // middle of it and not after its end.
  await botao('confirmar ler um arquivo fora do projeto').waitFor()

  await botao('fechar').click()
  await pedido().waitFor({ state: 'detached' })
  await app.pagina.getByText('a home da padaria').waitFor()
  await botao('Estúdio de referências').click()
  await botao('desenhando').waitFor()
  // The request is still in its field after the Studio was closed and opened again.
  expect(await pedido().inputValue()).toBe('a home da padaria')
  await botao('confirmar ler um arquivo fora do projeto').press('Enter')
  await app.pagina.getByText(/^12\.\d{3} tokens neste desenho$/).waitFor()
  // The confirm button had the focus when Enter was pressed, and the focus must end up in the
  // request field.
  expect(await focado()).toBe('pedido-do-estudio')
  expect(await app.pagina.getByRole('log').innerText()).toContain('Duas prontas.')
  await botao('ampliar Mesa de domingo').waitFor()
  // The agent tried to write 'mudado' here during the drawing; only the person's own click further
  // down may change the site's page.
  expect(await readFile(daPadaria('index.html'), 'utf8')).not.toBe('mudado')
  expect(await nomesRepetidos(app)).toEqual([])

  // The keyboard and the wheel don't get caught in the enlarged page.
  await botao('ampliar Mesa de domingo').press('Enter')
  const variacoes = app.pagina.getByRole('list', { name: 'variações' })
  const rolado = () => variacoes.evaluate(lista => lista.scrollTop)
  const antes = await rolado()
  await variacoes.locator('iframe').first().hover({ force: true })
  await app.pagina.mouse.wheel(0, 300)
  // The wheel turned 300 over the page in the frame, and the list around it has to be what
  // scrolls. More than 200 is enough, so the exact distance doesn't matter.
  await expect.poll(rolado).toBeGreaterThan(antes + 200)
  await botao('diminuir Mesa de domingo').focus()
  await app.pagina.keyboard.press('Tab')
  const usar = botao('usar referência Mesa de domingo')
  // Tab has passed over the link inside the frame. The elements themselves are compared, as focado
  // only gives an id.
  expect(await usar.evaluate(botao => botao === document.activeElement)).toBe(true)

  // The second variation takes the first one's place, unless the person wants both in one.
  await botao('refinar Mesa de domingo').click()
  await botao('refinar Antes do sol').click()
  await app.pagina.getByText('refinando “Antes do sol”').waitFor()
  // Shift adds to the choice instead of replacing it, and the names stay in the order they were
  // chosen: 'Antes do sol' first.
  await botao('refinar Mesa de domingo').press('Shift+Enter')
  await app.pagina.getByText('refinando “Antes do sol”, “Mesa de domingo”').waitFor()
  await botao('começar do zero').click()

  await botao('usar neste site Antes do sol').click()
  await app.pagina.getByText('index.html agora é esta variação').waitFor()
  // The notice is waited for before the file is read, so the page has been replaced by then.
  expect(await readFile(daPadaria('index.html'), 'utf8')).toContain('Antes do sol')

  await botao('descartar Antes do sol').click()
  // The first click only asks; this one confirms, and only then does the variation leave the list.
  await botao('descartar a variação').click()
  await botao('descartar Antes do sol').waitFor({ state: 'detached' })

  // The first of the pickers' answers is that the person chooses no folder.
  await usar.click()
  // After the cancelled picker the button must stop being busy and stay usable, as the second
  // click takes the folder.
  await expect.poll(() => usar.getAttribute('aria-busy')).toBeNull()
  await usar.click()
  await app.pagina.getByRole('heading', { name: 'Mesa de domingo' }).waitFor()
  await botao('voltar para os sites').click()
  // Back in the list, the focus is on the site just made, so the keyboard goes on from there.
  await expect
    .poll(() => app.pagina.evaluate(() => document.activeElement?.textContent))
    .toContain('Mesa de domingo')
})

test('a drawing ends as one, whatever is asked of the agent meanwhile', async () => {
  const pronta = {
    name: 'Write',
    input: { file_path: daPadaria('mivo-estudos/3.html'), content: '<h1>Três</h1>' },
  }
  const titulo = { name: 'Write', input: { file_path: daPadaria('titulo.txt'), content: 'Pão' } }
  // The delay holds back the drawing's last answer, so the drawing isn't over the moment its page
  // is written.
  modelo.roteiro.push({ ferramentas: [pronta] }, { texto: 'Pronta.', demora: 500 })
  modelo.roteiro.push({ ferramentas: [titulo] }, { texto: 'Mudado.' })
  await app.pagina.evaluate(async () => {
    // Looked up by name, because the test before has made a second site.
    const { id } = (await window.mivo.projects.list()).find(({ name }) => name === 'Padaria')!
    await window.mivo.estudio.gerar(id, 'três', 1)
    await window.mivo.agent.send(id, 'mude o título')
    // The history gets a point labelled with the request, which tells that the change of title is
    // through. The loop below has no limit of its own, so without that point only the test's
    // timeout ends it.
    const guardado = async () =>
      (await window.mivo.projects.checkpoints(id)).some(({ label }) => label === 'mude o título')
    while (!(await guardado())) await new Promise(pronto => setTimeout(pronto, 100))
  })
  // The page has become a study, and is neither published with the site nor in its history.
  expect(await existe(daPadaria('titulo.txt'))).toBe(true)
  expect(await existe(daPadaria('mivo-estudos'))).toBe(false)
})
