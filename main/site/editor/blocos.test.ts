// The blocks as a client's visitors meet them, in a real browser.
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { abrirNavegador, abrirSite } from '../../../test/apoio/navegador'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import type { ProjectRecord } from '../projetos/projeto'
import { auditar } from '../qualidade/auditorias'
import { normalizar, SCRIPT_QUALIDADE } from '../qualidade/medidas'
import { scaffoldProject } from '../scaffold/scaffold'
import { enderecoDe } from '../servidor/plano'
import { acharBloco, BLOCOS, garantirCssDosBlocos, garantirFotosDoBloco, markupPara } from './blocos'

/** A page that brings its own reset, box, colour and buttons, and knows none of our tokens. */
const DE_OUTROS = `<!doctype html>
<html lang="pt-BR"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Nora</title>
<style>
  * { margin: 0; padding: 0; box-sizing: border-box }
  body { font: 16px/1.5 Georgia, serif; color: #2b2b33 }
  h1, h2, h3 { font-size: inherit; font-weight: inherit }
  header { position: sticky; z-index: 9; top: 0; background: #fff }
  section { padding: 4rem 0 }
  .container { max-width: 900px; margin: 0 auto; padding: 0 24px }
  .menu a { display: inline-block; padding: 12px }
  .acao { position: relative; z-index: 1; background: #7a1f3d; color: #fff; box-shadow: 0 2px 4px #0003 }
</style></head>
<body><header><nav class="container menu"><a href="#a">Áreas</a><a href="#b">Equipe</a><a href="#contact">Contato</a></nav></header>
<main><section id="a"><div class="container"><h1>Direito de família</h1><p><a class="acao" href="#contact">Marcar</a></p></div></section>
<section id="contact"><div class="container"><h2>Endereço</h2><p>Rua das Acácias, 40</p></div></section></main></body></html>`

let navegador: Browser
let site: ProjectRecord
// One browser serves all tests here, while each test gets a folder and a record of its own.
beforeAll(async () => {
  navegador = await abrirNavegador()
})
afterAll(() => navegador.close())
beforeEach(async () => {
  const realRoot = join(await pastaDoTeste(), 'site')
  await mkdir(realRoot)
  site = { realRoot, tipo: 'estatico' } as ProjectRecord
})

/**
 * Looks `site` up at each call, as the hooks put another record there for every test.
 */
const ler = (rel: string) => readFile(join(site.realRoot, rel), 'utf8')

/** Puts blocks into the page, all at the same place, as the editor does. */
async function inserir(ids: readonly string[], dentro: boolean): Promise<void> {
  const raiz = await enderecoDe(site, 'index.html', '')
  for (const bloco of ids.map(id => acharBloco(id)!)) {
    // Read anew for each block: the ids and the `h1` of the blocks before must count in
    // `markupPara`, and a link to a sheet that `garantirCssDosBlocos` has put into the page would
    // otherwise be overwritten.
    const html = await ler('index.html')
    // The place is just before the last closing tag, so each block lands behind the one before and
    // they keep the order of `ids`.
    const fim = dentro ? html.lastIndexOf('</section>') : html.lastIndexOf('</main>')
    const novo = `${html.slice(0, fim)}\n${markupPara(bloco, html, raiz, dentro)}\n${html.slice(fim)}`
    await writeFile(join(site.realRoot, 'index.html'), novo)
    // Comes after the page is written, as the styles are to be added once the block stands in it,
    // and gets the same html that is now on disk.
    await garantirCssDosBlocos(site, { pagina: 'index.html', html: novo })
    await garantirFotosDoBloco(site, bloco)
  }
}

const abrir = (width: number, publica: string) =>
  abrirSite(navegador, site.realRoot, { publica, viewport: { width, height: 900 } })

describe.each([
  ['a new site', 'public'],
  ['a site that others made', ''],
])('all blocks in %s', (_, publica) => {
  // Runs after the outer hook, which has made the folder. The new site takes a record without the
  // `tipo` that was set there; the other keeps it and has its page at the root.
  beforeEach(async () => {
    if (!publica) return writeFile(join(site.realRoot, 'index.html'), DE_OUTROS)
    site = { realRoot: site.realRoot } as ProjectRecord
    await scaffoldProject(site.realRoot, 'Padaria')
  })

  test.each([
    ['as sections', false],
    ['inside a section', true],
  ])('%s pass our own review, stand where its text stands, and never two and one', async (_, dentro) => {
    await inserir(
      BLOCOS.map(({ id }) => id),
      dentro,
    )
    const pagina = await abrir(1280, publica)
    // Measured while the window still has its first width of 1280. The loop ends at 375, so the
    // measurement after it is the one for `movel`; another order of widths would mix them up.
    const naMesa: object = await pagina.evaluate(SCRIPT_QUALIDADE)
    for (const largura of [1280, 768, 375]) {
      await pagina.setViewportSize({ width: largura, height: 812 })
      // This function runs in the browser, where nothing of the test's own scope exists, so it
      // brings its helper along and hands back plain numbers.
      const { lados, alturas } = await pagina.evaluate(() => {
        const caixas = (seletor: string) =>
          [...document.querySelectorAll(seletor)].map(um => um.getBoundingClientRect())
        return {
          lados: caixas('main h2:not(.bloco-contato > *), [class^="grade-"], .bloco-rodape p').map(
            ({ left }) => Math.round(left),
          ),
          alturas: new Set(caixas('figure:has(> [src*="foto-"])').map(({ top }) => top)).size,
        }
      })
      // One rounded left edge for all the texts and grids means that no block is indented against
      // another.
      expect(new Set(lados).size).toBe(1)
      // Counts the different upper edges of the three pictures: side by side they share one,
      // stacked they have three. Two and one would give 2, which fails at every width.
      expect(alturas).toBe(largura > 600 ? 1 : 3)
    }
    const medidas = normalizar({ ...naMesa, movel: await pagina.evaluate(SCRIPT_QUALIDADE) })
    // If `normalizar` gives nothing, the left side is no list, and the test fails rather than
    // passing without a review.
    expect(medidas && auditar(medidas)).toEqual([])
    await pagina.close()
  })
})

