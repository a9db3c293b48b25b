import { appendFile, open, readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { terminarGravacoes } from '../../base/disco/disco'
import { acrescentar, gravarSessao, lerConversa, lerSessao, limpar } from './conversas'

let pasta: string
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  pasta = emDados('conversas')
})

const EM = '2025-03-01T12:00:00.000Z'
const dizer = (texto: string, site = 'loja') => acrescentar(site, 'voce', texto, EM)
const textos = async (site = 'loja') => (await lerConversa(site)).map(({ texto }) => texto)
const noDisco = async () => {
  const [arquivo = '', ...outros] = await readdir(pasta)
  expect(outros).toEqual([])
  return { arquivo: join(pasta, arquivo), linhas: (await readFile(join(pasta, arquivo), 'utf8')).split('\n') }
}

test('a site gets back its own conversation, as it was said, until a new one begins', async () => {
  await dizer('  um título\ncom "aspas"\u2028e parágrafos\r\n ')
  await dizer(' \n ')
  await acrescentar('loja', 'agente', 'feito', EM)
  await dizer('outro site', 'bar')
  expect(await lerConversa('loja')).toEqual([
    { quem: 'voce', texto: 'um título\ncom "aspas"\u2028e parágrafos', em: EM },
    { quem: 'agente', texto: 'feito', em: EM },
  ])
  await gravarSessao('loja', 'a')
  await limpar('loja')
  expect([await lerConversa('loja'), await lerSessao('loja')]).toEqual([[], null])
  expect(await textos('bar')).toEqual(['outro site'])
})

test('the session to resume is the last one, written down only when it changes', async () => {
  for (const id of [null, 'a', 'a', 'b', 'a']) await gravarSessao('loja', id)
  expect(await lerSessao('loja')).toBe('a')
  expect((await noDisco()).linhas).toHaveLength(4)
  await gravarSessao('loja', null)
  expect(await lerSessao('loja')).toBeNull()
})

test('a long file is cut down to what is needed, and loses nothing that is said meanwhile', async () => {
  for (const id of ['velha', 'nova']) void gravarSessao('loja', id)
  for (let i = 1; i <= 598; i++) void dizer(`${i}`)
  expect(await textos()).toHaveLength(60)
  expect((await noDisco()).linhas).toHaveLength(601) // 600, and nothing after the last line's end.

  const ditas = [dizer('599'), lerConversa('loja'), dizer('600'), lerConversa('loja'), dizer('601')]
  await Promise.all(ditas)
  expect((await noDisco()).linhas).toHaveLength(1 + 60 + 2 + 1)
  expect(await textos()).toEqual(Array.from({ length: 60 }, (_, i) => `${542 + i}`))
  expect(await lerSessao('loja')).toBe('nova')
})

test('what a newer Mivo has written outlives the cut of a long file', async () => {
  await dizer('antes')
  const { arquivo } = await noDisco()
  const nova = '{"t":"resumo","texto":"o que foi dito"}'
  await appendFile(arquivo, `${nova}\n`)
  for (let i = 1; i <= 600; i++) void dizer(`${i}`)
  expect(await textos()).toHaveLength(60)
  const { linhas } = await noDisco()
  expect([linhas.length, linhas[0]]).toEqual([62, nova])
})

test('what is said while the disk is full is there at once, and is written when there is room', async () => {
  await dizer('antes')
  const { arquivo } = await noDisco()
  const cheio = await open(arquivo)
  const recusar = vi
    .spyOn(Object.getPrototypeOf(cheio), 'appendFile')
    .mockRejectedValue(Object.assign(new Error('cheio'), { code: 'ENOSPC' }))
  await cheio.close()
  await dizer('durante')
  expect(await textos()).toEqual(['antes', 'durante'])
  expect((await noDisco()).linhas).toHaveLength(2)
  recusar.mockRestore()
  await terminarGravacoes()
  expect((await noDisco()).linhas).toHaveLength(3)
  expect(await textos()).toEqual(['antes', 'durante'])
})

test('lines that make no sense are passed over, and one cut off does not swallow the next', async () => {
  await dizer('antes')
  const { arquivo } = await noDisco()
  await appendFile(
    arquivo,
    `[]\n{"t":"msg","quem":"sistema","texto":"x","em":"${EM}"}\n{"t":"msg","quem":"vo`,
  )
  await dizer('depois')
  expect(await textos()).toEqual(['antes', 'depois'])
})
