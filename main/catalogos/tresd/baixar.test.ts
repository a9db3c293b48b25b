/*
 * Takes 3D models the whole way: fetched from Sketchfab or Poly Haven, stored in a folder each,
 * listed, and copied into a site. One server, started once, answers for both collections and logs
 * what it was asked; the tests change its models and failures to bring about each case. Since the
 * data folder is new for each test, what a test finds on the disk was put there by itself. Results
 * are checked on the files as well as on the answers, because a download must be there whole or
 * not at all.
 */
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { strToU8, zipSync } from 'fflate'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { recusa } from '../../../shared/registros/resultado'
import { desviar } from '../../../test/apoio/desviar'
import { ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { emGlb, fazerVaso } from '../../../test/apoio/vaso'
import { type Colecoes3D, servirColecoes3D } from '../../../test/dubles/colecoes3d'
import { arquivosEm } from '../../base/disco/arvore'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { listarBaixados3D } from './baixados'
import { levarAoSite } from './levarAoSite'
import { doPolyHaven, verAberto } from './polyhaven/baixar'
import { doSketchfab } from './sketchfab/baixar'

/**
 * Mixed case on purpose: the folder is named by the lower-case form, which the tests have to use
 * to find it.
 */
const UID = '0123456789ABCDEF0123456789abcdef'
const VASO = { uid: UID, nome: 'Vaso de Barro', cor: '#b5532f' }
const PEDIDO = {
  uid: UID,
  formato: 'gltf',
  nome: VASO.nome,
  autor: 'Ana Souza',
  autorUrl: 'https://sketchfab.com/anasouza',
  licenca: 'CC Attribution',
} as const
const ABERTO = { id: 'ceramic_vase_01', cor: '#2f6bb5' }

let colecoes: Colecoes3D
beforeAll(async () => {
  colecoes = await servirColecoes3D({})
  await desviar(colecoes.arquivo)
})
afterAll(() => colecoes.fechar())
// armazem isn't among the fields put back here, so a test that changes it has to restore it.
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  Object.assign(colecoes, { sketchfab: [VASO], abertos: [ABERTO], pedidos: [], falha: () => 0 })
})

const pastaDe = (id: string) => join(emDados('tresd'), id)
const ler = (id: string, rel: string) => readFile(join(pastaDe(id), rel))
/**
 * The default token is read at the time of the call, and an empty one doesn't bring it in, so the
 * case without a token can be tested.
 */
const baixar = (mudou = {}, token = colecoes.token) => doSketchfab({ ...PEDIDO, ...mudou }, token, () => {})

/** What a reader of the format needs: each part of the shape and each picture, whole. */
async function abrirGltf(id: string, rel: string): Promise<void> {
  const { buffers, bufferViews, images } = JSON.parse(String(await ler(id, rel)))
  for (const { uri, byteLength } of buffers) expect((await ler(id, uri)).length).toBe(byteLength)
  // Each view is measured against the first buffer, so this holds for models with a single one.
  for (const { byteOffset, byteLength } of bufferViews)
    expect(byteOffset + byteLength).toBeLessThanOrEqual(buffers[0].byteLength)
  for (const { uri } of images) expect(String(await ler(id, uri))).toContain('PNG')
}

test('an archive is unpacked into a model that opens, with the credit beside it', async () => {
  const chegou: number[][] = []
  const feito = await doSketchfab(PEDIDO, colecoes.token, (...quanto) => chegou.push(quanto))
  const [bytes, total] = chegou.at(-1)!
  expect(bytes).toBe(total)
  // The four come from the archive. CREDITO.md is the fifth file in the folder, but being added
  // here it isn't counted.
  expect(feito).toEqual({ ok: true, bytes, arquivos: 4 })

  const id = UID.toLowerCase()
  expect((await arquivosEm(pastaDe(id), [])).sort()).toEqual([
    ...['CREDITO.md', 'license.txt', 'scene.bin', 'scene.gltf', 'textures/scene_diff.png'],
  ])
  await abrirGltf(id, 'scene.gltf')
  expect(String(await ler(id, 'CREDITO.md'))).toBe(`# Vaso de Barro

Modelo 3D de **Ana Souza** — https://sketchfab.com/anasouza

- Licença: CC Attribution
- Página do modelo: https://sketchfab.com/3d-models/${id}

Esta licença exige que o crédito acompanhe o modelo. Ao usar num site,
mantenha o nome do autor visível ou num aviso de créditos da página.
`)
  // Two requests: the service gets the token, the storage that holds the file must not.
  expect(colecoes.pedidos.map(({ cabecalhos }) => cabecalhos.authorization)).toEqual([
    `Token ${colecoes.token}`,
    undefined,
  ])
})

