/*
 * Each test plays the agent by writing files into the copy of a site, then has colher move the
 * studies among them to the project, where they are listed, read and deleted. pedirDesenho goes
 * the other way and lays existing studies into the copy to be refined. The tests run on real
 * folders, so leftovers and links count too.
 */
import { mkdir, readdir, readFile, rename, symlink, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { colher, lerHtml, lerParaUsar, listar, pedirDesenho, remover } from './estudos'

let projeto: string
let copia: string
beforeEach(async () => {
  projeto = await pastaDoTeste()
  copia = join(projeto, 'Padaria - Copy')
  await mkdir(copia)
})

/**
 * Creates missing folders on each call, since colher may have removed mivo-estudos after the round
 * before.
 */
async function por(arquivos: Record<string, string>, onde = join(copia, 'mivo-estudos')) {
  for (const [rel, html] of Object.entries(arquivos)) {
    await mkdir(dirname(join(onde, rel)), { recursive: true })
    await writeFile(join(onde, rel), html)
  }
}
const desenhar = async (arquivos: Record<string, string>) => {
  await por(arquivos)
  return colher(copia)
}
/**
 * The callback returns the paths it is given, so a test sees which copies were laid out.
 */
const preparar = (refinar: string[]) => pedirDesenho(copia, refinar, copias => copias)
const naCopia = () => readdir(copia, { recursive: true })
const titulos = async () => (await listar(projeto)).map(({ id, titulo }) => `${id}: ${titulo}`)

test('what the agent has drawn leaves the site and takes the place of no other study', async () => {
  const mesa = '<!doctype html><title>Mesa de domingo</title>'
  // At 121 characters the title is too long to be shown, so this study is listed by its file name,
  // as is one without a title.
  expect(await desenhar({ '1.html': mesa, '2.htm': `<title>${'x'.repeat(121)}</title>` })).toBe(2)
  expect(await naCopia()).toEqual([])
  expect(await desenhar({ '1.html': '<title>Caf&eacute;</title>', 'notas.txt': '' })).toBe(1)
  // A file that is no study stays behind, and keeps its folder from being removed.
  expect(await naCopia()).toEqual(['mivo-estudos', join('mivo-estudos', 'notas.txt')])
  expect(await desenhar({ '1.html': 'sem nome', '2.htm': '' })).toBe(2)
  // A taken name gets the next free number: the third 1.html finds 1 and 1-2 in use and becomes
  // 1-3. The clash is judged without the extension's exact form, so a second 2.htm becomes
  // 2-2.html.
  expect(await titulos()).toEqual([
    '1-2.html: Café',
    '1-3.html: 1-3',
    '1.html: Mesa de domingo',
    '2-2.html: 2-2',
    '2.htm: 2',
  ])
  expect(await lerHtml(projeto, '1.html')).toBe(mesa)
})

test('the agent gets copies to go on from, and what it draws in one of them is a study as well', async () => {
  await desenhar({ '1.html': 'um', '2.html': 'dois' })
  // '../1.html' is cut down to its file name, and a study that doesn't exist is left out without
  // an error.
  const copias = await preparar(['2.html', '../1.html', 'outro.html'])
  expect(copias).toEqual(['mivo-estudos/refinar/2.html', 'mivo-estudos/refinar/1.html'])
  expect(await readFile(join(copia, copias[0]!), 'utf8')).toBe('dois')

  // The copy of 2.html is still there unchanged and isn't counted; the changed copy of 1.html
  // becomes a new study, leaving its original as it was.
  expect(await desenhar({ 'refinar/1.html': 'um, com botão', '1.html': 'novo' })).toBe(2)
  expect(await naCopia()).toEqual([])
  expect(await lerHtml(projeto, '1.html')).toBe('um')
  expect(await lerHtml(projeto, '1-2.html')).toBe('novo')
  expect(await lerHtml(projeto, '1-3.html')).toBe('um, com botão')

  // A study that the person has thrown away meanwhile doesn't come back.
  await preparar(['2.html'])
  await remover(projeto, '2.html')
  expect(await colher(copia, () => true)).toBe(0)
  expect(await colher(copia)).toBe(0)
  expect(await naCopia()).toEqual([])
})

test('a link that the agent has made brings nothing from elsewhere', async () => {
  const fora = join(projeto, 'Documentos')
  await por({ 'contrato.html': 'x' }, fora)
  await symlink(fora, join(copia, 'mivo-estudos'), 'junction')
  expect(await colher(copia)).toBe(0)
  // This has to replace the link with a real folder: otherwise the next write would land in
  // Documentos and show up in the last listing.
  expect(await preparar([])).toEqual([])
  await por({ '1.html': '' })
  await symlink(fora, join(copia, 'mivo-estudos/refinar'), 'junction')
  expect(await colher(copia)).toBe(1)
  // Clears refinar, without which the next symlink would fail because the name is taken.
  await preparar([])
  await symlink(fora, join(copia, 'mivo-estudos/refinar'), 'junction')
  await preparar(['1.html'])
  expect(await readdir(fora)).toEqual(['contrato.html'])

  // A folder can end in .html too, and must not be taken for a study.
  await rename(fora, join(copia, 'mivo-estudos', 'pasta.html'))
  expect(await colher(copia)).toBe(0)
})

test('only a whole study becomes something else, and only a study is read or deleted', async () => {
  await por({ 'segredo.txt': 'x' }, join(projeto, 'mivo essentials/estudos'))
  // The limit counts characters, not bytes: 'á' takes two bytes in UTF-8, yet 800,000 of them
  // pass. One more and the study can still be viewed, cut to the limit, but not used, since half a
  // page would be passed on as whole.
  await desenhar({ 'longo.html': 'á'.repeat(800_001), 'vazio.html': ' \n', 'bom.html': 'á'.repeat(800_000) })
  expect(await lerParaUsar(projeto, 'longo.html')).toMatchObject({
    ok: false,
    motivo: expect.stringContaining('pesado demais'),
  })
  expect(await lerHtml(projeto, 'longo.html')).toHaveLength(800_000)
  expect(await lerParaUsar(projeto, 'vazio.html')).toEqual({ ok: false, motivo: 'este estudo está vazio' })
  expect(await lerParaUsar(projeto, 'bom.html')).toMatchObject({ ok: true })
  for (const id of ['segredo.txt', '../deploy.json', 'nada.html']) {
    expect(await lerHtml(projeto, id)).toBeNull()
    expect(await remover(projeto, id)).toBe(false)
  }
  // As with refining, the path is cut to its file name, so this deletes the study bom.html and
  // nothing a folder above.
  expect(await remover(projeto, '../bom.html')).toBe(true)
  expect(await titulos()).toEqual(['longo.html: longo', 'vazio.html: vazio'])
})
