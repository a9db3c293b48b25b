// A site that somebody else has made, as the person meets it who brings it in.
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { comBarras, existe } from '../main/base/disco/caminhos'
import { abrir, apagar, conectar, pastaNova, trazerSite } from './apoio/aplicacao'

test('programs that came with a site wait for a yes, and the question stays with that site', async () => {
  // The hooks given to onTestFinished run in reverse order, so the application registered further
  // down is closed before its folder is deleted.
  const pasta = await pastaNova()
  onTestFinished(() => apagar(pasta))
  const [alheio, paginas] = [join(pasta, 'alheio'), join(pasta, 'paginas')]
  for (const site of [alheio, paginas]) {
    await mkdir(site)
    await writeFile(join(site, 'index.html'), '<h1>Oi</h1>')
  }
  // The build script does nothing but create the file `rodou`, so whether that file exists tells
  // whether a program of the site has run.
  const scripts = { build: `node -e "fs.writeFileSync('${comBarras(join(pasta, 'rodou'))}', '')"` }
  await writeFile(join(alheio, 'package.json'), JSON.stringify({ scripts }))

  // The answers stand in the order in which the two sites are brought in below, first the one with
  // a package.json, then the one with bare pages.
  const app = await abrir({ pasta, respostas: [alheio, paginas] })
  onTestFinished(app.fechar)
  const botao = (name: string) => app.pagina.getByRole('button', { name, exact: true })
  await conectar(app)
  await trazerSite(app, 'Alheio')
  await botao('rodar agora').click()
  await botao('deixar rodar').waitFor()
  await botao('cancelar').click()
  await botao('rodar agora').waitFor()

  // The person is gone before the question comes, and finds it when they are back.
  await app.pagina.evaluate(() => {
    // Both clicks happen within one evaluate, with no round trip between them, so the person has
    // left before the question can be answered. A button may carry its name as a label or as text,
    // hence the two comparisons.
    for (const nome of ['rodar agora', 'voltar para os sites'])
      [...document.querySelectorAll('button')]
        .find(({ ariaLabel, textContent }) => [ariaLabel, textContent].includes(nome))!
        .click()
  })
  await trazerSite(app, 'Páginas')
  await botao('rodar agora').click()
  // A precision of -1 lets the two widths differ by less than 5 pixels. The view of the second
  // site fills its frame, so the question of the first one neither holds it back nor takes its
  // place.
  const largura = (await app.pagina.locator('.preview-moldura').boundingBox())!.width
  const doSite = async () => (await app.vistas()).find(vista => /:\d+\/$/.test(vista.url()))
  await expect.poll(async () => (await doSite())?.evaluate(() => innerWidth)).toBeCloseTo(largura, -1)

  await botao('voltar para os sites').click()
  await app.pagina.getByRole('button', { name: /^Alheio/ }).click()
  await botao('deixar rodar').waitFor()
  // The question has outlasted the visit to the other site, and until the yes on the next line
  // nothing has run.
  expect(await existe(join(pasta, 'rodou'))).toBe(false)
  await botao('deixar rodar').click()
  await expect.poll(() => existe(join(pasta, 'rodou')), { timeout: 20_000 }).toBe(true)
})