const DOZE_MB = 12 * 1024 ** 2
/**
 * The shape is 12 × 1024² + 1 = 12,582,913 zeros, which pack into very little. The bytes reported
 * are those of the archive, not of what it unpacks to.
 */
const grande = zipSync({ 'scene.gltf': strToU8('{}'), 'scene.bin': new Uint8Array(DOZE_MB + 1) })
/** What others have put beside their models: on a site each of these would be a page, or a script of it or of its host. */
const ALHEIOS = [
  'cor.php.png',
  'ver.html',
  'ver.htm',
  'ver.js',
  'cor.svg',
  'cor.svgz',
  'leia.xml',
  'mais.zip',
  'license',
]
const SCRIPT = '<svg xmlns="http://www.w3.org/2000/svg"><script>roubar()</script></svg>'
const alheios = (pasta: string) =>
  Object.fromEntries(ALHEIOS.map(nome => [`${pasta}/${nome}`, strToU8(SCRIPT)]))
/**
 * The model's two files lie in a folder of their own, which falls away on unpacking. The others
 * aren't unpacked, cor.php.png included, and so the archive itself is kept as source.zip.
 */
const misto = zipSync({ 'a/cena.gltf': strToU8('{}'), 'a/cena.fbx': strToU8('FBX'), ...alheios('a/b') })
const soBlend = zipSync({ 'cena.blend': strToU8('BLENDER') })
/**
 * Level 0 stores the entries uncompressed, as the usdz format requires.
 */
const usdz = zipSync({ 'cena.usdc': strToU8('PXR-USDC'), '0/cor.png': strToU8('PNG') }, { level: 0 })

test.each([
  ['glb', 'of one file', async () => emGlb(await fazerVaso({ ...VASO, id: 'a' })), ['vaso-de-barro.glb']],
  ['usdz', 'of one file that is an archive', async () => usdz, ['vaso-de-barro.usdz']],
  ['gltf', 'with a large shape', async () => grande, ['scene.bin', 'scene.gltf']],
  ['source', 'with pages and scripts', async () => misto, ['cena.fbx', 'cena.gltf', 'source.zip']],
  ['source', 'for other programs', async () => soBlend, ['cena.blend']],
] as const)('%s, %s: nothing of it is lost', async (formato, _, fazer, arquivos) => {
  const bytes = await fazer()
  colecoes.sketchfab = [{ ...VASO, arquivos: { [formato]: bytes } }]
  expect(await baixar({ formato })).toEqual({ ok: true, bytes: bytes.length, arquivos: arquivos.length })
  const id = UID.toLowerCase()
  expect((await readdir(pastaDe(id))).sort()).toEqual(['CREDITO.md', ...arquivos])
  // Where a file is kept as it came, it must equal what was sent, byte for byte. The cases that
  // are only unpacked have no such file.
  const inteiro = arquivos.find(nome => /\.(glb|usdz|zip)$/.test(nome))
  if (inteiro) expect((await ler(id, inteiro)).equals(bytes)).toBe(true)
})

