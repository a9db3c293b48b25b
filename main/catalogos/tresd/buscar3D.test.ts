/*
 * Runs `buscar3D` and `traduzir` against a double of Sketchfab and Poly Haven, so that what the
 * tests see has passed through the real reading, filtering and ordering. One double serves the
 * whole run: each test fills its lists, sets which addresses fail, and reads back the requests it
 * noted. Before each test those are emptied and the search is imported anew, as the code keeps
 * Poly Haven's list between searches.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import {
  type Aberto,
  type Colecoes3D,
  type DoSketchfab,
  servirColecoes3D,
} from '../../../test/dubles/colecoes3d'
import { traduzir } from './traducao'

const cor = '#a43'
/**
 * The order differs from the expected one, glb, gltf, source, and the three sizes tell the formats
 * apart.
 */
const arquivos = { gltf: new Uint8Array(900), source: new Uint8Array(9), glb: new Uint8Array(700) }
/**
 * `mais` is spread last, so a test can replace a default. The number makes the uid: 1 gives "A1"
 * filled up with "f" to 32 characters.
 */
const vender = (nome: string, i: number, mais?: Partial<DoSketchfab>): DoSketchfab => ({
  ...{ uid: `A${i}`.padEnd(32, 'f'), nome, cor, arquivos, ...mais },
})
const doar = (id: string, nome: string, baixados = 0, tags: string[] = []): Aberto => ({
  ...{ id, nome, cor, baixados, tags },
})

let colecoes: Colecoes3D
/**
 * Only the type is imported here. A static import would keep the first instance, and its list of
 * models, through all tests.
 */
let buscar3D: typeof import('./buscar3D').buscar3D

beforeAll(async () => {
  colecoes = await servirColecoes3D({})
  await desviar(colecoes.arquivo)
})
afterAll(() => colecoes.fechar())
beforeEach(async () => {
  // The object is changed and not replaced, as the double was started only once. A `falha` of 0
  // lets a request through; other numbers are the status it fails with.
  Object.assign(colecoes, { sketchfab: [], abertos: [], pedidos: [], falha: () => 0 })
  // A run of the application reads Poly Haven's list only once.
  vi.resetModules()
  ;({ buscar3D } = await import('./buscar3D'))
})

const procurar = (pedido: object) => buscar3D({ busca: '', familia: '', sub: '', ...pedido })
const nomes = async (pedido: object) => (await procurar(pedido)).itens.map(({ nome }) => nome)

// Accents, case, signs, plurals and small words mustn't matter, and two words with one meaning are
// asked for once. "constructor" is there because plain objects inherit a property of that name,
// which a careless lookup would take for a translation.
test.each([
  ['cadeiras', 'chair'],
  ['Flôres, ÓCULOS', 'flower glasses'],
  ['Café com Pão', 'coffee bread'],
  ['caixas de som', 'speaker'],
  ['Guarda-roupas antigo de madeira', 'wardrobe vintage wood'],
  ['caminhões, animais, homens e papéis', 'truck animal man paper'],
  ['tv televisão', 'television'],
  ['constructor s es', 'constructor s es'],
  ['?! ✨', ''],
])('"%s" is searched as "%s"', (digitado, consulta) => {
  expect(traduzir(digitado)).toBe(consulta)
})

test('a shelf has its own words and category, and what is typed is searched everywhere', async () => {
  // Only the first has the shelf's category and only the last is animated, so each filter leaves a
  // different list.
  colecoes.sketchfab = [
    vender('Armchair', 1, { categorias: ['furniture-home'] }),
    vender('Armchair of a game', 2),
    vender('Chair', 3, { animado: true }),
  ]
  colecoes.abertos = [doar('ArmChair_01', 'Arm Chair 01', 5, ['armchair', 'seat'])]
  const naPrateleira = { familia: 'moveis', sub: 'cadeira' }
  expect(await procurar(naPrateleira)).toMatchObject({
    consulta: 'armchair',
    proximo: 0,
    itens: [{ uid: 'ArmChair_01' }, { nome: 'Armchair' }],
  })
  const digitado = { ...naPrateleira, busca: 'cadeiras' }
  expect(await nomes(digitado)).toEqual(['Arm Chair 01', 'Armchair', 'Armchair of a game', 'Chair'])
  // Poly Haven isn't asked for animated models, so its chair goes missing too.
  expect(await nomes({ ...digitado, animados: true })).toEqual(['Chair'])

  colecoes.pedidos = []
  const nada = { itens: [], proximo: 0, consulta: '', incompleto: false }
  // Signs alone aren't blank, so the shelf isn't used instead: they translate to nothing, and the
  // search ends before any request. The next one ends there too, as "notebook" is a shelf of
  // another family.
  expect(await procurar({ ...naPrateleira, busca: ' ?! ' })).toEqual(nada)
  expect(await procurar({ familia: 'moveis', sub: 'notebook' })).toEqual(nada)
  expect(colecoes.pedidos).toEqual([])
})

