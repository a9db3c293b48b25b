/*
 * Each test writes one style sheet, asks `editarEstilo` for a single change and compares both the
 * message and the whole text of the sheet afterwards, so that a change in the wrong place shows
 * too.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { editarEstilo } from './estiloDoSite'

let raiz: string
beforeEach(async () => {
  raiz = join(await pastaDoTeste(), 'site')
  await mkdir(join(raiz, 'src'), { recursive: true })
})

/**
 * `mudanca` overrides the defaults. With `valorAtual` null no token is looked for, and the change
 * goes straight to the selector's rule.
 */
async function editar(css: string, mudanca: Partial<Parameters<typeof editarEstilo>[1]>) {
  const arquivo = join(raiz, 'src/style.css')
  await writeFile(arquivo, css)
  const padrao = { seletor: 'h1', prop: 'color', valor: 'red', valorAtual: null }
  const feita = await editarEstilo(raiz, { ...padrao, ...mudanca })
  return [feita.ok ? feita.detalhe : feita.motivo, await readFile(arquivo, 'utf8')]
}

const SO_ESTE = 'mudou só este elemento'

// ` #ABC` is trimmed, lowercased and doubled to `#aabbcc` before it is compared. The `:root` in
// the comment is no rule, and the `--marca` of `.b` is no token, so both stay.
test('a value that is a token of the site changes in the token', async () => {
  const css = (cor: string) =>
    `/* :root { --a: #aabbcc } */\n:root{--a:1px;--marca : ${cor}; /* 5,36 */}\n.b{--marca:#abc}`
  expect(await editar(css('#aabbcc'), { valorAtual: ' #ABC' })).toEqual([
    'mudou o token --marca — vale no site inteiro',
    css('red'),
  ])
})

test.each([
  ['in its place', 'h1 { margin: 0; color: blue; }\nh2 {}', 'h1 { margin: 0; color: red; }\nh2 {}'],
  [
    'where the last word on it is',
    'h1 { color: blue }\nh1 { color: green !important }',
    'h1 { color: blue }\nh1 { color: red !important }',
  ],
  ['in the rule that there is', 'h1 {\n\tmargin: 0\n}\n', 'h1 {\n\tmargin: 0;\n\tcolor: red;\n}\n'],
  [
    'at the end, under our own name',
    '@media print { h1 { color: blue } }\r\nh1, h2 {}\r\n@import "a.css"',
    '@media print { h1 { color: blue } }\r\nh1, h2 {}\r\n@import "a.css";\r\n\r\n/* editado no Mivo */\r\n\r\nh1 {\r\n  color: red;\r\n}\r\n',
  ],
  [
    'under the name that is there already',
    '/* editado no Mivo */\n\nh2 {\n  color: red;\n}\n',
    '/* editado no Mivo */\n\nh2 {\n  color: red;\n}\n\nh1 {\n  color: red;\n}\n',
  ],
])('any other is written into the rule of the selector: %s', async (_, antes, depois) =>
  expect(await editar(antes, { valorAtual: 'blue' })).toEqual([SO_ESTE, depois]),
)

test.each([
  [{ valor: 'red } body { top: 0' }, 'h1 {}', 'isto não é um estilo que o CSS entenda'],
  [{ seletor: 'a { } b' }, 'h1 {}', 'isto não é um estilo que o CSS entenda'],
  [{}, 'h1 {', expect.stringMatching(/^há um erro na linha 1 de src\/style\.css/)],
])('%j is not written into %s', async (mudanca, css, motivo) =>
  expect(await editar(css, mudanca)).toEqual([motivo, css]),
)