// Each case is a function because the table is built before beforeAll has set colecoes. The
// failures tell the two requests apart by their address: 403 for the service means no permission,
// 403 for the storage an expired link.
test.each<[string, () => unknown, string]>([
  ['no token', () => baixar({}, ''), 'falta o token do Sketchfab — cole em Configurações, na aba Conta'],
  [
    'a token in quotes',
    () => baixar({}, '“x”'),
    'o Sketchfab não aceitou o token — confira em Configurações',
  ],
  ['a wrong token', () => baixar({}, 'x'), 'o Sketchfab não aceitou o token — confira em Configurações'],
  [
    'a model that the account may not have',
    () => baixarCom({ falha: (url: string) => (url.includes('api.') ? 403 : 0) }),
    'este modelo não está liberado para download nesta conta',
  ],
  ['a busy service', () => baixarCom({ falha: () => 429 }), 'o Sketchfab respondeu 429'],
  ['a format that is missing', () => baixar({ formato: 'usdz' }), 'este modelo não oferece o formato usdz'],
  [
    'a link to anywhere',
    () => baixarCom({ armazem: 'https://amazonaws.com.exemplo.com' }),
    'o arquivo viria de um endereço não permitido (amazonaws.com.exemplo.com)',
  ],
  [
    'an open line',
    () => baixarCom({ armazem: colecoes.armazem.replace('https', 'http') }),
    `o arquivo viria de um endereço não permitido (sketchfab-prod-media.s3.amazonaws.com)`,
  ],
  [
    'a link that has expired',
    () => baixarCom({ falha: (url: string) => (url.includes('api.') ? 0 : 403) }),
    'o arquivo respondeu 403',
  ],
  [
    'a page in place of the model',
    () => baixarCom({ sketchfab: [{ ...VASO, arquivos: { gltf: strToU8('<!doctype html>') } }] }),
    'o que chegou não é um modelo',
  ],
])('%s is refused, and leaves nothing', async (_, tentar, motivo) => {
  const { armazem } = colecoes
  expect(await tentar()).toEqual(recusa(motivo))
  Object.assign(colecoes, { armazem })
  // The list leaves out folders still being filled, so this shows that no model was put in its
  // place.
  expect(await listarBaixados3D()).toEqual([])
})
const baixarCom = (mudou: Partial<Colecoes3D>) => {
  Object.assign(colecoes, mudou)
  return baixar()
}

test('an open model comes whole or not at all, and leaves in its folder what the person has put there', async () => {
  const { id } = ABERTO
  // Only one picture fails, after which the files that did come must go too. The folder is read
  // directly because the list would pass over a partial one.
  colecoes.falha = url => (url.includes('diff') ? 503 : 0)
  expect(await doPolyHaven(id, '1k', () => {})).toEqual(recusa('não deu para baixar: resposta 503'))
  expect(await readdir(emDados('tresd'))).toEqual([])

  // An earlier download with two kinds of files: minha.txt has no counterpart in the new one and
  // is carried over, while the old gltf gives way to the new.
  await mkdir(pastaDe(id))
  await writeFile(join(pastaDe(id), 'minha.txt'), 'da pessoa')
  await writeFile(join(pastaDe(id), `${id}.gltf`), 'velho')
  colecoes.falha = () => 0
  expect(await doPolyHaven(id, '1k', () => {})).toMatchObject({ ok: true, arquivos: 3 })
  await abrirGltf(id, `${id}.gltf`)
  expect(String(await ler(id, 'minha.txt'))).toBe('da pessoa')
  expect(String(await ler(id, 'FONTE.txt'))).toBe(`${id}
Poly Haven — https://polyhaven.com/a/${id}
Licença: CC0 (domínio público). Crédito não é exigido.
`)
  expect(colecoes.pedidos.every(({ cabecalhos }) => cabecalhos['user-agent'] === 'Mivo')).toBe(true)
})

