/*
 * Runs the base of leads against real files, with a new data folder for each test. The tests
 * change the base through its own functions, then compare what memory answers with what the file
 * holds, and some write to the file directly to play another run of the application. Setting the
 * same data folder again stands for a restart: what was stored is read anew, and what only memory
 * knew is gone. The last two tests cover the order of the board and its delivery in parts.
 */
import { mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { beforeEach, expect, test } from 'vitest'
import { todasAsPartes } from '../../../shared/partes'
import type { Lead } from '../../../shared/registros/scrapper'
import { leadDeTeste } from '../../../test/apoio/lead'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { usarPastaDeDados } from '../../base/disco/dados'
import { apagarLeads, guardarPesquisa, juntar, lerLeads, MAX_LEADS, mudarLead, recuperarLeads } from './leads'
import { listarLeads, parteDosLeads } from './lista'

let pasta: string
let arquivo: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  arquivo = `${pasta}/scrapper/leads.json`
  usarPastaDeDados(pasta)
})

const ids = (leads: readonly Lead[]) => leads.map(({ id }) => id)

/**
 * Puts any content in the file before the base is first used. mkdir fails if the folder is there
 * already, so this can be called only once in a test, and before anything is stored.
 */
async function guardado(conteudo: unknown): Promise<void> {
  await mkdir(`${pasta}/scrapper`)
  await writeFile(arquivo, JSON.stringify(conteudo))
}

test('no business enters twice, and what is known stays as it is', async () => {
  await juntar([
    leadDeTeste('a', { telefone: '(13) 3222-1207' }),
    leadDeTeste('b', { nome: 'São João', cidade: 'Santos' }),
  ])
  // c has the phone of a in another form, and d the name and town of b without accents or
  // capitals. e and f are both new but share a phone, so only e enters; f isn't counted in
  // repetidos, which is for businesses that the base had before.
  const novos = [
    leadDeTeste('c', { telefone: '+55 13 3222 1207', email: 'novo@x.br' }),
    leadDeTeste('d', { nome: 'sao joao', cidade: 'SANTOS' }),
    leadDeTeste('e', { telefone: '13 91111-2222' }),
    leadDeTeste('f', { telefone: '13 91111-2222' }),
  ]
  expect(await juntar(novos)).toEqual({ entraram: [novos[2]], repetidos: 2, sobraram: 0, noDisco: true })
  // Another run of the application finds the same.
  usarPastaDeDados(pasta)
  const lidos = await lerLeads()
  expect(ids(lidos)).toEqual(['a', 'b', 'e'])
  expect(lidos[0]!.email).toBe('')
})

test('writers that come at the same time lose nothing, and what changes nothing writes nothing', async () => {
  const muitos = Array.from({ length: 20 }, (_, i) => leadDeTeste(`l${i}`))
  // The deletion is asked for last, so it has to find l3 already there, although nothing has been
  // awaited in between.
  await Promise.all([...muitos.map(um => juntar([um])), apagarLeads(['l3'])])
  expect(ids(await lerLeads())).toEqual(ids(muitos).filter(id => id !== 'l3'))
  const antes = await stat(arquivo)
  expect(await apagarLeads(['nenhum'])).toBe(0)
  expect(await juntar([leadDeTeste('l1')])).toMatchObject({ entraram: [], repetidos: 1 })
  // A file that is replaced by a new one gets another inode, so the same number shows that none
  // took its place.
  expect((await stat(arquivo)).ino).toBe(antes.ino)
})

test('a full base takes only what it has room for, and says so', async () => {
  // This leaves room for exactly one: x enters, and y is counted in sobraram.
  await guardado(Array.from({ length: MAX_LEADS - 1 }, (_, i) => ({ id: `v${i}`, nome: 'velho' })))
  const [x, y] = [leadDeTeste('x'), leadDeTeste('y')]
  expect(await juntar([x, y])).toEqual({ entraram: [x], repetidos: 0, sobraram: 1, noDisco: true })
  expect(JSON.parse(await readFile(arquivo, 'utf8'))).toHaveLength(MAX_LEADS)
})

test('older leads get the fields that they lack, and what is no lead falls away', async () => {
  // A null counts as lacking, so email becomes an empty text. An entry without a text for both id
  // and nome is no lead.
  await guardado([{ id: 'a', nome: 'Velha', email: null, score: 50 }, { id: 'sem nome' }, 'lixo'])
  expect(await lerLeads()).toMatchObject([
    { id: 'a', email: '', abordagem: '', enriquecido: [], siteScan: null, temInstagram: false },
  ])
})

test('what cannot be read is put aside before anything takes its place', async () => {
  await guardado({ leads: 'de outro jeito' })
  expect(await lerLeads()).toEqual([])
  await juntar([leadDeTeste('a')])
  expect(ids(await lerLeads())).toEqual(['a'])
  expect((await readdir(`${pasta}/scrapper`)).sort()).toEqual([
    'leads.json',
    expect.stringMatching(/^leads\.json\.ilegivel-/),
  ])
})

