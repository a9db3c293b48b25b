/*
 * Checks which styles a section takes along from its site, and which of those another site still
 * lacks. The exact text in `CSS` is what the first test expects and what the second starts from,
 * so a change in order or spacing fails both.
 */
import { expect, test } from 'vitest'
import { lerSecoes } from '../editor/leitura'
import { estilosDaSecao, estilosQueFaltam } from './regras'

const FOLHA = `:root { --marca: #a33; --clara: color-mix(in srgb, var(--marca), #fff); --outra: 1px }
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

/**
 * `--clara` comes first because the rules use it, and `--marca` only through its value; nothing
 * uses `--outra`.
 */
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

test('another site gets what it has no rule or value for', () => {
  expect(estilosQueFaltam(CSS, ['body { --marca: blue }'])).toBe(CSS.replace('  --marca: #a33;\n', ''))
  // The site knows `.preco`, yet `.aberto` and `#precos` are new to it, so these two rules stay.
  // With the `.preco` colour rule gone, nothing asks for `--clara` any more.
  expect(
    estilosQueFaltam(CSS, ['.preco { --marca: blue } @keyframes surgir {}']),
  ).toBe(`.preco.aberto > .md\\:w-1\\/2 { animation: surgir 1s }
#precos:is(.a, .preco) { margin: 0 }
`)
  expect(estilosQueFaltam(CSS, [CSS])).toBe('')
})
