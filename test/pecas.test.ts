// From Mivo's own page blocks to a stranger's piece that the person takes along.
import { strToU8, zipSync } from 'fflate'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, conectar, criarSite, pastaNova } from './apoio/aplicacao'
import { type Hosts, servirHosts } from './dubles/hosts'

/**
 * Wraps a piece the way the archive holds it: markup first, then a style sheet whose opening
 * comment carries the tags. In the card below, "ingresso" stands nowhere but in that comment, so
 * the search for it succeeds only if the tags are read.
 */
const peca = (markup: string, css: string, tags: string) =>
  strToU8(`${markup}\n<style>\n/* From Uiverse.io by jane  - Tags: ${tags} */\n${css}\n</style>`)

/**
 * Fifty is two more than the 48 that a page of the list shows, which leaves exactly two cards for
 * the second page.
 */
const botoes = Array.from({ length: 50 }, (_, i) => [
  `galaxy-main/Buttons/jane_cool-cat-${i}.html`,
  peca('<button>Oi</button>', 'button { color: red }', 'neon'),
])
/**
 * Fifty buttons and one card make the 51 pieces that the screen counts later. The card's onclick
 * is there to be missing from the copied HTML, and its 500 by 300 pixels come back in the size of
 * the stage.
 */
const PACOTE = zipSync({
  ...Object.fromEntries(botoes),
  'galaxy-main/Cards/jane_red-fox-1.html': peca(
    '<div class="c" onclick="alert(1)"><label for="name">Nome</label><input id="name"></div>',
    '.c { width: 500px; height: 300px }',
    'ingresso, card',
  ),
})

/**
 * Shared by all the tests, which run in order and build on each other: the collection fetched in
 * the first is searched in the second, and the card kept in the third is looked for after the
 * restart.
 */
let pasta: string
let hosts: Hosts
let app: Aplicacao
/** The archive that the collection sends, as soon as this is settled. */
let pacote: Promise<Uint8Array | null>

beforeAll(async () => {
  pasta = await pastaNova()
  // The archive's answer waits for `pacote`, so a test holds the download open for as long as it
  // likes. A null becomes a 500 with no body.
  hosts = await servirHosts({
    'api.github.com': (_, resposta) => resposta.end(JSON.stringify([{ sha: 'a'.repeat(40) }])),
    'codeload.github.com': async (_, resposta) => {
      const corpo = await pacote
      resposta.writeHead(corpo ? 200 : 500).end(corpo)
    },
  })
  await entrar()
})
afterAll(async () => {
  await app.fechar()
  await hosts.fechar()
  await apagar(pasta)
})

/**
 * Opens the application on the same folder each time, which is how a second call finds what the
 * first one kept. The hosts must be up already, since their file goes into the environment.
 */
async function entrar() {
  app = await abrir({ pasta, env: { MIVO_HOSTS: hosts.arquivo } })
  await app.pagina.setViewportSize({ width: 1440, height: 900 })
  await conectar(app)
  await botao(/^Assets/).click()
}

/**
 * These read `app` at each call and so follow it through a restart. A `pagina` taken out of `app`
 * beforehand doesn't, and has to be taken again after `entrar`.
 */
const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name })
const cartoes = () => app.pagina.getByRole('article')
const busca = () => app.pagina.getByRole('searchbox')

test('Mivo’s own blocks are there from the start, and the collection comes when the person asks for it', async () => {
  const { pagina } = app
  await pagina.getByText('42 peças', { exact: true }).waitFor()
  await botao('filtros').click()
  // Label and count run together in the text of a button: "tudo" and "42" give "tudo42".
  expect(
    await pagina
      .getByRole('group', { name: /^o que a peça é/ })
      .getByRole('button')
      .allTextContents(),
  ).toEqual(['tudo42', 'blocos42'])
  await pagina.keyboard.press('Escape')

  // The failed download comes first, to show that the button still works for a second try.
  pacote = Promise.resolve(null)
  await botao('trazer o acervo').click()
  await pagina.getByText('não consegui baixar o acervo de peças').waitFor()

  let deixar = () => {}
  // A promise runs its function at once, so `deixar` is already the one that settles it when the
  // button is clicked.
  pacote = new Promise(pronto => (deixar = () => pronto(PACOTE)))
  await botao('trazer o acervo').click()
  await pagina.getByText('baixando o acervo — 4 MB').waitFor()
  // The download goes on while another screen is open.
  await botao('Skills').click()
  await botao(/^Assets/).click()
  await pagina.getByText('baixando o acervo — 4 MB').waitFor()
  deixar()
  await pagina.getByText('o acervo está na máquina: 51 peças').waitFor()
  expect(await botao('trazer o acervo').count()).toBe(0)
})

