/*
 * Drives one running application through its home screen, from making, finding and removing a site
 * to bringing one in from the disk and losing the Claude login. The tests share the window and the
 * data folder that beforeAll prepares, so their order counts: the first three end back on the list
 * of sites, where the next one begins. The queued folder picker answers are used up by the third
 * test. The last test deletes the login, so whatever needs it has to run earlier.
 */
import { access, mkdir, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, pastaNova, sobOsAvisos, trazerSite } from './apoio/aplicacao'

let pasta: string
let app: Aplicacao

/** Signed in, without any site. The first native picker is cancelled; then come an empty folder and a client's. */
beforeAll(async () => {
  // Must come first, because escrever resolves its paths against this folder.
  pasta = await pastaNova()
  await escrever('claude/.credentials.json', '{}')
  await escrever('claude/.claude.json', '{"oauthAccount":{"displayName":"Marina"}}')
  // The page lies one level below the folder that the picker returns, so finding it takes a search
  // further down.
  await escrever('cliente/entrega/index.html', '<h1>Oficina do Tonho</h1>')
  const janela = { largura: 1024, altura: 680, x: null, y: null, maximizada: false }
  await escrever('dados/layout.json', JSON.stringify({ janela }))
  const [vazia, cliente] = [join(pasta, 'vazia'), join(pasta, 'cliente')]
  await mkdir(vazia)
  app = await abrir({ pasta, respostas: [null, vazia, cliente] })
})
afterAll(async () => {
  // Closed before the deletion, since the application keeps its data in that folder.
  await app.fechar()
  await apagar(pasta)
})

async function escrever(arquivo: string, texto: string): Promise<void> {
  await mkdir(dirname(join(pasta, arquivo)), { recursive: true })
  await writeFile(join(pasta, arquivo), texto)
}

const PONTO = 'R0lGODlhAQABAIAAAP///wAAACwAAAAAAQABAAACAkQBADs='

/**
 * Fills the input directly, so no answer of the native picker is used up. Name and type stay the
 * same for good and bad files, which leaves the bytes to decide.
 */
const escolherLogo = (buffer: Buffer) =>
  app.pagina.locator('input[type=file]').setInputFiles({ name: 'logo.gif', mimeType: 'image/gif', buffer })

/**
 * A string matches any part of the name, whatever its case; the anchored patterns are for names
 * that begin or contain one another, such as "novo site" and "novo site pasta vazia".
 */
const botao = (nome: string | RegExp) => app.pagina.getByRole('button', { name: nome })
const avisos = () => app.pagina.getByTitle('dispensar')
/** Waits for a notice and sends it away. */
const aviso = (texto: string) => avisos().getByText(texto).click()
const comFoco = () => app.pagina.evaluate(() => document.activeElement?.textContent)

test('a new site is made, found again and forgotten with the keyboard, and its folder stays', async () => {
  const { pagina } = app
  const zoom = (zoom: number) =>
    pagina.evaluate(async zoom => {
      // The settings are set as a whole, so the current ones are read and spread first to change
      // the zoom alone.
      await window.mivo.ajustes.set({ ...(await window.mivo.ajustes.ler()), zoom })
    }, zoom)
  await pagina.getByRole('heading', { name: 'Olá, Marina Meus sites' }).waitFor()
  await zoom(160) // With this zoom, a dialog leaves little room.
  await botao(/^novo site pasta vazia/).press('Enter')
  const nome = 'Sorveteria Cajuína e Picolés Artesanais da Praia do Futuro'
  // Typed without clicking a field, so the dialog itself must have put the focus there. The spaces
  // around the name must not reach the folder, which is looked up at the end without them.
  await pagina.keyboard.type(`  ${nome} `)
  await escolherLogo(Buffer.from(PONTO, 'base64'))
  await escolherLogo(Buffer.alloc(3))
  await aviso('não deu para ler essa imagem')
  // One byte above the limit: 4 × 1024 × 1024 + 1 = 4194305.
  await escolherLogo(Buffer.alloc(4 * 1024 * 1024 + 1))
  // Waited for but not dismissed yet, because the next check needs the notice on the screen.
  await avisos().getByText('a logo passa de 4 MB').waitFor()
  await expect.poll(() => sobOsAvisos(app)).toEqual([])
  await aviso('a logo passa de 4 MB')
  await botao('criar uma pasta nova').press('Enter')
  await botao('voltar para os sites').press('Enter')
  await expect.poll(comFoco).toContain('Sorveteria Cajuína')
  // Still the first picture: neither of the two refused files has replaced it.
  expect(await pagina.locator('li img').getAttribute('src')).toBe(`data:image/gif;base64,${PONTO}`)
  await botao('abrir site').first().press('Enter')
  const { x, width } = (await pagina.getByRole('dialog').boundingBox())!
  expect(x + width).toBeLessThan(await pagina.evaluate(() => innerWidth))
  await botao('cancelar').press('Enter')
  expect(await comFoco()).toBe('abrir site')
  await zoom(100)

  const busca = pagina.getByRole('searchbox')
  await busca.fill('padaria')
  await pagina.getByText('nenhum projeto com esse nome.').waitFor()
  // Finds "Cajuína" although the case differs and there are spaces around the text.
  await busca.fill(' CAJU ')
  // Tab moves from the site's own button to the next control, which Space then presses; this
  // depends on the order of the two in the page.
  await botao(/^Sorveteria Cajuína/).press('Tab')
  await pagina.keyboard.press('Space')
  await pagina.getByRole('dialog').getByRole('button', { name: 'tirar do Mivo' }).press('Enter')
  await aviso(`${nome} saiu do Mivo — a pasta continua no disco`)
  expect(await comFoco()).toContain('novo site')
  await botao('limpar a busca').click()
  // Counted after the search is cleared, as a filter could hide the site just as well.
  expect(await botao(/^Sorveteria.*abrir/).count()).toBe(0)
  await access(join(app.dados, 'projetos', nome))
})

