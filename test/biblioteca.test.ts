// From the library into sites: what the person puts there, and what the agent does by itself.
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  type Aplicacao,
  abrir,
  apagar,
  conectar,
  criarSite,
  nomesRepetidos,
  pastaNova,
  pedir,
  trazerSite,
} from './apoio/aplicacao'
import { Modelo, modeloLocal } from './dubles/modelo'

/**
 * Later tests lean on this content: the heading names the section in a list, the label is looked
 * for in another site, and the single section is the first of the five that are counted.
 */
const PAGINA = `<!doctype html>
<html lang="pt-BR"><head><meta charset="utf-8"><title>Padaria</title><link rel="stylesheet" href="src/style.css"></head>
<body><main><section id="ofertas"><h1>Pão</h1><form><label for="dia">Dia</label><input id="dia"></form></section></main></body></html>`

/**
 * One application and one site serve all the tests, which run in order and build on what the
 * earlier ones left.
 */
let pasta: string
let modelo: Modelo
let app: Aplicacao
let preview: Page

// The folder has to be complete before the application opens, as it is handed over there as an
// answer and brought in as a site right after.
beforeAll(async () => {
  pasta = await pastaNova()
  const site = join(pasta, 'site')
  await mkdir(join(site, 'src'), { recursive: true })
  await writeFile(join(site, 'index.html'), PAGINA)
  await writeFile(join(site, 'src', 'style.css'), 'h1 { color: red }')
  modelo = await Modelo.subir()
  app = await abrir({ pasta, respostas: [site], env: modeloLocal(modelo) })
  await conectar(app)
  await trazerSite(app, 'Padaria')
  await botao('rodar agora').click()
  await botao('parar o site').waitFor()
  // The view is taken only when the button for stopping is there, since before that the site is
  // not running.
  preview = (await app.vistas())[0]!
})
// The application goes first, while the model it talks to still answers, and the folder last, when
// nothing writes to it any more.
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

/**
 * `exact` counts for strings only. With a regular expression, the pattern alone decides, which is
 * why those below are anchored.
 */
const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name, exact: true })
const painel = () => app.pagina.getByRole('dialog', { name: 'biblioteca' })
const botaoNoPainel = (name: string) => painel().getByRole('button', { name })

async function abrirAba(name: string): Promise<void> {
  await botao('biblioteca').click()
  await painel().getByRole('tab', { name }).click()
}

/**
 * The page in the site's working copy, not in the folder it was brought from: for Oficina,
 * projetos/Oficina/Oficina - Copy/index.html.
 */
const arquivo = (nome: string) => join(app.dados, 'projetos', nome, `${nome} - Copy`, 'index.html')

test('what the person puts into the page while the agent does the same is there as well, and looks as it should', async () => {
  const usar = (nome: string, input: Record<string, string>) => ({ name: `mcp__mivo__${nome}`, input })
  // The model's answers in order: a search, then three tools in a single answer, then the closing
  // text, whose two pieces are read on the screen as one sentence.
  modelo.roteiro.push(
    { ferramentas: [usar('buscar_componente', { termo: 'prova social' })] },
    {
      ferramentas: [
        usar('inserir_componente', { id: 'numeros-prova' }),
        usar('inserir_componente', { id: 'faq-accordion' }),
        usar('brand_kit', { cliente: '' }),
      ],
    },
    { texto: ['página ', 'montada'], demora: 500 },
  )
  await pedir(app, 'monte a página')
  // Allowed for the session, and no later step presses such a button again.
  await botao(/^permitir nesta sessão/).click()

  await abrirAba('componentes')
  await painel()
    .getByText(/^nada aqui ainda/)
    .waitFor()
  await painel().getByRole('radio', { name: 'acervo inteiro (42)' }).check()
  await painel().getByRole('searchbox').fill('preco')
  // The number in the label falls from 42 to 1 once the search has taken effect, so the click
  // below cannot meet the unfiltered list. The word typed has no cedilla, yet it has to find
  // "preços".
  await painel().getByRole('radio', { name: 'acervo inteiro (1)' }).waitFor()
  const tabela = botaoNoPainel('inserir na página tabela de preços')
  // Two clicks at once have to give two blocks, and the wait below is for the second of the two
  // notices.
  await Promise.all([tabela.click(), tabela.click()])
  await app.pagina.getByText('tabela de preços inserido').nth(1).waitFor()
  expect(await nomesRepetidos(app)).toEqual([])
  await app.pagina.keyboard.press('Escape')
  await app.pagina.getByText('página montada').waitFor()

  // The last request carries the conversation so far, and with it what the tools answered to the
  // model.
  const respostas = JSON.stringify(modelo.pedidos.at(-1)!.messages)
  for (const resposta of ['números em destaque inserido na página', 'nenhum brand kit salvo ainda'])
    expect(respostas).toContain(resposta)
  // One section from the start, two from the agent and two from the double click make five. With
  // fewer, one insertion has overwritten another.
  await expect.poll(() => preview.locator('main > section').count()).toBe(5)
  const folha = preview.locator('link[href="src/style.css"]')
  // The sheet began with a single rule, so more than nine show that the styles of the blocks were
  // written and that the preview has loaded them.
  expect(await folha.evaluate((link: HTMLLinkElement) => link.sheet?.cssRules.length)).toBeGreaterThan(9)
})

