// What the tools panel does in the open site: commands that the person types, photos from their machine, and what a client
// says of it.
import { existsSync } from 'node:fs'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { devices } from 'playwright-core'
import sharp from 'sharp'
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from 'vitest'
import { type Aplicacao, abrir, conectar, criarSite, nomesRepetidos, pedir } from './apoio/aplicacao'
import { abrirNavegador } from './apoio/navegador'
import { Modelo, modeloLocal } from './dubles/modelo'

let modelo: Modelo
let app: Aplicacao

beforeAll(async () => {
  // The model comes first, because the application gets it through its environment when it starts.
  // The tests then share this one application and the site Padaria.
  modelo = await Modelo.subir()
  app = await abrir({ env: modeloLocal(modelo) })
  await conectar(app)
  await criarSite(app, 'Padaria')
})
// Each `abrirAba` begins at the button in the page, so whatever panel a test leaves open is closed
// before the next one.
afterEach(() => app.pagina.keyboard.press('Escape'))
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
})

const painel = () => app.pagina.getByRole('dialog', { name: 'ferramentas' })
async function abrirAba(name: string): Promise<void> {
  // `exact` matters because a name otherwise matches as a part of longer ones.
  await app.pagina.getByRole('button', { name: 'ferramentas', exact: true }).click()
  await painel().getByRole('tab', { name }).click()
}
const noPainel = (name: string) => painel().getByRole('textbox', { name })
/**
 * Paths are in the working copy, `Padaria - Copy`, which is where commands run and photos land.
 */
const naPasta = (arquivo: string) => join(app.dados, 'projetos/Padaria/Padaria - Copy', arquivo)

test('a typed command waits for its card, which the panel and the chat answer alike', async () => {
  const { pagina } = app
  const { keyboard } = pagina
  const comando = noPainel('comando')
  const saida = painel().getByRole('region', { name: 'saída' })
  const confirmar = { name: 'confirmar rodar no terminal' }
  await abrirAba('terminal')
  await comando.fill('echo oi')
  await keyboard.press('Enter')
  // Without a conversation the command is refused in the output. That is why the next steps first
  // have the model say something in the chat.
  await saida.getByText('abra uma conversa no projeto antes').waitFor()
  await keyboard.press('Escape')
  // The answer is put in the script before the question is sent, so that it is there when the
  // application asks the model for it.
  modelo.roteiro.push({ texto: 'bom dia' })
  await pedir(app, 'oi')
  await pagina.getByText('bom dia').waitFor()

  await abrirAba('terminal')
  await comando.fill('echo feito > feito.txt')
  await keyboard.press('Enter')
  await painel().getByRole('button', confirmar).waitFor()
  // The card has the focus, but none of its buttons: a key that is still held down answers nothing.
  for (const tecla of ['Enter', 'Tab', 'Tab', 'Enter']) await keyboard.press(tecla)
  // One word proves both halves of the key sequence. Had the first Enter reached a button that
  // confirms, the command would have run; only after two Tabs does the second Enter press
  // something, and that is the refusal.
  await saida.getByText('cancelado').waitFor()

  // After the card is answered, the focus is back in the field.
  await keyboard.type('echo feito > feito.txt && echo pronto')
  await keyboard.press('Enter')
  await painel().getByRole('button', confirmar).waitFor()
  // Checked while the card is still open: neither the cancelled command nor the waiting one may
  // have written the file. Both name the same `feito.txt`, so one look covers the two.
  expect(existsSync(naPasta('feito.txt'))).toBe(false)
  // Closing the panel doesn't answer the card. It goes on waiting in the chat, where the next line
  // confirms it.
  await keyboard.press('Escape')
  await pagina.getByRole('log').getByRole('button', confirmar).click()
  await pagina.getByText('a saída está nas ferramentas de Padaria').waitFor()
  expect(existsSync(naPasta('feito.txt'))).toBe(true)
  await abrirAba('terminal')
  // The output outlives the closing of the panel: first the refusal, then a blank line, the
  // command on one line after `>`, and `pronto` as the very last thing. The first `echo` went to
  // the file, so it must not show up here.
  expect(await saida.innerText()).toMatch(/cancelado\n\n> echo feito .*\npronto$/)

  // 5 characters times 500 make 2500, which is over the limit. The refused text has to be back in
  // the field so that the person can shorten it; the poll allows for its return after the message.
  await comando.fill('echo '.repeat(500))
  await keyboard.press('Enter')
  await saida.getByText('o comando não rodou: é longo demais').waitFor()
  await expect.poll(() => comando.inputValue()).toMatch(/^echo echo/)
})