test('who double-clicks gets what one click gives', async () => {
  const { pagina } = app
  const duploClique = async (nome: string | RegExp) => {
    const { x, y, width, height } = (await botao(nome).boundingBox())!
    // Both clicks go to the point where the button was, so the second one hits whatever the first
    // has put there.
    await pagina.mouse.dblclick(x + width / 2, y + height / 2, { delay: 60 })
  }
  await duploClique('Tema claro')
  // Had both clicks switched the theme, the button would be called "Tema claro" again.
  await botao('Tema escuro').waitFor()
  await duploClique(/^novo site$/)
  await pagina.keyboard.type('Ateliê')
  await duploClique('criar uma pasta nova')
  await botao('voltar para os sites').click()
  await duploClique(/^Ateliê/)
  await expect
    .poll(() => pagina.getByRole('textbox', { name: 'mensagem' }).evaluate(caixa => caixa.matches(':focus')))
    .toBe(true)
  await botao('voltar para os sites').click()
})

test('a site is brought in from a folder that holds it deeper down', async () => {
  const { pagina } = app
  // Not awaited here: the observer has to be in place before the site is brought in, and its
  // promise settles only during that work.
  const enquantoTraz = pagina.evaluate(
    () =>
      new Promise(visto => {
        const olhar = () => {
          const [girando, fechado] = ['[aria-busy]', ':disabled'].map(
            estado => document.querySelector(`.palco-botoes ${estado}`)?.textContent,
          )
          // A promise settles once, so the first busy moment is the one that is kept, whatever
          // later changes call this again.
          if (girando) visto({ girando, fechado })
        }
        new MutationObserver(olhar).observe(document.body, { subtree: true, childList: true })
      }),
  )
  await trazerSite(app, 'Oficina')
  expect(await enquantoTraz).toEqual({ girando: 'abrir site', fechado: 'novo site' })
  await expect.poll(() => pagina.locator('[aria-busy]').count()).toBe(0)
  // A cancelled picker is no error and leaves no notice.
  await expect.poll(() => avisos().count()).toBe(0)

  // The name is still there, after the picker was cancelled as after a folder that was refused.
  await botao('escolher uma pasta').click()
  await aviso('não achei nenhuma página HTML nesta pasta')
  await botao('escolher uma pasta').click()
  await aviso(`achei o site em ${join(pasta, 'cliente', 'entrega')}`)
  await botao('voltar para os sites').click()
  await botao(/^Oficina.*site existente/).waitFor()
})

test('without Claude a site from the disk says what is missing, and the welcome screen shows', async () => {
  // Takes the credentials away while the application runs, so it has to notice this without a
  // restart.
  await rm(join(pasta, 'claude'), { recursive: true })
  await botao(/^abrir site pasta de deploy/).click()
  await app.pagina.keyboard.type('Padaria')
  await botao('escolher uma página').click()
  await aviso('conecte o Claude para trazer um site')
  await app.pagina.getByText('A nova forma de criar sites').waitFor()
})