test('what exists can be taken, once, and the panel begins with the blocks among it', async () => {
  // Six requests at the same moment. The first four are taken and the last two refused, as those
  // names do not exist in those families; `abas` is asked for in two families that have it, yet is
  // listed once.
  const tomados = await app.pagina.evaluate(async () => {
    const { baixar, baixados } = window.mivo.biblioteca
    const pedidos = [
      ['abas', 'asset'],
      ['abas', 'mockup'],
      ['hero', 'skill'],
      ['magic21', 'conexao'],
      ['abas', 'modelo'],
      ['hero', 'asset'],
    ] as const
    // `Promise.all` keeps the order of the requests, whichever ends first, so each answer can be
    // held against its pair above.
    const respostas = await Promise.all(pedidos.map(([id, familia]) => baixar(id, familia)))
    return { certos: respostas.map(({ ok }) => ok), ids: (await baixados()).map(({ id }) => id).sort() }
  })
  expect(tomados).toEqual({
    certos: [true, true, true, true, false, false],
    ids: ['abas', 'hero', 'magic21'],
  })
  await abrirAba('componentes')
  // Three were taken, but only one of them counts as a component here.
  await painel().getByRole('radio', { name: 'minha biblioteca (1)' }).waitFor()
  expect(await painel().getByRole('listitem').innerText()).toContain('abas de conteúdo')
  await app.pagina.keyboard.press('Escape')
})

test("a client's identity is written down once and goes into the chat, by keyboard alone", async () => {
  const { keyboard } = app.pagina
  await abrirAba('brand kits')
  await botaoNoPainel('novo brand kit').press('Enter')
  // Typed without a click into any field, so this works only if the form takes the focus as it
  // opens.
  await keyboard.type('Padaria São João')
  await keyboard.press('Enter')
  await painel().getByRole('heading', { name: 'Padaria São João' }).waitFor()
  // The form has closed, and its place has the focus.
  for (const tecla of ['Tab', 'Enter']) await keyboard.press(tecla)
  await keyboard.type('東京')
  await botaoNoPainel('− cor').press('Enter')
  // A button that goes away with what it removed would leave the focus nowhere. One focused
  // element inside the panel shows that the keyboard can go on from there.
  expect(await painel().locator(':focus').count()).toBe(1)
  await botaoNoPainel('salvar brand kit').press('Enter')
  await painel().getByRole('heading', { name: '東京' }).waitFor()
  await botaoNoPainel('excluir 東京').press('Enter')
  await painel().getByRole('heading', { name: '東京' }).waitFor({ state: 'detached' })
  expect(await painel().locator(':focus').count()).toBe(1)

  // With 東京 gone only one identity is left, so this name fits a single button.
  await botaoNoPainel('usar neste site').press('Enter')
  await app.pagina.getByText('identidade levada para o chat').waitFor()
  const caixa = app.pagina.getByRole('textbox', { name: 'mensagem para o agente' })
  expect(await caixa.inputValue()).toMatch(
    /^Identidade visual de Padaria São João .*\n {2}cores: #cc633a, #1b1917\n/,
  )
  // The text would otherwise wait in the box as a draft for the next test.
  await caixa.fill('')
})

test('a section of one site goes into another, whose history has it', async () => {
  const { pagina } = app
  await abrirAba('blocos salvos')
  const nome = painel().getByRole('textbox', { name: 'nome do componente' })
  // The section is offered by its heading, "Pão", and not by its id, "ofertas".
  await painel().getByRole('combobox', { name: 'seção' }).selectOption('Pão')
  await nome.fill('Ofertas do dia')
  await pagina.keyboard.press('Enter')
  await painel().getByText('Ofertas do dia').waitFor()
  // The emptied field shows that the form is ready for another block.
  expect(await nome.inputValue()).toBe('')
  await pagina.keyboard.press('Escape')

  await botao('voltar para os sites').click()
  await criarSite(app, 'Oficina')
  await abrirAba('blocos salvos')
  await botaoNoPainel('inserir Ofertas do dia').click()
  await pagina.getByText('bloco inserido').waitFor()
  expect(await readFile(arquivo('Oficina'), 'utf8')).toContain('<label for="dia">Dia</label>')
  // Nothing there says who gets what visitors write.
  const caixa = pagina.getByRole('textbox', { name: 'mensagem para o agente' })
  await expect
    .poll(() => caixa.inputValue())
    .toMatch(/^Complete a seção "Ofertas do dia".*WhatsApp ou e-mail/)

  // Without its page the site has nowhere to put the block: the person must be told so, and the
  // history must keep the one insertion that worked. The last wait accepts exactly one entry, so a
  // failed attempt that was recorded would break it.
  await rm(arquivo('Oficina'))
  await abrirAba('blocos salvos')
  await botaoNoPainel('inserir Ofertas do dia').click()
  await pagina.getByText('não deu: não achei o index.html na raiz do site').waitFor()
  await pagina.keyboard.press('Escape')
  await botao('histórico').click()
  await pagina.getByRole('listitem').filter({ hasText: 'bloco inserido' }).waitFor()
})