test('what is written on the brand can be read, whatever its colour', async () => {
  await writeFile(join(site.realRoot, 'index.html'), DE_OUTROS)
  await inserir(['hero', 'precos', 'contato'], false)
  const pagina = await abrir(1280, '')
  for (const cor of ['#000', '#1d4ed8', '#cc633a', '#e8483f', '#808080', '#2bb673', '#f2c230', '#fff']) {
    // Set on the root element itself, the value wins over an ordinary rule for the root in a
    // sheet, so one open page can go through all colours.
    await pagina.evaluate(marca => document.documentElement.style.setProperty('--cor-marca', marca), cor)
    const medidas: object = await pagina.evaluate(SCRIPT_QUALIDADE)
    // The window keeps its width here, so the same measurement also serves as the one for `movel`.
    const lidas = normalizar({ ...medidas, movel: medidas })!
    // The colour stands in both lists only so that a failure names it beside the texts whose ratio
    // is below 4.5.
    expect([cor, ...lidas.textos.filter(({ razao }) => razao < 4.5)]).toEqual([cor])
  }
  await pagina.close()
})

describe('a block fits its page:', () => {
  const em = (html: string, id: string) => markupPara(acharBloco(id)!, html, '/')

  test('its id is free, and the page has one main title', () => {
    // `hero` and `hero-2` are taken, so the id becomes `hero-3`. This page has no `h1` and the
    // block brings it; the next one has one, so the block's title steps down to `h2`.
    expect(em('<p id="hero"><i id="hero-2">', 'hero')).toMatch(/id="hero-3".*<h1>.*<\/h1>/s)
    expect(em('<h1>Padaria</h1>', 'hero')).toMatch(/id="hero".*<h2>.*<\/h2>/s)
  })
  // A section with a fitting id wins over a link to a contact page, whatever its case. In the
  // second page nothing has the id `contato`, so the link to it leads nowhere and the other
  // address is taken, its references kept as written. The last has neither and gets the default.
  test.each([
    [
      '<a href="contato.html">Contato</a><section id="Contact-us"><input id="contact-name"></section>',
      '#Contact-us',
    ],
    [
      '<a href="#contato">Contato</a><a href="fale.html?de=&quot;contato&quot;&amp;x">Fale</a>',
      'fale.html?de=&quot;contato&quot;&amp;x',
    ],
    ['<p>Em breve</p>', '#contato'],
  ])('in %s its buttons lead to %s', (html, destino) => {
    // Three parts mean that the address occurs exactly twice in the block.
    expect(em(html, 'precos').split(`href="${destino}"`)).toHaveLength(3)
  })
  test('the year is this one', () => expect(em('', 'rodape')).toContain(`>${new Date().getFullYear()}<`))
})

describe('the styles of the blocks', () => {
  // Repeats the constant of blocos.ts, which isn't exported; the two have to change together.
  const AVISO = 'blocos inseridos pelo editor do Mivo'

  test("go into the site's own sheet once, where the page uses it", async () => {
    await scaffoldProject(site.realRoot, 'Padaria')
    const antes = await ler('src/style.css')
    await inserir(['hero', 'contato'], false)
    // Split at the comment, the sheet gives what the site had before and one part of ours. A
    // second copy of the styles, from the second block, would make `nossos` longer.
    const [dele, ...nossos] = (await ler('src/style.css')).split(`/* ${AVISO} */`)
    expect([dele!.trimEnd(), nossos.length]).toEqual([antes.trimEnd(), 1])
    expect(await readdir(site.realRoot)).not.toContain('mivo-estilos.css')
  })
  test('and otherwise into the one that the editor links, behind what is there', async () => {
    // This sheet exists but the page doesn't link it, so it must stay as it is.
    await mkdir(join(site.realRoot, 'src'))
    await writeFile(join(site.realRoot, 'src/style.css'), 'p{}')
    await writeFile(join(site.realRoot, 'mivo-estilos.css'), '[data-mivo="s1-0"] { color: red; }\n')
    await writeFile(join(site.realRoot, 'index.html'), DE_OUTROS)
    await inserir(['hero', 'contato'], false)
    expect(await ler('src/style.css')).toBe('p{}')
    expect((await ler('mivo-estilos.css')).split(AVISO)).toEqual([
      expect.stringContaining('color: red'),
      expect.anything(),
    ])
    // Two parts are one link, although two blocks went in. The closing quote is left out of the
    // search, so something may follow the name.
    expect((await ler('index.html')).split('"mivo-estilos.css')).toHaveLength(2)
  })
})

test('the gallery brings its pictures, never over one that is there', async () => {
  // Words instead of a picture, to tell afterwards whether the file was replaced.
  await writeFile(join(site.realRoot, 'foto-2.webp'), 'a foto da cliente')
  await garantirFotosDoBloco(site, acharBloco('galeria')!)
  expect(await readdir(site.realRoot)).toEqual(['foto-1.webp', 'foto-2.webp', 'foto-3.webp'])
  expect(await ler('foto-2.webp')).toBe('a foto da cliente')
})
