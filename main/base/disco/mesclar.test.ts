/*
 * Changes a stored list through `Arquivo` and compares the whole file afterwards, so that the loss
 * of anything the reader doesn't understand shows. `FORMATO` knows only some fields, types and
 * themes; the rest has to survive around the change.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { aoMenos, ou, texto, um, uteis } from '../../../shared/leitores'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { Arquivo, json } from './disco'

interface Item {
  id: string
  tipo: 'foto' | 'texto'
  nome?: string
}
const lerItem = aoMenos<Item>({ id: texto, tipo: um('foto', 'texto'), nome: ou('', texto) })
const FORMATO = json<{ itens: Item[]; tema: string }>(
  lido => ({
    itens: uteis(lerItem)(Object(lido).itens) ?? [],
    tema: um('claro', 'escuro')(Object(lido).tema) ?? 'claro',
  }),
  { recuo: 0 },
)

const A = { id: 'a', tipo: 'foto', nome: 'A', lente: 35 }
const VIDEO = { id: 'v', tipo: 'video', nome: 'V' }
const B = { id: 'b', tipo: 'texto', nome: 'B' }
/** As a newer Mivo has written it: a field, an entry, a value and a list that this one doesn't know. */
const GUARDADO = { itens: [A, VIDEO, B], tema: 'sepia', albuns: [{ id: 1 }] }

type Itens = (itens: Item[]) => Item[]
const novo: Item = { id: 'n', tipo: 'foto', nome: 'N' }

// `VIDEO` has a type that `lerItem` doesn't know, and it follows the entry with id a. So it goes
// to the end when that one does, comes first when that one is deleted, and gives way only when a
// new entry takes the id v.
test.each<[string, Itens, unknown[]]>([
  ['one is added', itens => [...itens, novo], [A, VIDEO, B, novo]],
  [
    'one is changed',
    itens => itens.map(item => ({ ...item, nome: 'X' })),
    [{ ...A, nome: 'X' }, VIDEO, { ...B, nome: 'X' }],
  ],
  [
    'one is written anew and comes last',
    itens => [...itens.slice(1), { id: 'a', tipo: 'foto', nome: 'Y' }],
    [B, { ...A, nome: 'Y' }, VIDEO],
  ],
  ['the one before is deleted', itens => itens.filter(({ id }) => id !== 'a'), [VIDEO, B]],
  ['all are deleted', () => [], [VIDEO]],
  ['another one takes its place', itens => [...itens, { ...novo, id: 'v' }], [A, B, { ...novo, id: 'v' }]],
])('what isn’t understood stays in the file when %s', async (_, muda, itens) => {
  const caminho = join(await pastaDoTeste(), 'itens.json')
  await writeFile(caminho, `\ufeff${JSON.stringify(GUARDADO)}`)
  const arquivo = new Arquivo(caminho, FORMATO)
  await arquivo.mudar(atual => ({ ...atual, itens: muda(atual.itens) }))
  expect(JSON.parse(await readFile(caminho, 'utf8'))).toEqual({ ...GUARDADO, itens })
  // The first change left `tema` alone, so 'sepia' had to stay although it is read as 'claro'.
  // Only a new value for the field itself replaces it.
  await arquivo.mudar(atual => ({ ...atual, tema: 'escuro' }))
  expect(JSON.parse(await readFile(caminho, 'utf8'))).toEqual({ ...GUARDADO, itens, tema: 'escuro' })
})