test('nothing is lost of what somebody else does to the file meanwhile', async () => {
  const [a, b, c] = [leadDeTeste('a'), leadDeTeste('b'), leadDeTeste('c')]
  await juntar([a, b])
  // Reads the file itself, because lerLeads leaves out whatever isn't a lead, such as estranho.
  const noArquivo = async () => JSON.parse(await readFile(arquivo, 'utf8'))
  // Another run of the application adds a lead, and a newer one something that isn't known here.
  const estranho = { tipo: 'pasta' }
  // The base still remembers a and b only. Deleting a must therefore work on what the file holds
  // now, or c and estranho would be lost with the next write.
  await writeFile(arquivo, JSON.stringify([a, estranho, b, c]))
  await apagarLeads(['a'])
  expect(await noArquivo()).toEqual([estranho, b, c])
  await apagarLeads(['b'])
  expect(await noArquivo()).toEqual([estranho, c])
  expect(await lerLeads()).toEqual([c])
  // With the file gone, memory supplies c. The entry that isn't a lead was never part of the list
  // in memory, so it is missing here.
  await rm(arquivo)
  await juntar([a])
  expect(await noArquivo()).toEqual([c, a])
  // Its copy of before still has what wasn't known.
  await writeFile(arquivo, '[{"id":')
  await juntar([b])
  expect(await noArquivo()).toEqual([estranho, c, a, b])
})

test('what research finds out joins what has become of a lead meanwhile', async () => {
  const antes = [leadDeTeste('a'), leadDeTeste('b')]
  await juntar(antes)
  const pesquisado = { ...antes[0]!, instagram: 'https://instagram.com/a', temInstagram: true }
  // Results for b arrive while it is being deleted. guardarPesquisa only changes leads that are
  // still in the list, so it can't bring b back, and the score of a is worked out again with its
  // Instagram.
  await Promise.all([apagarLeads(['b']), guardarPesquisa([pesquisado, antes[1]!])])
  expect(await lerLeads()).toMatchObject([{ id: 'a', temInstagram: true, score: 82 }])
})

test('deleted leads come back whole and in their places, with what was still being done for them', async () => {
  const todos = ['a', 'b', 'c', 'd', 'e'].map(id => leadDeTeste(id, { abordagem: `Oi, ${id}!` }))
  await juntar(todos)
  // Each place is counted without those that went before: b has 1 lead before it, then c has 1 and
  // e has 2. Put back in reverse, e goes to 2, c to 1 and b to 1, which restores a, b, c, d, e.
  await Promise.all([apagarLeads(['b']), apagarLeads(['e', 'c'])])
  // The answer is undefined because c is no longer in the list, but the change still reaches the
  // copy kept for bringing it back.
  expect(await mudarLead('c', lead => ({ ...lead, abordagem: 'Oi, pessoal!' }))).toBeUndefined()
  // A search brings one of them again, as if nobody knew it, and a new one.
  await juntar([leadDeTeste('b'), leadDeTeste('f')])
  // Only b, c and e count: a was never deleted, and the last id is unknown. The b that the search
  // found anew gives way to the deleted one, which still has its abordagem.
  expect(await recuperarLeads(['c', 'a', 'b', 'e', 'nenhum'])).toBe(3)
  const inteiros = todos.with(2, { ...todos[2]!, abordagem: 'Oi, pessoal!' })
  expect((await lerLeads()).slice(0, 5)).toEqual(inteiros)
  // Whatever has come back is no longer remembered as deleted, so asking twice can't enter it
  // twice.
  expect(await recuperarLeads(['b'])).toBe(0)
  // The file has the same, and another run of the application can bring nothing more back.
  await apagarLeads(['d'])
  usarPastaDeDados(pasta)
  expect(await recuperarLeads(['d'])).toBe(0)
  expect(ids(await lerLeads())).toEqual(['a', 'b', 'c', 'e', 'f'])
})

test('what the disk refuses is there all the same, and is stored with what comes next', async () => {
  // A plain file where the folder should be makes every attempt to store fail until it is removed.
  await writeFile(`${pasta}/scrapper`, 'no lugar da pasta')
  expect(await juntar([leadDeTeste('a')])).toMatchObject({ entraram: [{ id: 'a' }], noDisco: false })
  expect(ids(await lerLeads())).toEqual(['a'])
  await rm(`${pasta}/scrapper`)
  expect(await juntar([leadDeTeste('b')])).toMatchObject({ noDisco: true })
  expect(JSON.parse(await readFile(arquivo, 'utf8'))).toMatchObject([{ id: 'a' }, { id: 'b' }])
})

test('the best opportunities come first, then who can be reached, then the alphabet', async () => {
  // d would come first by name, but has no phone. c passes b and a through its Instagram, and
  // Ótica stands before Padaria only because names are compared by the rules of Portuguese and not
  // by character codes.
  await juntar([
    leadDeTeste('z', { score: 40 }),
    leadDeTeste('b', { score: 90, nome: 'Ótica', telefone: '1' }),
    leadDeTeste('a', { score: 90, nome: 'Padaria', telefone: '2' }),
    leadDeTeste('c', { score: 90, nome: 'Zebra', telefone: '3', temInstagram: true }),
    leadDeTeste('d', { score: 90, nome: 'Água' }),
  ])
  expect(ids(await listarLeads())).toEqual(['c', 'b', 'a', 'd', 'z'])
})

test('a table is whole although the board is read again and again meanwhile', async () => {
  // One more than two full parts, so each reading takes three calls: 1,000, 1,000 and 1. Ten
  // readings at once keep at most ten rests, within the 32 that are remembered.
  await guardado(Array.from({ length: 2_001 }, (_, i) => ({ id: `l${i}`, nome: 'um' })))
  const leituras = await Promise.all(Array.from({ length: 10 }, () => todasAsPartes(parteDosLeads)))
  for (const partes of leituras) expect(new Set(partes.flatMap(({ leads }) => ids(leads))).size).toBe(2_001)
})