test('pages come from Sketchfab alone, by likes when asked', async () => {
  // Likes run from 0 to 23 and then from 0 to 5 again, so the two most liked, 23 and 22, have no
  // ties.
  colecoes.sketchfab = Array.from({ length: 30 }, (_, i) => vender(`Vase ${i}`, i, { curtidas: i % 24 }))
  colecoes.abertos = [doar('vase_a', 'Vase A', 1), doar('vase_b', 'Vase B', 7)]
  const primeira = await procurar({ busca: 'vaso', populares: true })
  expect(primeira.itens.slice(0, 4).map(({ nome }) => nome)).toEqual([
    'Vase B',
    'Vase A',
    'Vase 23',
    'Vase 22',
  ])
  // 24 from Sketchfab and 2 from Poly Haven. The cursor counts only the 24, so the second page has
  // the 6 left over and no open models.
  expect(primeira).toMatchObject({ itens: { length: 26 }, proximo: 24 })
  const segunda = await procurar({ busca: 'vaso', cursor: primeira.proximo })
  expect(segunda).toMatchObject({ itens: { length: 6 }, proximo: 0, consulta: 'vase' })
})

test('the page gets all models alike', async () => {
  // The blank tag is dropped before the limit of six is applied, so "f" still gets in and "g"
  // doesn't. A licence that isn't declared asks for credit.
  colecoes.sketchfab = [
    vender(' Blue \n vase ', 1, {
      licenca: null,
      tags: ['a', 'b', ' ', 'c', 'd', 'e', 'f', 'g'],
      curtidas: 3,
    }),
  ]
  // The first has no name and is shown by its id. The second has an id that leads out of a folder,
  // and is left out.
  colecoes.abertos = [doar('vase_01', '', 8, ['vase']), doar('../vase', 'Vase')]
  const { itens } = await procurar({ busca: 'vaso' })
  const uid = colecoes.sketchfab[0]!.uid
  expect(itens).toEqual([
    {
      ...{ fonte: 'polyhaven', precisaToken: false, uid: 'vase_01', nome: 'vase_01', autor: 'Rui Prado' },
      ...{ autorUrl: 'https://polyhaven.com/all', pagina: 'https://polyhaven.com/a/vase_01' },
      ...{ licenca: 'CC0 Public Domain', exigeCredito: false, faces: 4_800, curtidas: 8, tags: ['vase'] },
      ...{ animado: false, destaque: false, formatos: [{ id: 'gltf', bytes: 0 }] },
      thumb: 'https://cdn.polyhaven.com/asset_img/thumbs/vase_01.png?width=256&height=256',
    },
    {
      ...{ fonte: 'sketchfab', precisaToken: true, uid, nome: 'Blue vase', autor: 'Ana Souza' },
      ...{ autorUrl: 'https://sketchfab.com/anasouza', pagina: `https://sketchfab.com/3d-models/${uid}` },
      ...{ licenca: 'não declarada', exigeCredito: true, faces: 4_800, curtidas: 3 },
      ...{ animado: false, destaque: false, tags: ['a', 'b', 'c', 'd', 'e', 'f'] },
      thumb: `https://media.sketchfab.com/models/${uid.toLowerCase()}/thumbnails/1024x576.png`,
      formatos: [
        { id: 'glb', bytes: 700 },
        { id: 'gltf', bytes: 900 },
        { id: 'source', bytes: 9 },
      ],
    },
  ])
})

