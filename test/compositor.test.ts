/*
 * Drives the running application through its page to check the controls around the message box:
 * model and strength, the command menu and the context panel. One application and one site,
 * Padaria, serve all the tests. The first test closes and reopens the application on the same
 * folder and then enters the site again, which is where the later tests begin. The helpers look up
 * the current application at each call, so they go on working after that restart.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, conectar, criarSite, pastaNova } from './apoio/aplicacao'
import { KEYRING } from './dubles/desktop'

let pasta: string
let app: Aplicacao

/**
 * Used for the first start and for the restart. Both use the same folder, without which the second
 * start would have no earlier choices to find.
 */
const iniciar = async () => {
  app = await abrir({ pasta, programas: { 'secret-tool': KEYRING } })
}

beforeAll(async () => {
  pasta = await pastaNova()
  await iniciar()
  await conectar(app)
  await criarSite(app, 'Padaria')
})
afterAll(async () => {
  await app.fechar()
  await apagar(pasta)
})

const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name })
const modelo = () => app.pagina.getByRole('button', { description: 'modelo do agente' })
const forca = () => app.pagina.getByRole('slider', { name: 'força do agente' })
const caixa = () => app.pagina.getByRole('textbox', { name: 'mensagem para o agente' })
const tecla = (qual: string) => app.pagina.keyboard.press(qual)
/**
 * The comparison runs inside the page, since document.activeElement exists there and not in the
 * test process.
 */
const temFoco = (alvo: ReturnType<typeof botao>) => alvo.evaluate(este => este === document.activeElement)

test('model and strength are chosen with the keyboard alone, and there again after a restart', async () => {
  // Focus is set directly rather than by a click, so that opening the list, moving in it and
  // choosing are all done by keys.
  await modelo().focus()
  await tecla('Enter')
  await tecla('ArrowDown')
  await tecla('Enter')
  await expect.poll(() => modelo().innerText()).toBe('Opus 5')
  expect(await temFoco(modelo())).toBe(true)
  await forca().press('ArrowRight')
  // Waiting for the new strength to be shown keeps the application from being closed before the
  // change has arrived.
  await app.pagina.getByText('(High · 8.5 k/volta −21%)').waitFor()

  await app.fechar()
  await iniciar()
  await botao(/^Padaria/).click()
  await expect.poll(() => modelo().innerText()).toBe('Opus 5')
  expect(await forca().getAttribute('aria-valuetext')).toMatch(/^High — /)
})

test('a command is put below what the person has written, for them to complete and send', async () => {
  await caixa().fill('bom dia')
  await botao('comandos').click()
  await app.pagina.getByRole('menuitem', { name: 'trocar o texto' }).click()
  // Nothing clicks the box first, so the text lands there only if choosing the command has put the
  // focus in the box with the caret at the end.
  await app.pagina.keyboard.type('pães')
  expect(await caixa().inputValue()).toBe(
    'bom dia\n\nSubstitua todo texto de exemplo por conteúdo real sobre: pães',
  )
  expect(await botao('enviar').isEnabled()).toBe(true)
})

test('the context panel tells which skills and connections the agent has', async () => {
  const realRoot = join(app.dados, 'projetos/Padaria/Padaria - Copy')
  await writeFile(join(realRoot, '.mcp.json'), '{"mcpServers":{"supabase":{}}}')

  const painel = app.pagina.getByRole('region', { name: 'contexto da conversa' })
  await botao('contexto da conversa').click()
  // The panel must hold exactly these three definitions in this order. The last comes from the
  // file written above, whose key "supabase" is shown as "Supabase".
  await expect
    .poll(() => painel.getByRole('definition').allInnerTexts())
    .toEqual([
      expect.stringContaining('Padaria'),
      expect.stringMatching(/^design tokens · .+ · seo · /),
      'Supabase',
    ])
  await tecla('Escape')
  await painel.waitFor({ state: 'detached' })
  expect(await temFoco(botao('contexto da conversa'))).toBe(true)
})