test('what can’t be stored leaves an earlier download as it was, and of two at once there is one', async () => {
  const { id } = ABERTO
  await mkdir(emDados('tresd'))
  // A plain file where the folder should be makes the storing fail. Afterwards it must be alone
  // there, with neither a partial folder nor one set aside.
  await writeFile(pastaDe(id), 'em lugar da pasta')
  const calado = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(await doPolyHaven(id, '1k', () => {})).toEqual(recusa('não deu para gravar o arquivo'))
  expect(calado).toHaveBeenCalledOnce()
  calado.mockRestore()
  expect(await readdir(emDados('tresd'))).toEqual([id])
  expect(await readFile(pastaDe(id), 'utf8')).toBe('em lugar da pasta')

  await rm(pastaDe(id))
  colecoes.pedidos = []
  const duas = await Promise.all([1, 2].map(() => doPolyHaven(id, '1k', () => {})))
  // The very same object, not just an equal one: the second call joined the first. The four
  // requests are one for the list of files and three for the files.
  expect(duas[0]).toBe(duas[1])
  expect(colecoes.pedidos).toHaveLength(4)
})

test('a size that a model doesn’t have is replaced by its last one', async () => {
  // 1k isn't offered, so the last entry, 4k, is taken for all three files.
  colecoes.abertos = [{ ...ABERTO, resolucoes: ['2k', '4k'] }]
  await doPolyHaven(ABERTO.id, '1k', () => {})
  expect(colecoes.pedidos.filter(({ url }) => url.includes('/4k/'))).toHaveLength(3)
})

test('to be looked at, its files come without being kept', async () => {
  const visto = await verAberto(ABERTO.id, () => {})
  const { gltf } = await fazerVaso(ABERTO)
  expect(visto).toMatchObject({ ok: true, arquivos: [{ rel: `${ABERTO.id}.gltf` }, {}, {}] })
  expect(visto.ok && String(Buffer.from(visto.arquivos[0]!.bytes))).toBe(gltf)
  expect(await listarBaixados3D()).toEqual([])
})

test('a model that wants a file outside its folder isn’t taken', async () => {
  // A parent folder, an absolute path, a drive letter and backslashes: each is a way out on some
  // system, and all must be refused on every one.
  for (const caminho of ['../fora.bin', '/fora.bin', 'C:/fora.bin', '..\\fora.bin']) {
    colecoes.abertos = [{ ...ABERTO, arquivos: { [caminho]: 'x' } }]
    expect(await doPolyHaven(ABERTO.id, '1k', () => {})).toEqual(
      recusa('o acervo não devolveu arquivo nenhum'),
    )
  }
})

test('the list has what lies in the folder, by its name', async () => {
  // vazia stays without files and so isn't listed. Édito_1 has a FONTE.txt that doesn't name Poly
  // Haven, and without a credit either its source is unknown.
  const outros = { 'wooden--table': 'a.bin', Édito_1: 'FONTE.txt', vazia: '' }
  for (const [id, arquivo] of Object.entries(outros)) {
    await mkdir(pastaDe(id), { recursive: true })
    if (arquivo) await writeFile(join(pastaDe(id), arquivo), 'nada')
  }
  await baixar({ formato: 'glb' })
  await doPolyHaven(ABERTO.id, '1k', () => {})
  // Sorted as Portuguese readers expect, É beside E and capitals among small letters; by character
  // codes Vaso would come first and Édito last. The counts include the added note: 3 + 1 for the
  // vase of Poly Haven, 1 + 1 for the other.
  expect((await listarBaixados3D()).map(({ nome, arquivos, fonte }) => [nome, arquivos, fonte])).toEqual([
    ['ceramic vase 01', 4, 'polyhaven'],
    ['Édito 1', 1, 'desconhecida'],
    ['Vaso de Barro', 2, 'sketchfab'],
    ['wooden table', 1, 'desconhecida'],
  ])
})