/**
 * The null before the picture checks that a broken entry doesn't end the reading.
 */
const capa = (url: string, width: number) => ({ thumbnails: { images: [null, { url, width }] } })

test.each<[string, Partial<DoSketchfab>]>([
  ['isn’t for a client’s work', { licenca: 'CC Attribution-NonCommercial' }],
  ['is for the press only', { licenca: 'Editorial' }],
  ['can’t be downloaded', { cru: { isDownloadable: 'yes' } }],
  ['has no format', { arquivos: {} }],
  ['has too large a picture', { cru: capa('https://media.sketchfab.com/a.jpeg', 1_920) }],
  ['has its picture elsewhere', { cru: capa('https://media.sketchfab.com.example/a.jpeg', 256) }],
  ['has no proper number', { cru: { uid: '../../etc/passwd' } }],
])('a model that %s isn’t shown', async (_, mais) => {
  // The good vase shows that the search did work; an empty answer alone would prove little.
  colecoes.sketchfab = [vender('Vase', 1, mais), vender('Good vase', 2, { licenca: 'CC0 Public Domain' })]
  expect((await procurar({ busca: 'vaso' })).itens).toMatchObject([
    { nome: 'Good vase', exigeCredito: false },
  ])
})

test.each([
  ['carro', ['Race-car', 'Old cars']],
  ['lata', ['Tin']],
  ['poltrona', ['Armchair']],
  ['cadeira', ['Armchair']],
  ['caixa', ['Cardboard boxes']],
  ['caneca de café', ['Coffee Mug 02', 'Mug']],
])('among the open models, "%s" finds %j', async (busca, achados) => {
  // Carpet has the most downloads and still isn't found by "car", which has to end a word:
  // "race-car-" and "old-cars-" do, "carpet-" doesn't. Words may come from name and tags together,
  // as with the mug tagged "coffee".
  colecoes.abertos = [
    ...[doar('a', 'Carpet', 9), doar('b', 'Race-car', 8), doar('c', 'Old cars', 7)],
    ...[doar('d', 'Cardboard boxes', 6), doar('e', 'Candle', 5), doar('f', 'Tin', 4, ['soda can'])],
    ...[doar('g', 'Armchair', 3), doar('h', 'Coffee Mug 02', 2), doar('i', 'Mug', 1, ['coffee'])],
  ]
  expect(await nomes({ busca })).toEqual(achados)
})

test('Poly Haven is asked for its list once, and again only after a failure', async () => {
  colecoes.abertos = [doar('vase', 'Vase')]
  colecoes.sketchfab = [vender('Vase on sale', 1)]
  colecoes.falha = url => (url.includes('polyhaven') ? 503 : 0)
  expect(await nomes({ busca: 'vaso' })).toEqual(['Vase on sale'])
  colecoes.falha = url => (url.includes('sketchfab') ? 503 : 0)
  // Forgets the failed request, so that only those after it are counted.
  colecoes.pedidos = []
  // Both start before the list has arrived and have to share one request for it.
  const juntas = await Promise.all([nomes({ busca: 'vaso' }), nomes({ busca: 'vase' })])
  expect(juntas).toEqual([['Vase'], ['Vase']])
  expect(await procurar({ busca: 'vaso' })).toMatchObject({ incompleto: true })
  await nomes({ busca: 'vaso' })
  const aoPolyHaven = colecoes.pedidos.filter(({ url }) => url.startsWith('https://api.polyhaven.com/'))
  // Four searches, but a single entry: this checks the number of requests as well as the name they
  // carry.
  expect(aoPolyHaven.map(({ cabecalhos }) => cabecalhos['user-agent'])).toEqual(['Mivo'])
})

test('nothing found is an answer only when both have answered', async () => {
  expect(await nomes({ busca: 'vaso' })).toEqual([])
  colecoes.falha = url => (url.includes('sketchfab') ? 429 : 0)
  await expect(procurar({ busca: 'vaso' })).rejects.toThrow('resposta 429')
  // With a cursor Poly Haven isn't asked at all, and its empty part mustn't hide Sketchfab's
  // failure.
  await expect(procurar({ busca: 'vaso', cursor: 24 })).rejects.toThrow('resposta 429')
})
