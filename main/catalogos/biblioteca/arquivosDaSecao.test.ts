/*
 * These tests carry a section from one site into another by way of the library in the data folder.
 * Before each of them a fresh folder gets its own data folder and an old site, so no kept file
 * passes from one test to the next. A section is saved with salvarSecao, and the tests then look
 * either at the files in the library or at a second site that the section was put into. The data
 * folder has to be set before anything is saved, because the library's paths are built from it.
 */
import { mkdir, readdir, readFile, rm, truncate, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { limparArquivos } from './arquivosDaSecao'
import { inserirSalvo } from './inserir'
import { salvos } from './kitsEBlocos'
import { salvarSecao } from './salvarSecao'

/**
 * The addresses are awkward on purpose: a query after the font's name, an encoded space with a
 * capital extension, a fragment, and falta.png, which is not on the disk.
 */
const PAGINA = `<style>@font-face { font-family: "Ícones"; src: url(letras/i.woff2?v=4) } .i { font: 1em/1 Ícones }</style>
<main><section class="i" style="background: url('fundo%20novo.JPG')"><img src="foto.png#a" srcset="foto.png 1x, falta.png 2x"></section><p></p><section></section></main>`

let pasta: string
let velho: ProjectRecord
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(join(pasta, 'dados'))
  velho = await criarSite('velho', 'estatico', {
    'index.html': PAGINA,
    'foto.png': 'foto',
    'fundo novo.JPG': 'fundo',
    'letras/i.woff2': 'letras',
  })
})

async function criarSite(id: string, tipo: 'vite' | 'estatico', arquivos: Readonly<Record<string, string>>) {
  const realRoot = join(pasta, id)
  for (const [rel, texto] of Object.entries(arquivos)) {
    await mkdir(dirname(join(realRoot, rel)), { recursive: true })
    await writeFile(join(realRoot, rel), texto)
  }
  return { realRoot, id, name: id, tipo } as ProjectRecord
}

test.each([
  ['estatico', '', {}],
  ['vite', 'public/', { 'package.json': '{"scripts":{"dev":"vite"},"devDependencies":{"vite":"7"}}' }],
] as const)(
  'a kept section shows its pictures in a site of type %s, also when its own is gone',
  async (tipo, publica, mais) => {
    expect(await salvarSecao(velho, 'index.html', 0, 'Capa')).toEqual({ ok: true })
    // With the old site gone, whatever the new one shows can only come from the library.
    await rm(velho.realRoot, { recursive: true })
    const novo = await criarSite('novo', tipo, { 'index.html': '<main></main>', ...mais })
    await inserirSalvo(novo, (await salvos.listar())[0]!)
    const ler = (rel: string) => readFile(join(novo.realRoot, rel), 'utf8')
    const textos = (await ler('index.html')) + (await ler('mivo-estilos.css'))
    // The addresses come in the order of the text: background, src, srcset, then the font from the
    // stylesheet. The fragment is not matched, and falta.png, which was not copied, gets no
    // address under img.
    const enderecos = Array.from(textos.matchAll(/\b(?:img|fontes)\/[-\w]+\.\w+/g), ([rel]) => rel)
    expect(await Promise.all(enderecos.map(rel => ler(publica + rel)))).toEqual([
      'fundo',
      'foto',
      'foto',
      'letras',
    ])
    // The back reference asks for the same new font name in the shorthand and in the font-face
    // rule; if only one were renamed, the letters would be lost.
    expect(textos).toMatch(/font: 1em\/1 (salva-\w+-Ícones) .*font-family: "\1"/s)
  },
)

test('the library has the files of a section as long as it shows them, and none that are too large', async () => {
  const guardados = () => readdir(join(emDados('arquivosDosBlocos'), 'capa'))
  await salvarSecao(velho, 'index.html', 0, 'Capa')
  await writeFile(join(velho.realRoot, 'foto.png'), 'outra')
  await salvarSecao(velho, 'index.html', 0, 'Capa')
  // Other bytes give foto.png another hash and so another name. The count stays at 3 only if the
  // earlier copy is removed.
  expect(await guardados()).toHaveLength(3)
  // The file is stretched to 3 GiB, so it has to be refused by its size alone, before it is read.
  await truncate(join(velho.realRoot, 'foto.png'), 3 * 2 ** 30)
  expect(await salvarSecao(velho, 'index.html', 0, 'Capa')).toMatchObject({
    motivo: expect.stringContaining('25 MB'),
  })
  expect(await guardados()).toHaveLength(3)
  await limparArquivos('capa')
  expect(await guardados()).toEqual([])
})

test('a drawing comes along unless it would run code in the new site', async () => {
  const svg = (dentro: string) => `<svg xmlns="http://www.w3.org/2000/svg">${dentro}</svg>`
  const site = await criarSite('desenhos', 'estatico', {
    'index.html': '<main><section><img src="flor.svg"><a href="mal.svg">ver</a></section></main>',
    'flor.svg': svg('<path d="M0 0h9"/>'),
    'mal.svg': svg('<script>alert(1)</script>'),
  })
  await salvarSecao(site, 'index.html', 0, 'Flor')
  // The link's drawing holds a script element, so it is passed over, while the rest of the section
  // is still saved.
  expect(await readdir(join(emDados('arquivosDosBlocos'), 'flor'))).toEqual([
    expect.stringMatching(/^flor-.*svg$/),
  ])
})