test('of a downloaded model, whenever it came, only what the model is made of goes into a site', async () => {
  colecoes.sketchfab = [{ ...VASO, arquivos: { source: misto } }]
  await baixar({ formato: 'source' })
  const id = UID.toLowerCase()
  await mkdir(join(pastaDe(id), 'textures'))
  // Written straight into the folder, past the rules of unpacking, so the copying has to choose
  // for itself. License.txt may go along, but a credit only from the top folder, and neither
  // cena.dae nor a .ktx2 with a script's text in it.
  const antigos = [...ALHEIOS, 'cena.dae', 'falsa.ktx2', 'License.txt', 'CREDITO.md']
  for (const nome of antigos) await writeFile(join(pastaDe(id), 'textures', nome), SCRIPT)
  await writeFile(join(pastaDe(id), 'textures/cor.png'), 'PNG')
  const realRoot = join(await pastaDoTeste(), 'site')
  expect(await levarAoSite(realRoot, id)).toMatchObject({ ok: true })
  expect((await arquivosEm(realRoot, [])).map(rel => rel.split('vaso-de-barro/')[1]).sort()).toEqual([
    ...['CREDITO.md', 'cena.gltf', 'textures/License.txt', 'textures/cor.png'],
  ])
})

test('a downloaded model goes into a site whole, and never out of it', async () => {
  await baixar()
  const id = UID.toLowerCase()
  const realRoot = join(await pastaDoTeste(), 'site')
  expect(await levarAoSite(realRoot, id)).toEqual({
    ok: true,
    caminho: 'public/modelos/vaso-de-barro/scene.gltf',
  })
  const la = join(realRoot, 'public/modelos/vaso-de-barro')
  expect((await arquivosEm(la, [])).sort()).toEqual((await arquivosEm(pastaDe(id), [])).sort())

  // The second one does lead to a model that exists, yet is refused like a missing one: an id must
  // not be a path.
  for (const outro of ['..', `../tresd/${id}`, 'nada'])
    expect(await levarAoSite(realRoot, outro)).toEqual(recusa('este modelo não está mais na pasta'))
  const comLink = await pastaDoTeste()
  // Here public is a link that leads out of the site, and nothing may be written through it. On
  // Windows the copy is expected to go through.
  await ligar(realRoot, join(comLink, 'public'))
  expect(await levarAoSite(comLink, id)).toMatchObject({ ok: process.platform === 'win32' })
})

test('models that would share a name in the site have a folder each there, with their own files and credit', async () => {
  const realRoot = join(await pastaDoTeste(), 'site')
  // Vaso and vaso! both become vaso, and names without Latin letters become modelo. The last two
  // have no credit, so their names come from the folders and also fall together.
  const objetos = [
    ['a', '# Vaso', 'azul'],
    ['b', '# vaso!', 'azul'],
    ['c', '# 花瓶', 'azul'],
    ['d', '# Ваза', 'azul'],
    // Of these nobody knows whose they are, and only a picture tells them apart.
    ['meu vaso', '', 'azul'],
    ['meu-vaso', '', 'verde'],
  ] as const
  for (const [id, credito, cor] of objetos) {
    await mkdir(pastaDe(id), { recursive: true })
    const arquivos = { 'cena.gltf': '{}', 'cor.png': cor, ...(credito && { 'CREDITO.md': credito }) }
    for (const [rel, texto] of Object.entries(arquivos)) await writeFile(join(pastaDe(id), rel), texto)
  }
  const levarTodos = async () => {
    const pastas: string[] = []
    // One after the other, since the first to arrive gets the plain name and the next the number.
    // A refusal puts its reason in the list, where the comparison shows it.
    for (const [id] of objetos) {
      const levado = await levarAoSite(realRoot, id)
      pastas.push(levado.ok ? basename(dirname(levado.caminho)) : levado.motivo)
    }
    return pastas
  }
  const pastas = await levarTodos()
  expect(pastas).toEqual(['vaso', 'vaso-2', 'modelo', 'modelo-2', 'meu-vaso', 'meu-vaso-2'])
  // Taken a second time, each model finds its own folder again instead of getting a further
  // number.
  expect(await levarTodos()).toEqual(pastas)
  for (const [i, [id]] of objetos.entries())
    for (const rel of await arquivosEm(pastaDe(id), []))
      expect(await readFile(join(realRoot, 'public/modelos', pastas[i]!, rel))).toEqual(await ler(id, rel))
})
