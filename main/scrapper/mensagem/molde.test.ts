/*
 * Checks the template against real files in a fresh folder: first that quick changes are read back
 * at once and the last one reaches the disk, then that `lerMolde` turns damaged content into a
 * valid template.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { gravarMolde, lerMolde } from './molde'

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
})

test('while somebody types, the newest text counts at once and is what stays', async () => {
  expect(await lerMolde()).toEqual({ nome: '', variacoes: [] })
  const comNome = (nome: string) => ({ nome, variacoes: [{ id: 'v1', texto: 'Oi', ativa: false }] })
  // Not awaited, so the three changes overlap and the read below comes before they have settled.
  const gravacoes = ['D', 'De', 'Den'].map(nome => gravarMolde(comNome(nome)))
  expect(await lerMolde()).toEqual(comNome('Den'))
  await Promise.all(gravacoes)
  usarPastaDeDados(pasta)
  expect(await lerMolde()).toEqual(comNome('Den'))
  expect(await readFile(emDados('moldeDaMensagem'), 'utf8')).toBe(JSON.stringify(comNome('Den'), null, 2))
})

// In the last row what isn't a record is dropped before ids are given, so the first `{}` gets '0'
// although it stood second. The last `{}` is beyond the limit of variations.
test.each<[string, unknown, object]>([
  ['no record', [], { nome: '', variacoes: [] }],
  ['no list', { nome: 7, variacoes: 'x' }, { nome: '', variacoes: [] }],
  [
    'too much and too little',
    {
      nome: 'n'.repeat(121),
      variacoes: ['x', {}, { id: 'b', texto: 't'.repeat(701), ativa: false }, 1, 2, {}],
    },
    {
      nome: 'n'.repeat(120),
      variacoes: [
        { id: '0', texto: '', ativa: true },
        { id: 'b', texto: 't'.repeat(700), ativa: false },
      ],
    },
  ],
])('a file with %s is mended', async (_, conteudo, lido) => {
  // The test writes the file itself, past `gravarMolde`, so it has to create the folder too.
  await mkdir(`${pasta}/scrapper`)
  await writeFile(emDados('moldeDaMensagem'), JSON.stringify(conteudo))
  expect(await lerMolde()).toEqual(lido)
})
