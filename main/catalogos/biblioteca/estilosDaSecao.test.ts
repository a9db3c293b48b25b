import { expect, test } from 'vitest'
import { lerSecoes } from '../../site/editor/leitura'
import { estilosDaSecao, estilosEm } from './estilosDaSecao'

const FOLHA = `:root, :host { --marca: #a33; --clara: color-mix(in srgb, var(--marca), #fff); --outra: 1px }
@keyframes "a(b" {}
h2, .titulo, .preco { color: var(--clara) }
.menu .preco, .preco p:not(.menu), .preco a[href$=".pdf"], body:has(.menu) { color: red }
.preco.aberto > .md\\:w-1\\/2 { animation: surgir 1s }
#precos:is(.a, .preco) { margin: 0 }
@media (width < 600px) { .preco { gap: 0 } .menu { gap: 0 } }
@media print { .menu { gap: 0 } }
@keyframes surgir { from { opacity: 0 } }
@keyframes sumir { to { opacity: 0 } }
`
const [SECAO] = lerSecoes(
  '<main><section id="precos" class="preco"><p class="md:w-1/2">1</p></section></main>',
)

const CSS = `:root {
  --clara: color-mix(in srgb, var(--marca), #fff);
  --marca: #a33;
}
.preco { color: var(--clara) }
.preco p:not(.menu), .preco a[href$=".pdf"] { color: red }
.preco.aberto > .md\\:w-1\\/2 { animation: surgir 1s }
#precos:is(.a, .preco) { margin: 0 }
@media (width < 600px) { .preco { gap: 0 } }
@keyframes surgir { from { opacity: 0 } }
`

test('a section takes along what its site says of it, and what that is made of', () => {
  expect(estilosDaSecao(SECAO!, ['.preco {', FOLHA])).toBe(CSS)
})

test('in another site it changes nothing but the section, which takes the values that the site has', () => {
  const css = `${CSS}[data-mivo="a1b2c3d4"] { color: red !important }`
  expect(estilosEm('x', css, [':root, .claro { --marca: blue } .preco { --clara: red }'])).toBe(`.x {
  --clara: color-mix(in srgb, var(--marca), #fff);
}
.preco:is(.x *) { color: var(--clara) }
.preco p:not(.menu):is(.x *), .preco a[href$=".pdf"]:is(.x *) { color: red }
.preco.aberto > .md\\:w-1\\/2:is(.x *) { animation: x-surgir 1s }
:is(#precos, [id|="precos"]):is(.a, .preco):is(.x *) { margin: 0 }
@media (width < 600px) { .preco:is(.x *) { gap: 0 } }
@keyframes x-surgir { from { opacity: 0 } }
[data-mivo="a1b2c3d4"] { color: red !important }`)
})
