// The whole way from a page to its findings, in a real Chromium: each fixture has one fault, or one thing that
// looks like a fault and isn't.
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirNavegador } from '../../../test/apoio/navegador'
import { NOMES_TOMADOS } from '../../../test/apoio/nomesTomados'
import { auditar } from './auditorias'
import { normalizar, SCRIPT_QUALIDADE } from './medidas'
import type { MedidasCruas } from './tipos'

/**
 * One browser and one page serve the whole file, because starting Chromium for each fixture would
 * be slow. Every test therefore loads its own content before it measures; the window size and the
 * routes set by an earlier test stay in force.
 */
let browser: Browser
let pagina: Page
beforeAll(async () => {
  browser = await abrirNavegador()
  pagina = await browser.newPage()
  // Answers for a style sheet from another origin without touching the network. The page's scripts
  // may not read the rules of such a sheet. The fixture that links it still expects foco-removido,
  // which caraDeIa yields only when css.ilegiveis is zero, so this sheet must not be counted
  // there.
  await pagina.route('http://letras.test/*', rota => rota.fulfill({ contentType: 'text/css', body: 'b {}' }))
})
afterAll(() => browser.close())

/**
 * A picture of 9x9px that needs no server. The encoding removes the double quotes, so it fits in a
 * src attribute as well as in a url() of the style sheet, and leaves a single comma, on which a
 * later test splits it to get the drawing back.
 */
const FOTO = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>')}`

/** Every machine has other letters, and a text as wide as the machine's would be another fault on each. */
const LETRAS = readFileSync(
  createRequire(import.meta.url).resolve(
    '@fontsource-variable/commissioner/files/commissioner-latin-wght-normal.woff2',
  ),
  'base64',
)

/** A page in order, around what is tried. */
const emPagina = (trecho: string) => `<!doctype html>
  <html lang="pt-BR">
    <meta name="viewport" content="width=device-width">
    <style>
      @font-face { font-family: letras; src: url(data:font/woff2;base64,${LETRAS}) }
      * { font-family: letras }
      body { line-height: 1.5 }
      @media (width > 600px) { h1 { font-size: 4rem } }
      nav a { display: inline-block; min-width: 44px; line-height: 44px }
      .bloco { width: 300px; height: 200px; background: #eee8e0 }
      .grade { display: grid; grid-template-columns: repeat(3, 1fr) }
      .grade > * { min-height: 80px; font-size: 30px }
      .cobre { position: absolute; inset: 0 }
    </style>
    <header><nav><a href="#">Início</a></nav></header>
    <main><h1>Padaria</h1>${trecho}</main>
  </html>`

/**
 * Measures whatever the page holds now, at the given width and a fixed height of 800px. It doesn't
 * reload, so two calls in a row see the same document laid out twice. Load the content first.
 */
async function medir(largura: number): Promise<MedidasCruas> {
  await pagina.setViewportSize({ width: largura, height: 800 })
  // Measured before the embedded font arrives, the texts would have the widths of a fallback
  // letter, which differ from one machine to another and could add an overflow of their own.
  await pagina.evaluate(async () => {
    await document.fonts.ready
    // What follows the scroll starts with the first picture of the page.
    await new Promise(requestAnimationFrame)
  })
  // The script is a string, evaluated as an expression inside the page, and its value comes back
  // serialised. The cast checks nothing: these are the raw measures, which normalizar still has to
  // accept.
  return (await pagina.evaluate(SCRIPT_QUALIDADE)) as MedidasCruas
}

/**
 * Takes a fragment through the real route: page, script, normalizar, auditar. It returns the ids
 * of the findings in the order of auditar, errors first and with repeats kept, so a fixture that
 * yields the same id twice doesn't pass for one that yields it once.
 */