test('a piece is found by its type, its page and its words', async () => {
  const { pagina } = app
  await botao(/^Botões/).click()
  await pagina.getByText('50 peças · mostrando 1–48').waitFor()
  await botao('próxima ›').click()
  await pagina.getByText('mostrando 49–50').waitFor()
  expect(await cartoes().count()).toBe(2)
  await busca().fill('ingresso')
  await pagina.getByText('nenhuma peça com esse termo — tente outra palavra').waitFor()
  // A second click on the same type takes the filter off while the search stays, and the card
  // appears.
  await botao(/^Botões/).click()
  await expect.poll(() => cartoes().allInnerTexts()).toEqual([expect.stringContaining('cartão ingresso')])
})

test('a piece is kept, tried on another ground and taken along, without what could do harm', async () => {
  const { pagina } = app
  // Relies on the search left by the test before, which narrows the list to one card. Playwright
  // refuses to evaluate on a locator that matches several.
  await botao('baixar cartão ingresso').click()
  await pagina.getByRole('tab', { name: 'baixados · 1' }).waitFor()
  await expect.poll(() => cartoes().evaluate(cartao => cartao === document.activeElement)).toBe(true)

  await cartoes().getByRole('button').click()
  const detalhe = pagina.getByRole('dialog', { name: 'cartão ingresso' })
  // The piece's own 500 by 300 pixels, with room around them.
  const palco = detalhe.getByRole('region', { name: 'demonstração' })
  expect(
    await palco.evaluate(({ offsetWidth, offsetHeight }: HTMLElement) => [offsetWidth, offsetHeight]),
  ).toEqual([564, 440])
  await detalhe.getByLabel('Nome').fill('dá para testar')
  await detalhe.getByRole('button', { name: 'ver sobre preto' }).click()
  await detalhe.getByRole('button', { name: 'copiar html' }).click()
  await pagina.getByText('HTML copiado').waitFor()
  await detalhe.getByRole('button', { name: 'fechar' }).click()

  // Pasting into the search field makes the clipboard readable. The onclick and the style sheet
  // are gone from what was copied; a search field drops line breaks, so these can't be judged
  // here.
  await busca().focus()
  await pagina.keyboard.press('Control+a')
  await pagina.keyboard.press('Control+v')
  expect(await busca().inputValue()).toBe(
    '<div class="c"><label for="name">Nome</label><input id="name"></div>',
  )
})

test('what was kept and chosen is there again after a restart, goes into a site and can go', async () => {
  await app.fechar()
  await entrar()
  const { pagina } = app
  await pagina.getByRole('tab', { name: 'baixados · 1' }).click()
  const fundo = cartoes().locator('.miniatura-viva')
  // The dark ground chosen in the dialog before the restart, now behind the small picture of the
  // card.
  expect(await fundo.evaluate(caixa => getComputedStyle(caixa).backgroundColor)).toBe('rgb(13, 13, 15)')

  await criarSite(app, 'Padaria')
  await botao('biblioteca').click()
  await botao('inserir na página cartão ingresso').click()
  await pagina.getByText('cartão ingresso inserido').waitFor()
  // Read from the disk, so the insertion has to have reached the file and not just the screen.
  const site = await app.ler('projetos/Padaria/Padaria - Copy/index.html')
  expect(site).toContain('<div class="c"><label for="name">')
  await pagina.keyboard.press('Escape')
  await botao('voltar para os sites').click()
  await botao(/^Assets/).click()
  await pagina.getByRole('tab', { name: 'baixados · 1' }).click()
  await botao('tirar cartão ingresso').click()
  await pagina.getByText('nada separado ainda').waitFor()
})
