/*
 * Checks how a section's styles leave one site and arrive in another. FOLHA is a whole site's
 * sheet, SECAO the section parsed out of that site, and CSS what should be left of FOLHA for it.
 * CSS serves twice: as the expected end of what estilosDaSecao returns, then as the input that
 * estilosEm limits to the class x.
 */
import { expect, test } from 'vitest'
import { lerSecoes } from '../../site/editor/leitura'
import { estilosDaSecao, estilosEm } from './estilosDaSecao'

/**
 * Nothing in the section matches h2, .titulo or .menu, so these selectors have to go, also out of
 * lists that they share with .preco. Nothing uses --outra or sumir, so they stay behind.
 */
const FOLHA = `:root, :host { --marca: #a33; --clara: color-mix(in srgb, var(--marca), #fff); --outra: 1px }
@keyframes "a(b" {}
h2, .titulo, .preco { color: var(--clara) }
section, h2, .titulo { padding: 1em; background: red }
body { font: 1em/2 Lato; color: red }
@media (width < 600px) { body { line-height: 4 } }
 .loja { line-height: 3 }
.loja p { line-height: 1 }
#loja > .preco, .menu > .preco, main.loja section > p, nav p { gap: 1px }
.menu .preco, .preco p:not(.menu), .preco a[href$=".pdf"], body:has(.menu) { color: red }
.preco.aberto > .md\\:w-1\\/2 { animation: surgir 1s }
#precos:is(.a, .preco) { margin: 0 }
@media (width < 600px) { .preco { gap: 0 } .menu { gap: 0 } }
@media print { .menu { gap: 0 } }
@keyframes surgir { from { opacity: 0 } }
@keyframes sumir { to { opacity: 0 } }
`
const [SECAO] = lerSecoes(
  '<main id="loja" class="loja"><section id="precos" class="preco"><p class="md:w-1/2">1</p></section><section></section></main>',
)

/**
 * --clara stands before --marca because the rules name only --clara, and --marca is found
 * afterwards, inside its value.
 */
const CSS = `:root {
  --clara: color-mix(in srgb, var(--marca), #fff);
  --marca: #a33;
}
.preco { color: var(--clara) }
section { padding: 1em }
:is(.loja, *) p { line-height: 1 }
:is(main.loja, *) section > p { gap: 1px }
:is(#loja, *) > .preco { gap: 1px }
.preco p:not(.menu), .preco a[href$=".pdf"] { color: red }
.preco.aberto > .md\\:w-1\\/2 { animation: surgir 1s }
#precos:is(.a, .preco) { margin: 0 }
@media (width < 600px) { .preco { gap: 0 } }
@keyframes surgir { from { opacity: 0 } }
`

test('a section takes along what its site says of it, and what that is made of', () => {
  // Only the :root block closes with a brace at the start of a line, so this splits CSS into
  // exactly two pieces.
  const [variaveis = '', regras = ''] = CSS.split(/(?<=^}\n)/m)
  const css = estilosDaSecao(SECAO!, ['.preco {', FOLHA])
  expect(css.startsWith(variaveis)).toBe(true)
  expect(css.slice(css.indexOf(':root { font: 1em/2'))).toBe(`:root { font: 1em/2 Lato; font-family: inherit }
@media (width < 600px) { :root { line-height: 4 } }
:root { line-height: 3 }
${regras}`)
})

test('sizes stay as they are where the site counts them from another one', () => {
  // 62.5% makes a rem 10px, so 4.8rem is 48px, or 3rem of 16px. The 40rem of the media query isn't
  // a declaration and stays.
  const css = estilosDaSecao(SECAO!, [
    'html { font-size: 62.5% } @media (width > 40rem) { .preco { gap: 4.8rem } }',
  ])
  expect(css).toContain('(width > 40rem) { .preco { gap: 3rem } }')
  // With 20px to a rem, the same 48px are 2.4rem.
  expect(estilosEm('x', css, ['html { font-size: 20px }'])).toContain('{ gap: 2.4rem }')
})

test('in another site it changes nothing but the section, which takes the values that the site has', () => {
  const css = `${CSS}[data-mivo="a1b2c3d4"] { color: red !important }`
  // The site sets --marca for the whole page, so the section's own goes. It sets --clara only for
  // .preco, which doesn't count, so that one stays.
  expect(estilosEm('x', css, [':root, .claro { --marca: blue } .preco { --clara: red }'])).toBe(`.x {
  --clara: color-mix(in srgb, var(--marca), #fff);
}
.preco:is(.x, .x *) { color: var(--clara) }
section:is(.x, .x *) { padding: 1em }
:is(.loja, *) p:is(.x, .x *) { line-height: 1 }
:is(main.loja, *) section > p:is(.x, .x *) { gap: 1px }
:is(:is(#loja, [id|="loja"]), *) > .preco:is(.x, .x *) { gap: 1px }
.preco p:not(.menu):is(.x, .x *), .preco a[href$=".pdf"]:is(.x, .x *) { color: red }
.preco.aberto > .md\\:w-1\\/2:is(.x, .x *) { animation: x-surgir 1s }
:is(#precos, [id|="precos"]):is(.a, .preco):is(.x, .x *) { margin: 0 }
@media (width < 600px) { .preco:is(.x, .x *) { gap: 0 } }
@keyframes x-surgir { from { opacity: 0 } }
[data-mivo="a1b2c3d4"] { color: red !important }`)
})