async function revisar(trecho: string): Promise<string[]> {
  await pagina.setContent(emPagina(trecho))
  // The wide measure is taken first and becomes the base, and the phone's goes under movel. The
  // window is left at 375px, which does no harm, as medir sets the width again on each call.
  const medidas = normalizar({ ...(await medir(1280)), movel: await medir(375) })
  // If normalizar refuses the measures and gives nothing, auditar throws while taking them apart,
  // and the test fails instead of passing with an empty list.
  return auditar(medidas!).map(({ id }) => id)
}

/**
 * Two short links one above the other, too small and too close for a finger. The hash occurs only
 * in the two addresses, so a later fixture replaces it to make both lead to one place, where a
 * wrong touch costs nothing.
 */
const CARDAPIO = '<ul class="cardapio"><li><a href="#">Pães</a><li><a href="#">Bolos</a></ul>'
/**
 * In the three columns of .grade, four cards leave one on the last row beside two empty places,
 * since 4 % 3 is 1; three or six would close.
 */
const cartoes = (quantos: number) => '<div>cartão</div>'.repeat(quantos)

describe('a fault is found', () => {
  // The comparison is with a list of exactly one id, so a fixture that also trips a second audit
  // fails. That makes emPagina part of every case: a change to it must not bring a finding of its
  // own. The colours are chosen by ratio: #aaa on white gives about 2.3:1, above the 2 of
  // invisible text and below 4.5, hence contraste-baixo; oklch(0.95 0 0) on white gives about
  // 1.2:1, hence contraste-invisivel.
  test.each([
    ['pale text where nothing declares a background', '<p style="color: #aaa">Aberto</p>', 'contraste-baixo'],
    ['ink made pale by its own alpha', '<p style="color: rgb(0 0 0 / .4)">Aberto</p>', 'contraste-baixo'],
    ['ink made pale by a parent', '<div style="opacity: .4"><p>Aberto</p></div>', 'contraste-baixo'],
    ['colours of newer kinds', '<p style="color: oklch(0.95 0 0)">Aberto</p>', 'contraste-invisivel'],
    [
      'a long pale text',
      `<div style="color: #aaa">${'Aberto todos os dias. '.repeat(12)}</div>`,
      'contraste-baixo',
    ],
    [
      'white text on a light gradient',
      '<p style="color: white; background: linear-gradient(#f6d365, #fda085)">Aberto</p>',
      'contraste-invisivel',
    ],
    [
      'dark text over a dark opening that is not its parent',
      '<div class="cobre" style="background: #123"></div><p style="position: relative; color: #222">Aberto</p>',
      'contraste-invisivel',
    ],
    [
      'pale text in a bar that lets a photo through',
      `<img class="cobre" style="width: 100%; height: 100%" src="${FOTO}" alt="">
        <p style="position: relative; background: rgb(255 255 255 / .9); color: #aaa">Aberto</p>`,
      'contraste-baixo',
    ],
    [
      'pale text over a pale layer of the style sheet',
      `<style>.x { position: relative; isolation: isolate; color: #888 }
        .x::before { content: ''; position: absolute; inset: 0; z-index: -1; background: radial-gradient(#fec, #fec0) }</style>
        <div class="x"><p>Aberto</p></div>`,
      'contraste-baixo',
    ],
    [
      'pale text on a page with glows and a pattern',
      `<style>body { background: radial-gradient(circle at 0 0, #fde, transparent),
        radial-gradient(#eee 1px, transparent 1px) 0 0 / 20px 20px, white }</style><p style="color: #aaa">Aberto</p>`,
      'contraste-baixo',
    ],
    [
      'pale text in a form whose fields have taken the names of all that a form can do',
      `<form><p style="color: #aaa">Aberto</p></form>${NOMES_TOMADOS}`,
      'contraste-baixo',
    ],
    ['an orphan card', `<div class="grade">${cartoes(4)}</div>`, 'grade-orfa'],
    [
      'an orphan card on twelve tracks',
      `<style>.x { grid-template-columns: repeat(12, 1fr) } .x > * { grid-column: span 4 }</style>
        <div class="grade x">${cartoes(4)}</div>`,
      'grade-orfa',
    ],
    [
      'an orphan among cards that are links',
      `<div class="grade">${'<a href="#" style="font-size: 16px; border: 1px solid; box-shadow: 0 1px 4px">Pães</a>'.repeat(4)}</div>`,
      'grade-orfa',
    ],
    [
      'an orphan text with a title',
      `<div class="grade">${'<div style="font-size: 16px"><h2>Pães</h2></div>'.repeat(4)}</div>`,
      'grade-orfa',
    ],
    ['an empty box', '<div class="bloco"></div>', 'caixa-vazia'],
    ['an empty place in a gallery', '<ul><li class="bloco"></li></ul>', 'caixa-vazia'],
    ['a box with a caption only', '<div class="bloco"><span>Foto da equipe</span></div>', 'caixa-vazia'],
    ['a box that still waits', '<div class="bloco">Foto em breve...</div>', 'caixa-vazia'],
    ['a missing picture', '<img src="data:image/png,nada" alt="Forno">', 'imagem-quebrada'],
    ['a picture without words', `<img src="${FOTO}">`, 'imagem-sem-alt'],
    ['a block wider than the phone', '<div style="width: 600px">largo</div>', 'rolagem-horizontal'],
    [
      'a word too long for the phone',
      `<h2 style="font-size: 40px">${'pão'.repeat(9)}</h2>`,
      'rolagem-horizontal',
    ],
    ['small links without room between them', CARDAPIO, 'alvo-pequeno'],
    [
      'choices without room between them',
      '<label><input type="checkbox"> Pão</label><br><label><input type="checkbox"> Bolo</label>',
      'alvo-pequeno',
    ],
    ['the blue of frameworks', '<p style="border-left: 4px solid #0d6efd">Aberto</p>', 'azul-de-framework'],
    ['a drawn emoji', '<span>🥐</span>', 'emoji-como-icone'],
    [
      'focus that nobody sees',
      '<style>a, :focus-visible { outline: 0 } input:focus { border-color: red }</style>',
      'foco-removido',
    ],
    [
      'removed focus beside letters from elsewhere',
      '<link rel="stylesheet" href="http://letras.test/fonts.css"><style>a { outline: 0 }</style>',
      'foco-removido',
    ],
    ['a title level too far', '<h3>Pães</h3>', 'nivel-pulado'],
  ])('%s', async (_nome, trecho, id) => expect(await revisar(trecho)).toEqual([id]))
})

