/*
 * Puts the same piece into a site on disk twice, then reads back the page and the style sheet. The
 * markup has to arrive both times, the styles once, and nothing in them may reach beyond the
 * piece.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { inserirPeca } from './inserir'

const CSS = `/* From Uiverse.io by jane */
:root { --cor: red }
a[href="#on"], #on:checked ~ .card > b { animation: girar 1s, outra 2s }
@keyframes girar { from { opacity: 0 } }
.card { &:hover { color: red } @media (width < 600px) { b { color: red } } }
.after\\:a:after, ::-webkit-scrollbar-thumb:hover { color: red }`

test('the styles of a piece hold in the piece alone, also in its second copy', async () => {
  const site = { realRoot: await pastaDoTeste(), tipo: 'estatico' } as ProjectRecord
  const ler = (rel: string) => readFile(join(site.realRoot, rel), 'utf8')
  await writeFile(join(site.realRoot, 'index.html'), '<main></main>')
  for (let i = 0; i < 2; i++)
    expect(await inserirPeca(site, { id: 'uv.x', css: CSS }, '<input id="on">')).toEqual({ ok: true })
  // The second copy's id gets a number, which is why the sheet below also selects by `[id|="on"]`:
  // that matches "on" and "on-2".
  expect((await ler('index.html')).match(/<section class="peca-uv-x">|id="[^"]+"/g)).toEqual([
    '<section class="peca-uv-x">',
    'id="on"',
    '<section class="peca-uv-x">',
    'id="on-2"',
  ])
  // Splits after the centring rules; a single remaining part proves that the second insertion
  // added no styles.
  expect((await ler('mivo-estilos.css')).split('box-sizing: border-box;\n}\n').slice(1)).toEqual([
    `/* From Uiverse.io by jane */
.peca-uv-x { --cor: red }
a[href="#on"]:is(.peca-uv-x *), :is(#on, [id|="on"]):checked ~ .card > b:is(.peca-uv-x *) { animation: peca-uv-x-girar 1s, outra 2s }
@keyframes peca-uv-x-girar { from { opacity: 0 } }
.card:is(.peca-uv-x *) { &:hover { color: red } @media (width < 600px) { b { color: red } } }
.after\\:a:is(.peca-uv-x *):after, :is(.peca-uv-x *)::-webkit-scrollbar-thumb:hover { color: red }
`,
  ])
  // An unclosed block is refused before anything is inserted.
  expect(await inserirPeca(site, { id: 'b', css: 'b {' }, '<b></b>')).toMatchObject({ ok: false })
})