test('photos go into the folder that the panel names and come out as WebP, and what is none is told by name', async () => {
  await abrirAba('fotos')
  // 500 pixels wide, so that a version 400 wide, which is looked for at the end, is a real
  // reduction.
  const parede = sharp({ create: { width: 500, height: 300, channels: 3, background: '#c63' } })
  const foto = await parede.jpeg().toBuffer()
  await noPainel('pasta das fotos').fill('fotos/loja')
  // Four cases share the same JPEG bytes. The first is whole; the second is refused for its type,
  // although its content is a picture; the third lacks only the two bytes of the end marker and
  // still counts as a photo; the fourth stops after 100 bytes and is damaged. That leaves two for
  // the count in the message below.
  await painel()
    .locator('input[type=file]')
    .setInputFiles([
      { name: 'Pão (2).JPG', mimeType: 'image/jpeg', buffer: foto },
      { name: 'contrato.pdf', mimeType: 'application/pdf', buffer: foto },
      { name: 'sem-fim.jpg', mimeType: 'image/jpeg', buffer: foto.subarray(0, -2) },
      { name: 'resto.jpg', mimeType: 'image/jpeg', buffer: foto.subarray(0, 100) },
    ])
  await app.pagina.getByText('resto.jpg: a imagem está danificada').waitFor()
  await app.pagina.getByText('contrato.pdf: .pdf não é um tipo aceito').waitFor()
  await app.pagina.getByText('2 arquivos enviados para fotos/loja').waitFor()
  // The original keeps its bytes and its capital extension, and only the name is made plain: `Pão
  // (2).JPG` loses the accent, and the space with the bracket becomes one dash, as does the
  // closing bracket.
  expect(await readFile(naPasta('fotos/loja/Pao-2-.JPG'))).toEqual(foto)
  expect(existsSync(naPasta('fotos/loja/contrato.pdf'))).toBe(false)
  await painel().getByRole('button', { name: 'usar no site' }).waitFor()
  // The name for the site goes further: lower case, no dash left at the end, then the width, so
  // `Pao-2-.JPG` gives `pao-2-400.webp`.
  expect(existsSync(naPasta('public/img/pao-2-400.webp'))).toBe(true)
  expect(await nomesRepetidos(app)).toEqual([])
})

/** A development server that needs no packages. */
const SERVIDOR = `import { createServer } from 'node:http'
const porta = process.argv[process.argv.indexOf('--port') + 1]
const atender = (_, resposta) => resposta.setHeader('content-type', 'text/html').end('<h1>Padaria</h1>')
createServer(atender).listen(porta, '127.0.0.1', () => console.log('http://127.0.0.1:' + porta))`

test('what a client says on their phone waits for the person, who sends it to Claude once', async () => {
  const { pagina } = app
  await mkdir(naPasta('node_modules'), { recursive: true })
  await writeFile(naPasta('servidor.mjs'), SERVIDOR)
  // The package names vite, but its `dev` script starts the plain file above with node. That file
  // takes its port from the argument after `--port` and prints its address once it listens.
  const pacote = { scripts: { dev: 'node servidor.mjs' }, devDependencies: { vite: '*' } }
  await writeFile(naPasta('package.json'), JSON.stringify(pacote))
  await pagina.getByRole('button', { name: 'rodar agora' }).click()
  await pagina.getByRole('button', { name: 'parar o site' }).waitFor()

  await abrirAba('link de aprovação')
  await painel().getByRole('button', { name: 'gerar link de aprovação' }).click()
  const link = await painel()
    .getByText(/^http:/)
    .innerText()
  const navegador = await abrirNavegador()
  // Registered right after the start, so the browser is closed even if a later step fails.
  onTestFinished(() => navegador.close())
  const celular = await navegador.newPage(devices['Galaxy S8'])
  await celular.goto(link)
  async function comentar(texto: string): Promise<void> {
    // The site lies in a frame and the comment field outside it: a tap on the heading inside picks
    // what the comment is about, and the rest happens in the page around it.
    await celular.frameLocator('iframe').getByRole('heading', { name: 'Padaria' }).tap()
    await celular.getByPlaceholder('o que mudar aqui?').fill(texto)
    await celular.getByRole('button', { name: 'enviar' }).tap()
    await celular.getByText('comentário enviado').waitFor()
  }

  await comentar('maior')
  await painel().getByText('comentários do cliente (1)').waitFor()
  await painel().getByText('h1 “Padaria”').waitFor()
  await painel().getByRole('button', { name: 'mandar tudo para o agente' }).click()
  const caixa = pagina.getByRole('textbox', { name: 'mensagem para o agente' })
  // The button only fills the message box. Nothing goes out until the person presses Enter, so the
  // model's answer can still be added to the script after this check.
  await expect.poll(() => caixa.inputValue()).toMatch(/1\. em h1 “Padaria”: maior$/)
  modelo.roteiro.push({ texto: 'ficou maior' })
  await pagina.keyboard.press('Enter')
  await pagina.getByText('ficou maior').waitFor()
  expect(JSON.stringify(modelo.pedidos)).toContain('1. em h1 “Padaria”: maior')

  // The client goes on while the person is busy elsewhere. What Claude has got already isn't sent again.
  await comentar('azul')
  await pagina.getByText('o cliente comentou. veja nas ferramentas de Padaria').waitFor()
  // Two comments have come in, but the badge says 1: those already sent to the agent no longer
  // count.
  await pagina.getByRole('button', { name: 'ferramentas', description: '1 comentário do cliente' }).waitFor()
  await abrirAba('link de aprovação')
  await painel().getByText('já tratados (1)').waitFor()
  await painel().getByRole('button', { name: 'mandar tudo para o agente' }).click()
  // Numbering starts again at 1 and the text ends there. Had `maior` been taken along once more,
  // `azul` would be number 2.
  await expect.poll(() => caixa.inputValue()).toMatch(/\n\n1\. em h1 “Padaria”: azul$/)

  // Whoever comes back finds the site on air, and the link where it can be turned off.
  await pagina.getByRole('button', { name: 'voltar para os sites' }).click()
  await pagina.getByRole('button', { name: /^Padaria.*abrir/ }).click()
  await pagina.getByRole('button', { name: 'parar o site' }).waitFor()
  await abrirAba('link de aprovação')
  await painel().getByRole('button', { name: 'desligar link' }).click()
  await painel().getByRole('button', { name: 'gerar link de aprovação' }).waitFor()
  // `fetch` rejects when no connection comes about, not for an error status, so this shows that
  // nothing answers at the link any more, not even with a refusal.
  await expect(fetch(link)).rejects.toThrow()
})
