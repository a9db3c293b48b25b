/*
 * Runs small style sheets against one fixed page and compares the whole text of the rules that
 * come out. Each row stands for one way in which sites are styled, and an empty result means that
 * the blocks need nothing added.
 */
import { expect, test } from 'vitest'
import { tokensDoSite } from './aparencia'
import { lerPagina } from './leitura'

/**
 * The nav shares the class `caixa` with the box in the section, but navs are left out when the
 * text's box is looked for. Only the `h2` with a class can give the titles their font.
 */
const PAGINA = lerPagina(`<nav class="caixa">Menu</nav>
  <section><div class="caixa px-4 lg:px-8"><h2 class="font-bold">Aulas</h2><a class="btn cheio">Agendar</a></div></section>
  <div class="janela"><p class="estreito">Aviso</p></div>`)

/**
 * Comments and all white space are taken out, so the expected texts have to be written without
 * spaces, even inside `calc()` and selectors.
 */
const tokens = (...folhas: string[]) =>
  tokensDoSite(folhas, PAGINA, '[class*="bloco-"] > :is(h1, h2)').replace(/\/\*.*?\*\/|\s+/g, '')

// Some results are worked out rather than copied. On the dark page the section has 1.5rem at its
// sides and the box has none, so the box's 960px grows by twice 1.5rem. `#222` and `#333` have a
// lightness of about 0.13 and 0.2, less than the 0.4 apart that paper and ink need, so neither is
// written. A corner of 99px is over the limit of 24px for cards. The sheet `p {}` goes in before
// each row's own, so a broken sheet is also tried beside a good one.
test.each([
  [
    'a framework with steps',
    `.caixa { --vao: 24px; padding-left: calc(var(--vao) / 2); margin: 0 auto }
     @media (min-width: 800px) { .caixa, .outra { max-width: 720px } }
     @media print { .caixa { max-width: 100px } }
     @layer base { .btn { background: #fff; border-radius: 4px } } .btn.cheio { background: var(--x, #7a1f3d) } .btn:hover { background: red }`,
    ':root{--cor-marca:#7a1f3d;--raio:4px;--recuo:calc(24px/2);@media(min-width:800px){--largura:720px;}}',
  ],
  [
    'classes for single properties',
    `.px-4 { padding-left: 1rem } .caixa { max-width: 72rem; margin-left: auto } .font-bold { font-weight: 700 }
     @media (min-width: 64rem) { .lg\\:px-8 { padding-left: 2rem } }`,
    ':root{--recuo:1rem;--largura:72rem;@media(min-width:64rem){--recuo:2rem;}}[class*="bloco-"]>:is(h1,h2){font-weight:700;}',
  ],
  [
    'a colour with a name',
    ':root { --cinza: #eee; --accent: hsl(171deg, 100%, 41%) } a { color: blue }',
    ':root{--cor-marca:var(--accent);}',
  ],
  [
    'the colour that it has in the place of its framework’s',
    ':root { --bs-primary: #0d6efd } .btn { background: var(--bs-primary) } .cheio { background: #7a1f3d }',
    ':root{--cor-marca:#7a1f3d;--raio:0px;}',
  ],
  [
    'a dark page whose sections, and not their boxes, keep the text from its sides',
    'html { background: #000 } body { color: rgb(240, 240, 240) } section { padding: 3rem 1.5rem } .caixa { max-width: 960px; margin: 0 auto }',
    ':root{--cor-marca:rgb(240,240,240);--papel:#000;--tinta:rgb(240,240,240);--recuo:1.5rem;--largura:calc(960px+2*1.5rem);}',
  ],
  [
    'no background that its text stands elsewhere than on',
    'body { background: #222; color: #333 }',
    ':root{--cor-marca:#333;}',
  ],
  ['no round button', '.btn { background: #7a1f3d; border-radius: 99px }', ':root{--cor-marca:#7a1f3d;}'],
  ['no dialog', '.janela { display: none } .estreito { max-width: 500px; margin: auto }', ''],
  ['our own tokens', ':root { --marca: red; --largura: 900px } a { background: #123456 }', ''],
  ['a broken sheet', 'a { color: "', ''],
])('the blocks follow %s', (_, css, esperado) => expect(tokens('p {}', css)).toBe(esperado))
