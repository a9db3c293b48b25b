/*
 * Starts the application under poor conditions and checks that it still works: unreadable data
 * files, a terminal that is gone, a machine without git. Each test opens an instance of its own,
 * since the conditions have to be there before or right after the start.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { findChromium } from '../shell/chromium'
import { abrir, apagar, pastaNova } from './apoio/aplicacao'
import { servir } from './apoio/servidor'

test('the window opens whatever lies in the data folder', async () => {
  const pasta = await pastaNova()
  const dados = join(pasta, 'dados')
  // Four kinds of damage: a folder where a file belongs, JSON that is cut off, JSON that is valid
  // but null, and secrets that were never encrypted.
  await mkdir(join(dados, 'prefs.json'), { recursive: true })
  await writeFile(join(dados, 'layout.json'), '{"janela":')
  await writeFile(join(dados, 'ajustes.json'), 'null')
  await writeFile(join(dados, 'secrets.v1.bin'), 'nada disto está cifrado')

  const app = await abrir({ pasta })
  expect(await app.pagina.evaluate(() => window.mivo.theme.get())).toEqual({
    preference: 'dark',
    resolved: 'dark',
  })
  expect(app.erros()).toBe('')
  await app.fechar()
  await apagar(pasta)
})

test('it goes on, and ends, when the terminal that it was started from is gone', async () => {
  const app = await abrir()
  app.deixarDeLer()
  // A file where the Scrapper's folder would be: nothing can be stored in it.
  await writeFile(join(app.dados, 'scrapper'), '')
  const falhar = () =>
    app.pagina.evaluate(() =>
      window.mivo.scrapper.moldeGravar({ nome: 'Ana', variacoes: [] }).catch((erro: Error) => erro.message),
    )
  // Asked twice, because the second answer shows that the main process has outlived the first
  // failure.
  expect([await falhar(), await falhar()]).toEqual(['E_INTERNAL', 'E_INTERNAL'])
  await app.fechar()
})

test('a page under development learns at each load, once, that this machine has no git', async () => {
  const { url, fechar } = await servir((_pedido, resposta) =>
    resposta.setHeader('content-type', 'text/html').end(`<div id="root"><p></p></div><script>
      window.linhas = []
      mivo.agent.onLedger(linha => linhas.push(linha.target))
    </script>`),
  )

  // No program can be found on this PATH, git included, so the browser is passed by its full path.
  const app = await abrir({ env: { MIVO_DEV_URL: `${url}/`, PATH: '/nada', MIVO_CHROMIUM: findChromium()! } })
  const linhas = () => app.pagina.evaluate(() => Reflect.get(window, 'linhas'))
  const aviso = ['git não encontrado: os checkpoints por turno ficam desligados']
  await expect.poll(linhas).toEqual(aviso)
  // Loading again empties the page's list, so one entry means that the notice was sent anew, and
  // once.
  await app.pagina.reload()
  await expect.poll(linhas).toEqual(aviso)
  await app.fechar()
  fechar()
})
