/*
 * Runs the base of leads against a real file, with a folder of its own for each test, and checks
 * who gets in, what is kept, replaced or deleted, and how the list is sorted. The base is read
 * once and then answers from memory, so a test that needs older content writes it with `guardado`
 * before its first call to the base. What reached the disk is checked through the file itself.
 */
import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { beforeEach, expect, test } from 'vitest'
import type { Lead } from '../../shared/registros/scrapper'
import { leadDeTeste } from '../../test/lead'
import { pastaDoTeste } from '../../test/pasta'
import { usarPastaDeDados } from '../disco/dados'
import { apagarLeads, juntar, lerLeads, listarLeads, MAX_LEADS, trocarLeads } from './leads'

let pasta: string
let arquivo: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  arquivo = `${pasta}/scrapper/leads.json`
  usarPastaDeDados(pasta)
})

const ids = (leads: readonly Lead[]) => leads.map(({ id }) => id)

async function guardado(conteudo: unknown): Promise<void> {
  // Fails if the folder is there already, so this comes once in a test and before the base has
  // written anything.
  await mkdir(`${pasta}/scrapper`)
  await writeFile(arquivo, JSON.stringify(conteudo))
}

test('no business enters twice, and what is known stays as it is', async () => {
  await juntar([
    leadDeTeste('a', { telefone: '(13) 3222-1207' }),
    leadDeTeste('b', { nome: 'São João', cidade: 'Santos' }),
  ])
  // Against the base, c has the phone of a in another spelling, and d has the name and city of b
  // without accents or capitals. The phone of f is new to the base but not to the batch, as e
  // brings it first. So only e enters, and three are repeated.
  const novos = [
    leadDeTeste('c', { telefone: '+55 13 3222 1207', email: 'novo@x.br' }),
    leadDeTeste('d', { nome: 'sao joao', cidade: 'SANTOS' }),
    leadDeTeste('e', { telefone: '13 91111-2222' }),
    leadDeTeste('f', { telefone: '13 91111-2222' }),
  ]
  expect(await juntar(novos)).toEqual({ entraram: [novos[2]], repetidos: 3, sobraram: 0 })
  // Another run of the application finds the same.
  usarPastaDeDados(pasta)
  const lidos = await lerLeads()
  expect(ids(lidos)).toEqual(['a', 'b', 'e'])
  // c came with an e-mail for the same phone, and a didn't take it over.
  expect(lidos[0]!.email).toBe('')
})

test('writers that come at the same time lose nothing, and what changes nothing writes nothing', async () => {
  const muitos = Array.from({ length: 20 }, (_, i) => leadDeTeste(`l${i}`))
  // The deletion is called last, so l3 is there to be removed; had it run before l3 came in, l3
  // would still be in the list.
  await Promise.all([...muitos.map(um => juntar([um])), apagarLeads(['l3'])])
  expect(ids(await lerLeads())).toEqual(ids(muitos).filter(id => id !== 'l3'))
  const antes = await stat(arquivo)
  expect(await apagarLeads(['nenhum'])).toBe(0)
  expect(await juntar([leadDeTeste('l1')])).toMatchObject({ entraram: [], repetidos: 1 })
  // A new file put in the place of the old one would have another inode number.
  expect((await stat(arquivo)).ino).toBe(antes.ino)
})

test('a full base takes only what it has room for, and says so', async () => {
  // An id and a name are enough for a record to count as a lead. With 49,999 of them there is one
  // place left: x takes it and y is counted in `sobraram`.
  await guardado(Array.from({ length: MAX_LEADS - 1 }, (_, i) => ({ id: `v${i}`, nome: 'velho' })))
  const [x, y] = [leadDeTeste('x'), leadDeTeste('y')]
  expect(await juntar([x, y])).toEqual({ entraram: [x], repetidos: 0, sobraram: 1 })
  expect(JSON.parse(await readFile(arquivo, 'utf8'))).toHaveLength(MAX_LEADS)
})

test('older leads get the fields that they lack, and what is no lead falls away', async () => {
  // A null counts as lacking, just like a field that isn't there, so the e-mail becomes an empty
  // text. The second record has no name and the third is no record, so both are dropped without
  // spoiling the first.
  await guardado([{ id: 'a', nome: 'Velha', email: null, score: 50 }, { id: 'sem nome' }, 'lixo'])
  expect(await lerLeads()).toMatchObject([
    { id: 'a', email: '', abordagem: '', enriquecido: [], siteScan: null, temInstagram: false },
  ])
})

test('what cannot be read is put aside before anything takes its place', async () => {
  // Valid JSON, but a record instead of a list, which `lerLista` refuses with an error rather than
  // taking it for an empty base.
  await guardado({ leads: 'de outro jeito' })
  expect(await lerLeads()).toEqual([])
  await juntar([leadDeTeste('a')])
  expect(ids(await lerLeads())).toEqual(['a'])
  expect((await readdir(`${pasta}/scrapper`)).sort()).toEqual([
    'leads.json',
    expect.stringMatching(/^leads\.json\.ilegivel-/),
  ])
})

test('what was found out later takes the place of what was known, but for a lead that has been deleted', async () => {
  await juntar([leadDeTeste('a'), leadDeTeste('b')])
  // Not awaited yet, so that the deletion of b comes while this change is under way.
  const trocas = trocarLeads([leadDeTeste('a', { email: 'a@x.br' }), leadDeTeste('b', { email: 'b@x.br' })])
  await Promise.all([apagarLeads(['b']), trocas])
  // b is gone by now. Only leads that are still in the base are replaced, so this adds nothing.
  await trocarLeads([leadDeTeste('b')])
  expect(await lerLeads()).toMatchObject([{ id: 'a', email: 'a@x.br' }])
})

test('the best opportunities come first, then who can be reached, then the alphabet', async () => {
  await juntar([
    leadDeTeste('z', { score: 40 }),
    leadDeTeste('b', { score: 90, nome: 'Ótica', telefone: '1' }),
    leadDeTeste('a', { score: 90, nome: 'Padaria', telefone: '2' }),
    leadDeTeste('c', { score: 90, nome: 'Zebra', telefone: '3', temInstagram: true }),
    leadDeTeste('d', { score: 90, nome: 'Água' }),
  ])
  // z has the lowest score, and d comes after those with a phone although Água is first in the
  // alphabet. Of those three, c is ahead for its Instagram. Between b and a the name decides:
  // Ótica sorts as an O, before Padaria, where plain character codes would put it after.
  expect(ids(await listarLeads())).toEqual(['c', 'b', 'a', 'd', 'z'])
})
