/*
 * Checks what outlives a restart: theme, zoom and a stored key. The tests share one data folder,
 * while the application is closed and opened again on it; each restart assigns the new instance to
 * app, so that the helpers and afterAll reach the one that is running.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, pastaNova } from './apoio/aplicacao'
import { KEYRING } from './dubles/desktop'

let pasta: string
let app: Aplicacao

/** Signed in, so that the home screen shows. */
beforeAll(async () => {
  pasta = await pastaNova()
  await mkdir(join(pasta, 'claude'))
  await writeFile(join(pasta, 'claude/.credentials.json'), '{}')
  app = await abrir({ pasta })
})
afterAll(async () => {
  await app.fechar()
  await apagar(pasta)
})

const fundo = () => app.pagina.evaluate(() => getComputedStyle(document.documentElement).backgroundColor)

test('theme and zoom chosen on the page are there again after a restart', async () => {
  expect(await fundo()).toBe('rgb(33, 33, 32)')
  const largura = await app.pagina.evaluate(() => innerWidth)

  await app.pagina.getByRole('button', { name: 'Configurações' }).click()
  await app.pagina.getByRole('combobox', { name: 'tema' }).selectOption('claro')
  await expect.poll(fundo).toBe('rgb(240, 238, 230)')

  await app.pagina.getByRole('combobox', { name: 'zoom da interface' }).selectOption('110%')
  // A larger zoom leaves fewer CSS pixels in the same window: 1280 would become 1163, as 1280 /
  // 1.1 = 1163.6 is rounded down.
  await expect.poll(() => app.pagina.evaluate(() => innerWidth)).toBe(Math.floor(largura / 1.1))

  await app.fechar()
  app = await abrir({ pasta })
  await expect.poll(fundo).toBe('rgb(240, 238, 230)')
  await expect.poll(() => app.pagina.evaluate(() => innerWidth)).toBe(Math.floor(largura / 1.1))
})

/** Files in which a text can be read, as it is or in base64. */
async function ondeSeLe(texto: string): Promise<string[]> {
  // The first 20 characters of base64 stand for the first 15 bytes, so they do not depend on what
  // follows the key or on padding.
  const formas = [texto, Buffer.from(texto).toString('base64').slice(0, 20)]
  const arquivos = await readdir(pasta, { recursive: true, withFileTypes: true })
  const achados = arquivos.map(async arquivo => {
    if (!arquivo.isFile()) return []
    // A file that is gone or cannot be read by now counts as empty instead of ending the search.
    const bytes = await readFile(join(arquivo.parentPath, arquivo.name)).catch(() => Buffer.alloc(0))
    return formas.some(forma => bytes.includes(forma)) ? [arquivo.name] : []
  })
  return (await Promise.all(achados)).flat()
}

// Without a keyring the key lasts as long as the process, so nothing is configured after the
// restart. With one it comes back, and the page is shown no more than its last four characters.
test.each([
  { cofre: 'no keyring', programas: {} as Record<string, string>, modo: 'ephemeral', depois: {} },
  {
    cofre: 'a keyring',
    programas: { 'secret-tool': KEYRING },
    modo: 'persisted',
    depois: { 'anthropic.apiKey': { configured: true, hint: '••••6789' } },
  },
])('with $cofre a stored key is nowhere readable on disk', async ({ programas, modo, depois }) => {
  await app.fechar()
  app = await abrir({ pasta, programas })
  const chave = 'chave-secreta-de-teste-0123456789'
  const resposta = await app.pagina.evaluate(
    valor => window.mivo.secrets.set('anthropic.apiKey', valor),
    chave,
  )
  expect(resposta.mode).toBe(modo)
  // Searched while the application is still running, so files that it would remove on closing are
  // covered too.
  expect(await ondeSeLe(chave)).toEqual([])

  await app.fechar()
  app = await abrir({ pasta, programas })
  expect(await app.pagina.evaluate(() => window.mivo.secrets.status())).toEqual(depois)
})