describe('nothing is found in', () => {
  // An empty list is demanded, so even a warning fails the case. The keyframes put before each
  // fragment act only on what has the class entra: over 100 seconds the text has barely left its
  // first frame, white at a tenth of opacity, which read as it stands would be a fault of
  // contrast. The grids are counted in places: the mosaic has one card of 2x2 and five of one, 4 +
  // 5 = 9, which fill three rows of three.
  test.each([
    [
      'white text over a photo that is not its parent',
      `<div style="position: relative"><img class="cobre" style="width: 100%; height: 100%" src="${FOTO}" alt="">
        <p style="position: relative; color: white">Aberto</p></div>`,
    ],
    ['white text in its own dark shadow', '<p style="color: white; text-shadow: 0 1px 9px #000">Aberto</p>'],
    [
      'white text over a layer of the style sheet',
      `<style>.x { position: relative; isolation: isolate; color: white }
        .x::before { content: ''; position: absolute; inset: 0; z-index: -1; background: black }</style>
        <div class="x"><p>Aberto</p></div>`,
    ],
    [
      'dark text over a veil and a glow of dark colours',
      `<div class="cobre" style="background: #123; opacity: .06"></div>
        <div class="cobre" style="opacity: .3"><div style="height: 300px; background: #123; filter: blur(60px)"></div></div>
        <p style="position: relative">Aberto</p>`,
    ],
    [
      'a title that stands out of the dark block that it is in',
      '<div style="margin-top: 99px; height: 99px; background: #222"><h2 style="margin: 0; translate: 0 -60px">Pães</h2></div>',
    ],
    [
      'white text between two light colours that mix to a dark one',
      '<p style="color: white; background: linear-gradient(90deg, #f00, #0098ff)">Aberto</p>',
    ],
    [
      'giant letters behind a text and the numbers of its steps',
      '<b style="position: absolute; font-size: 90px; color: #eee">Pão</b><p><span style="color: #ddc">01</span> Peça</p>',
    ],
    ['letters that are only an outline', '<h2 style="color: white; -webkit-text-stroke: 2px #222">Pães</h2>'],
    [
      'an icon with a gradient',
      `<style>.i::before { content: 'x' }</style>
        <i class="i" style="background: linear-gradient(#222, #555) text; color: transparent"></i>`,
    ],
    ['a text for screen readers', '<p style="position: absolute; left: -999px; color: white">Pular</p>'],
    ['a text half way through its entrance', '<p class="entra">Aberto</p>'],
    [
      'a text that comes in with the scroll',
      '<p class="entra" style="animation-timeline: view(); position: absolute; top: 750px">Aberto</p><div style="height: 3000px"></div>',
    ],
    ['a text that changes colour', '<p class="entra" style="animation-iteration-count: infinite">Aberto</p>'],
    ['a box with a background picture', `<div class="bloco" style="background-image: url('${FOTO}')"></div>`],
    [
      'a box with an initial from the style sheet',
      '<style>.i::before { content: attr(data-i) }</style><div class="bloco i" data-i="A"></div>',
    ],
    [
      'a few words in a band of colour',
      '<div style="padding: 70px; background: #eee8e0"><p>Primeira fornada às seis</p></div>',
    ],
    ['what a customer said', '<div class="bloco"><p>“Voltarei sempre.”</p></div>'],
    ['a promise', '<div class="bloco"><p>Pão quente às seis.</p></div>'],
    ['a box with a giant number', '<div class="bloco"><b style="font-size: 60px">24h</b></div>'],
    [
      'a box with something to fill in',
      '<div class="bloco"><label>E-mail <input style="height: 44px"></label></div>',
    ],
    ['a large field', '<textarea aria-label="Mensagem" style="width: 300px; height: 200px"></textarea>'],
    [
      'a veil over a picture',
      `<div style="position: relative; height: 200px; background: url('${FOTO}')">
        <div class="cobre" style="background: #0008"></div></div>`,
    ],
    ['a framed picture', `<img src="${FOTO}" alt="" style="width: 200px; height: 200px; border: 1px solid">`],
    [
      'a grid with a full row',
      `<div class="grade">${cartoes(3)}<div style="grid-column: 1 / -1">faixa</div></div>`,
    ],
    [
      'a mosaic without holes',
      `<div class="grade"><div style="grid-area: span 2 / span 2">grande</div>${cartoes(5)}</div>`,
    ],
    [
      'a list in columns',
      `<div class="grade" style="grid-template-columns: 1fr 1fr">${'<p style="font-size: 18px">Pão</p>'.repeat(3)}</div>`,
    ],
    ['columns that differ', `<div class="grade" style="grid-template-columns: 2fr 1fr">${cartoes(3)}</div>`],
    [
      'a grid that goes on to the side',
      `<div class="grade" style="grid-auto-flow: column; grid-template-rows: auto auto">${cartoes(7)}</div>`,
    ],
    ['a grid of tags', `<div class="grade">${'<div style="min-height: 40px">Pix</div>'.repeat(4)}</div>`],
    ['a grid laid by hand', `<div class="grade"><div style="grid-column: 2">meio</div>${cartoes(4)}</div>`],
    [
      'columns that auto-fit has left empty',
      `<div class="grade" style="grid-template-columns: repeat(auto-fit, 200px)">${cartoes(2)}</div>`,
    ],
    [
      'a picture that waits for the scroll',
      `<div style="height: 9000px"></div><img loading="lazy" src="http://127.0.0.1:1/x.png" alt="">`,
    ],
    ['titles of a closed dialog', '<dialog><h1>Aviso</h1><h4>Detalhe</h4></dialog>'],
    ['a link in a sentence', '<p>Feito por <a href="#">Ana</a> e <a href="#">Léo</a></p>'],
    ['a small link with room around it', '<ul><li><a href="#">Pães</a></ul>'],
    [
      'a small button in a field',
      '<div style="position: relative"><input style="height: 44px"><button class="cobre" style="left: 100px; width: 20px">×</button></div>',
    ],
    ['small links to the same place', CARDAPIO.replaceAll('#', '/paes')],
    ['a closed menu', `<div style="max-height: 0; overflow: hidden">${CARDAPIO}</div>`],
    [
      'a button that is cut off until its row is dragged',
      `<div style="display: flex; overflow: auto; width: 110px">${'<button style="flex: none; width: 99px">Pães</button>'.repeat(2)}</div>`,
    ],
    ['a closed drawer', `<div style="position: fixed; left: 100%">${CARDAPIO}</div>`],
    ['focus shown by a ring', '<style>a { outline: 0 } a:focus { box-shadow: 0 0 0 3px }</style>'],
    [
      'a picture to touch',
      `<a href="#"><img src="${FOTO}" alt="Forno" style="width: 90px; height: 90px"></a>`,
    ],
    [
      'a page that hides what is too wide',
      '<style>body { overflow-x: hidden }</style><div style="width: 600px">largo</div>',
    ],
    ['arrows and check marks', '<span>→</span><span>✓</span>'],
    [
      'rules of a framework that the page does not use',
      '<style>.btn { outline: 0; color: #0d6efd; width: 100vw }</style>',
    ],
    [
      'a form and a frame that hide a property of what they are in',
      '<form><input name="children" style="height: 44px"></form><iframe name="body"></iframe>',
    ],
  ])('%s', async (_nome, trecho) =>
    expect(
      await revisar(`<style>
        @keyframes entra { from { opacity: 0.1; color: white } }
        .entra { animation: entra 100s both }
      </style>${trecho}`),
    ).toEqual([]),
  )
})

