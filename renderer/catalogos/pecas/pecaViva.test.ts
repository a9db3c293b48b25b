/*
 * Runs apresentar in a real browser, since sizes, transforms and animations exist only where a
 * page is laid out. One browser and one page serve all the tests, and before each of them the page
 * is emptied and given the card's style and the script again. Then por builds a card and shows a
 * piece in it, and the test reads the result back from its shadow root.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { abrirNavegador } from '../../../test/apoio/navegador'
import script from '../../../test/apoio/pecasNaPagina.ts?script'

let navegador: Browser
let pagina: Page

beforeAll(async () => {
  navegador = await abrirNavegador()
  pagina = await navegador.newPage()
})
afterAll(() => navegador.close())
beforeEach(async () => {
  // A new document also drops what a test left behind, such as the replaced document.hasFocus.
  await pagina.goto('about:blank')
  // The expected scales follow from this size: less 10 pixels of margin at each side, a piece has
  // 200 by 166 to fit in.
  await pagina.setContent('<style>.caixa { width: 220px; height: 186px; --altura: 186px }</style>')
  await pagina.evaluate(script)
})

type Peca = { markup: string; css: string }

/** Puts the piece into a card, below `antes` pixels of something else, and answers its place there. */
const por = ({ markup, css }: Peca, antes = 0) =>
  pagina.evaluateHandle(
    async ([markup, css, antes]) => {
      const caixa = document.createElement('div')
      caixa.className = 'caixa'
      caixa.style.marginTop = `${antes}px`
      const lugar = caixa.appendChild(document.createElement('div'))
      document.body.append(caixa)
      const retrato = { markup, css, ajuste: 'peca', encaixe: 'cabe' } as const
      window.pecas.apresentar(lugar, retrato, () => {})
      // Mounting waits for an animation frame, so the piece isn't there yet when apresentar
      // returns.
      await new Promise(pronto => setTimeout(pronto, 60))
      return lugar
    },
    [markup, css, antes] as const,
  )

const CAMADA = '<div class="c"><i></i></div>'
const camada = (cor: string) =>
  `.c { position: relative; width: 150px; height: 100px } i { position: absolute; inset: 0; background: ${cor} }`

// 500 pixels in 200 give 0.4, and the 300 of height then take 120 of the 166. Moved 100 to the
// right, a piece of 200 counts as 200 + 2 × 100, which gives 0.5.
test.each<[string, Peca, { escala: number; cheia: boolean }]>([
  [
    'a small piece has its own size',
    { markup: '<b>a</b>', css: 'b { width: 90px; height: 40px }' },
    { escala: 1, cheia: false },
  ],
  [
    'a wide one is made to fit',
    { markup: '<b>a</b>', css: 'b { width: 500px; height: 300px }' },
    { escala: 0.4, cheia: false },
  ],
  [
    'what sticks out counts at both sides',
    { markup: '<b>a</b>', css: 'b { position: relative; left: 100px; width: 200px }' },
    { escala: 0.5, cheia: false },
  ],
  [
    'one on a layer of its own fills the card',
    { markup: CAMADA, css: camada('#123') },
    { escala: 1, cheia: true },
  ],
  [
    'a layer that nobody sees is none',
    { markup: CAMADA, css: camada('rgb(0 0 0 / 4%)') },
    { escala: 1, cheia: false },
  ],
  [
    'a pattern fills the card',
    { markup: '<p></p>', css: 'p { width: 100%; height: 100%; background: red }' },
    { escala: 1, cheia: true },
  ],
])('%s', async (_, peca, esperado) => {
  const lugar = await por(peca)
  const visto = await lugar.evaluate(lugar => ({
    escala: new DOMMatrix(getComputedStyle(lugar).transform).a,
    cheia: 'cheia' in lugar.dataset,
    largura: lugar.shadowRoot!.querySelector('.palco > *')!.getBoundingClientRect().width,
  }))
  // The width is compared only for a full card, where the piece must have taken all 220 pixels.
  expect(visto).toMatchObject({ ...esperado, ...(esperado.cheia && { largura: 220 }) })
})

const GIRO = {
  markup: '<b>a</b>',
  css: `@property --a { syntax: "<angle>"; inherits: false; initial-value: 0deg }
    :root { --tempo: 9s } b { rotate: var(--a); animation: g var(--tempo) linear infinite } @keyframes g { to { --a: 360deg } }`,
}

test('a registered property moves as it does in a page of its own', async () => {
  const lugar = await por(GIRO)
  const angulo = () => lugar.evaluate(lugar => getComputedStyle(lugar.shadowRoot!.querySelector('b')!).rotate)
  const antes = await angulo()
  // Unregistered, --a couldn't be interpolated, and rotate would have no angle in the first half
  // of the turn.
  expect(antes).toMatch(/deg$/)
  await expect.poll(angulo).not.toBe(antes)
})

test('a piece is there when it comes near, and moves only in sight', async () => {
  const lugar = await por(GIRO, 3000)
  const estado = (topo: number) =>
    lugar.evaluate(async (lugar, topo) => {
      scrollTo(0, topo)
      await new Promise(pronto => setTimeout(pronto, 60))
      const peca = lugar.shadowRoot!.querySelector('b')
      return peca && (peca.checkVisibility() ? 'viva' : 'parada')
    }, topo)
  // The card begins 3000 pixels down. In a window 720 high, 2100 leaves it 180 below the edge,
  // near but out of sight, and 2500 brings it in. The way back checks that it stops and is taken
  // out again.
  expect(await estado(0)).toBe(null)
  expect(await estado(2100)).toBe('parada')
  expect(await estado(2500)).toBe('viva')
  expect(await estado(2100)).toBe('parada')
  expect(await estado(0)).toBe(null)
})

test('nothing moves while the person works in another window', async () => {
  const lugar = await por(GIRO)
  const move = (evento: 'focus' | 'blur') =>
    lugar.evaluate((lugar, evento) => {
      // verSeOlham asks document.hasFocus and not the event, so the answer has to change before
      // the event is sent.
      document.hasFocus = () => evento === 'focus'
      dispatchEvent(new Event(evento))
      return getComputedStyle(lugar.shadowRoot!.querySelector('b')!).animationPlayState
    }, evento)
  expect(await move('blur')).toBe('paused')
  expect(await move('focus')).toBe('running')
})
