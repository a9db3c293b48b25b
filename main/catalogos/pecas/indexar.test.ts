/*
 * Builds small archives in memory and has `lerPacote` read them, so that paths, cleaning, names,
 * ids and order are tested together as one run. Each rule is seen only through the resulting
 * pieces and the counts of what was left out.
 */
import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { lerPacote } from './indexar'

/**
 * Enough to keep a piece from being left out as "sem-css" or "vazia".
 */
const ESTILO = '<style>.b{color:red}</style>'

const pacote = (arquivos: Record<string, string>) =>
  zipSync(
    Object.fromEntries(
      Object.entries(arquivos).map(([nome, texto]) => [`galaxy-main/${nome}`, strToU8(texto)]),
    ),
  )

test('a page of the collection becomes a piece', () => {
  // The byte order mark, the "\r\n" and all that follows the styles must vanish. Of the tags, the
  // empty one and the one with 31 characters go, as 30 is the limit.
  const { pecas } = lerPacote(
    pacote({
      'Buttons/jane_cool-btn.html': `\ufeff<button onclick="x()">Oi</button>\r\n<style media=all>\r
/* From Uiverse.io by jane-9  - Tags: button, Hover,, ${'x'.repeat(31)}, 3d */\r\n.b{color:red}\r\n</style><p>resto`,
    }),
  )
  expect(pecas).toEqual([
    {
      id: 'uv-botao-cool-btn',
      nome: 'botão hover e 3D',
      tipo: 'botao',
      tags: ['button', 'hover', '3d'],
      autor: 'jane-9',
      markup: '<button onclick="x()">Oi</button>',
      css: `/* From Uiverse.io by jane-9  - Tags: button, Hover,, ${'x'.repeat(31)}, 3d */\n.b{color:red}`,
    },
  ])
})

test('pieces stand by kind, and no two have the same id', () => {
  const longo = 'a'.repeat(60)
  // The long names are cut to 48 characters and then clash; the second id is shortened to 44
  // first, so that its number fits.
  const { pecas, contagens } = lerPacote(
    pacote({
      'Tooltips/ana_dica.html': `<i></i>${ESTILO}`,
      'Buttons/jane_cool-btn.html': `<i></i>${ESTILO}`,
      'buttons/joe_Cool Btn!.HTM': `<i></i>${ESTILO}`,
      [`Cards/jane_${longo}.html`]: `<i></i>${ESTILO}`,
      [`Cards/joe_${longo}.html`]: `<i></i>${ESTILO}`,
    }),
  )
  expect(pecas.map(({ tipo }) => tipo)).toEqual(['botao', 'botao', 'cartao', 'cartao', 'dica'])
  const ids = pecas.map(({ id }) => id)
  expect(ids).toEqual(expect.arrayContaining(['uv-botao-cool-btn', 'uv-botao-cool-btn-2', 'uv-dica-dica']))
  expect(new Set(ids).size).toBe(5)
  for (const id of ids) expect(id).toMatch(/^[a-z\d][a-z\d-]{0,47}$/)
  expect(contagens).toEqual({ guardadas: 5, descartadas: {}, porTipo: { botao: 2, cartao: 2, dica: 1 } })
})

// The letter "á" takes two bytes: 60,000 of them stay below the 180,000 bytes at which unpacking
// is spared, and are refused by their characters afterwards. 600,000 are refused unread.
test.each([
  ['caminho', 'Buttons/readme.html', `<i></i>${ESTILO}`],
  ['caminho', 'Buttons/_x.html', `<i></i>${ESTILO}`],
  ['caminho', 'Misc/jane_x.html', `<i></i>${ESTILO}`],
  ['caminho', 'jane_x.html', `<i></i>${ESTILO}`],
  ['grande-demais', 'Cards/jane_x.html', `${'á'.repeat(60_000)}${ESTILO}`],
  ['grande-demais', 'Cards/jane_x.html', `${'á'.repeat(600_000)}${ESTILO}`],
  ['sem-css', 'Cards/jane_x.html', '<!-- From Uiverse.io by jane - Tags: tailwind --><p class="p-4">Oi</p>'],
  ['vazia', 'Cards/jane_x.html', `<!-- só --><script>${'i()'}</script>${ESTILO}`],
  ['vazia', 'Cards/jane_x.html', '<i></i><style>/* só */ @import "//x.test/a.css";</style>'],
])('%s: %s is left out', (motivo, caminho, texto) => {
  // The README isn't HTML, so it must not show up in the counts.
  const { pecas, contagens } = lerPacote(pacote({ [caminho]: texto, 'README.md': '# Galaxy' }))
  expect(pecas).toEqual([])
  expect(contagens.descartadas).toEqual({ [motivo]: 1 })
})

test.each([
  ['Cards', 'card, glassmorphism, blue, hover', '', 'cartão vidro e hover'],
  ['Cards', 'blue, card, constructor', '', 'cartão constructor e azul'],
  ['loaders', 'loader, css', '@keyframes a{} i{transition:all 1s}', 'carregando'],
  ['loaders', '', '@keyframes a{} i{background:linear-gradient(red,blue)}', 'carregando com degradê'],
  ['Buttons', 'btn', 'i{border-radius:999px;transition : none}', 'botão redondo'],
  ['Buttons', 'btn', 'i{color:red}', 'botão'],
])('of %s, a piece tagged "%s" with %j is called %s', (pasta, tags, css, nome) => {
  // The fixed rule keeps rows without CSS from being left out as "vazia", since a comment alone
  // counts as nothing.
  const texto = `<i></i><style>/* From Uiverse.io by ana - Tags: ${tags} */i{margin:0}${css}</style>`
  expect(lerPacote(pacote({ [`${pasta}/ana_x.html`]: texto })).pecas[0]?.nome).toBe(nome)
})