// A status of success proves nothing here, as both addresses get one. What tells them apart is
// that the second answer is a page and can't be drawn as a picture.
test('a background that the site does not have is a missing picture', async () => {
  const html = emPagina(`<div class="bloco" style="background-image: url('/forno.svg')"></div>
    <div class="bloco" style="background-image: url('/loja.svg')"></div>`)
  // The site's own server answers with the page when there's no such file.
  await pagina.route('http://site.test/**', rota =>
    rota.request().url().endsWith('/forno.svg')
      ? rota.fulfill({ contentType: 'image/svg+xml', body: decodeURIComponent(FOTO.split(',')[1]!) })
      : rota.fulfill({ contentType: 'text/html', body: html }),
  )
  // It has to be a real navigation: the addresses in the style begin with a slash and need an
  // origin to resolve against, and the route answers for that origin. The root address doesn't end
  // in /forno.svg, so it receives the html itself.
  await pagina.goto('http://site.test/')
  // The raw measures are read, without normalizar or the audits. The list must have these two
  // entries in this order, and src is expected as the style sheet writes it, not as the full
  // address.
  expect((await medir(1280)).imagens).toMatchObject([
    { src: '/forno.svg', carregou: true },
    { src: '/loja.svg', carregou: false },
  ])
})

test('what has no class is told by what it is in', async () => {
  const links = '<a href="#">Pix</a><br><a href="#">Nota</a>'
  // Three wrappers share the class env, so that name would not tell the agent which of them to
  // open. The i has no text, and its padding alone makes it wider than the phone.
  await pagina.setContent(
    emPagina(`<div class="env">${CARDAPIO}</div><i style="padding-left: 400px"></i>
      <section id="loja"><div class="env">${links}</div></section>
      <footer><div class="env">${links}</div></footer>`),
  )
  const { alvos, vazamentos } = await medir(375)
  // The first pair is named by its own list, which is nearer than the wrapper. The other two skip
  // env and take the section's id or the footer. The link in the nav of emPagina isn't here, as
  // its style gives it 44px each way.
  expect(alvos.map(({ seletor }) => seletor)).toEqual([
    ...Array(2).fill('ul.cardapio a'),
    ...Array(2).fill('id=loja a'),
    ...Array(2).fill('footer a'),
  ])
  // The number is the width of the element, not how far it sticks out of the 375px window. Having
  // no class, it's told by the main that holds it.
  expect(vazamentos).toEqual(['main i 400px'])
})

