/*
 * Checks what the library keeps on disk: kits, downloads and saved sections. Each test gets a data
 * folder of its own, set before anything is stored or listed. Some tests go through the stores
 * alone, while others first write a file by hand with `por` to see what is made of contents that
 * the stores would not have written.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { baixar, baixarPeca, listar, remover } from './baixados'
import { kits, salvos } from './kitsEBlocos'
import { salvarSecao, slug } from './salvarSecao'

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
})

/**
 * Writes the text as it is, past the stores, so that it may be broken. The folder is made first
 * because a new data folder may not have it yet.
 */
async function por(lugar: 'kits' | 'baixados', conteudo: string) {
  await mkdir(dirname(emDados(lugar)), { recursive: true })
  await writeFile(emDados(lugar), conteudo)
}

const kit = (id: string, cliente = id) => ({
  id,
  cliente,
  cores: ['#a4470f'],
  fonteTitulo: 'Young Serif',
  fonteTexto: 'Figtree',
  tom: '',
})

test('a kit that is saved again takes the place of the old one, and none is lost to another', async () => {
  // The three are saved at once, without waiting for each other; a save that wrote back an old
  // list would lose a kit. The second "ana" replaces the first and stands at the end. Removing
  // "caio", who isn't there, changes nothing.
  await Promise.all([kits.salvar(kit('ana')), kits.salvar(kit('bia')), kits.salvar(kit('ana', 'Ana Lima'))])
  await kits.remover('caio')
  expect((await kits.listar()).map(({ cliente }) => cliente)).toEqual(['bia', 'Ana Lima'])
  const guardado = await readFile(join(pasta, 'biblioteca/brand-kits.json'), 'utf8')
  expect(guardado).toBe(`${JSON.stringify(await kits.listar(), null, 2)}\n`)
})

test('a list that makes no sense is kept aside, and what does in one is read', async () => {
  // Only the first entry is usable: the second lacks fields, the third is null, and the last has a
  // capital in its id.
  await por('kits', JSON.stringify([kit('ana'), { id: 'bia' }, null, kit('Caio')]))
  expect(await kits.listar()).toEqual([kit('ana')])
  await por('kits', '[{"id": "ana"')
  // Saving over a file that can't be parsed starts a new list, and the old text must survive whole
  // under another name beside it.
  await kits.salvar(kit('bia'))
  expect(await kits.listar()).toEqual([kit('bia')])
  const arquivos = await readdir(dirname(emDados('kits')))
  const velhos = arquivos.filter(nome => nome !== 'brand-kits.json' && nome.startsWith('brand-kits'))
  expect(await readFile(join(pasta, 'biblioteca', velhos[0]!), 'utf8')).toBe('[{"id": "ana"')
})

const PECA = {
  nome: 'Botão',
  tipo: 'botao',
  tags: ['azul'],
  autor: 'Ana',
  markup: '<b>1</b>',
  css: '',
  licenca: 'MIT',
  fonte: 'Uiverse',
}

test('what was taken stands in the list once, with the time of the first time', async () => {
  const [primeira] = await baixar('abas', 'asset')
  // "abas" is taken again as another family, yet its first entry stays, time and family included.
  await Promise.all([baixar('abas', 'mockup'), baixarPeca('ana_botao.1', PECA), baixar('seo', 'skill')])
  expect(await listar()).toEqual([
    primeira,
    { id: 'ana_botao.1', familia: 'asset', em: expect.any(String), peca: PECA },
    { id: 'seo', familia: 'skill', em: expect.any(String) },
  ])
  expect((await remover('ana_botao.1')).map(({ id }) => id)).toEqual(['abas', 'seo'])
})

test('of a list of downloads that others have changed, what can be used counts', async () => {
  const certo = { id: 'abas', familia: 'asset', em: '2026-01-31T12:00:00.000Z' }
  // Each differs from the good entry in one thing: an unknown family, an id that climbs out of its
  // folder, a piece without its fields.
  const tortos = [
    { ...certo, familia: 'tema' },
    { ...certo, id: '../abas' },
    { ...certo, peca: { nome: 1 } },
  ]
  await por('baixados', JSON.stringify({ itens: [...tortos, certo] }))
  expect(await listar()).toEqual([certo])
  await por('baixados', '[]')
  expect(await listar()).toEqual([])
})

test.each([
  ['Seção de Preços!', 'secao-de-precos'],
  ['a'.repeat(50), 'a'.repeat(40)],
  ['!?', /^item-[\da-f]{8}$/],
])('the id of "%s"', (nome, id) => {
  expect(slug(nome)).toMatch(id)
})

test('a section is stored whole, with its look, or not at all', async () => {
  const site = { name: 'Padaria', realRoot: pasta } as ProjectRecord
  // The tags come on top of the 40,000 letters, which puts it just over the limit.
  const grande = `<section>${'a'.repeat(40_000)}</section>`
  const html = `<link rel="stylesheet" href="mivo-estilos.css"><main><section data-mivo="s0"><p data-mivo="s0-1">1</p></section>${grande}</main>`
  await writeFile(join(pasta, 'index.html'), html)
  await writeFile(join(pasta, 'mivo-estilos.css'), '[data-mivo="s0-1"] { color: red !important; }')
  // The page has two sections, so index 2 is one past the end.
  const salvar = (indice: number) => salvarSecao(site, 'index.html', indice, 'Começo')
  expect(await salvar(0)).toEqual({ ok: true })
  expect(await salvar(1)).toMatchObject({ motivo: expect.stringContaining('40.000') })
  expect(await salvar(2)).toEqual({ ok: false, motivo: 'seção não encontrada' })
  const [salva, ...outras] = await salvos.listar()
  expect(outras).toEqual([])
  // The mark is a new one: in another site, something else may have the old one.
  const marca = /data-mivo="([\da-f]{8})"/.exec(salva!.html)?.[1]
  // The section's own mark is gone, as no style names it. The paragraph's mark is replaced in
  // markup and styles alike, or its red would be lost.
  expect(salva).toMatchObject({
    ...{ id: 'comeco', nome: 'Começo', origem: 'Padaria' },
    html: `<section><p data-mivo="${marca}">1</p></section>`,
    css: expect.stringMatching(`\n\\[data-mivo="${marca}"\\] { color: red !important; }\n$`),
  })
})