test('letters that grow make no column fluid', async () => {
  // There are two clamp() in this sheet, and only the one that sizes columns should count. It's
  // written in the grid shorthand on purpose, so a count that looked for grid-template-columns in
  // the text would miss it.
  await pagina.setContent(`<style>
    h1 { font-size: clamp(2rem, 8vw, 4rem) }
    ul { display: grid; grid: none / repeat(3, clamp(80px, 30vw, 300px)) }
  </style>`)
  // This number matters to noCelular, where a clamp above zero silences sem-media-query: counting
  // the title's would excuse a page whose columns are rigid.
  expect((await medir(375)).css.clamp).toBe(1)
})

test('measuring leaves movement where it was', async () => {
  // Three kinds of movement, as each can be disturbed in its own way: an animation that ends, one
  // that doesn't, and a transition, which starts only when the colour is changed below. At 100
  // seconds none of them can finish by itself during the test.
  await pagina.setContent(
    emPagina(`<style>@keyframes anda { to { translate: 9px } }</style>
      <p style="animation: anda 100s">um</p><p style="animation: anda 100s infinite">dois</p>
      <p id="cor" style="transition: color 100s">três</p>`),
  )
  // The function runs inside the page and can't see the variables of this file, so the script is
  // handed to it as an argument.
  const lidas = await pagina.evaluate(async script => {
    const eventos: string[] = []
    // These events bubble, so listening on the document is enough. The listeners must be in place
    // before the script runs, or an animation that it ends or cancels would go unnoticed.
    for (const tipo of ['animationend', 'animationcancel', 'transitionend', 'transitioncancel'])
      document.addEventListener(tipo, () => eventos.push(tipo))
    const quadro = () => new Promise(requestAnimationFrame)
    document.getElementById('cor')!.style.color = 'red'
    // The transition needs a frame to get under way before anything is measured.
    await quadro()
    // The copy is taken after the colour is set, since that writes a style attribute which would
    // otherwise be blamed on the script.
    const antes = document.documentElement.outerHTML
    // Run from within the page, between the copy and the frames, so that nothing else comes
    // between them. What it returns is dropped; only its traces matter here.
    new Function(`return ${script}`)()
    // The browser delivers animation events as it updates a frame, not at the moment of the
    // change, so a list read at once could be empty for the wrong reason.
    await quadro()
    await quadro()
    // Animation objects can't leave the page, so each becomes three plain values. A time under
    // 10,000ms shows that it wasn't left near its end of 100,000ms, and the effect shows that it's
    // still attached to something.
    return {
      eventos,
      mudou: document.documentElement.outerHTML !== antes,
      animacoes: document
        .getAnimations()
        .map(({ playState, currentTime, effect }) => [
          playState,
          Number(currentTime) < 10_000,
          effect !== null,
        ]),
    }
  }, SCRIPT_QUALIDADE)
  // Exactly three must remain, the two animations and the transition. As their expected values are
  // equal, the order in which the browser lists them doesn't matter.
  expect(lidas).toEqual({ eventos: [], mudou: false, animacoes: Array(3).fill(['running', true, true]) })
})
