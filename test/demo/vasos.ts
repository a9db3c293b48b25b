// The vases of the two collections of 3D models, as the screens show them.
import type { Vaso } from '../apoio/vaso'
import type { Aberto, DoSketchfab } from '../dubles/colecoes3d'

type Perfil = Vaso['perfil']

/**
 * The profiles here share one order: the second number of the pairs starts at 0 and rises from
 * pair to pair, up to 0.28 in this one.
 */
const JARRO: Perfil = [
  [0.09, 0],
  [0.17, 0.12],
  [0.15, 0.22],
  [0.1, 0.27],
  [0.11, 0.28],
]
const CILINDRO: Perfil = [
  [0.08, 0],
  [0.085, 0.15],
  [0.085, 0.28],
  [0.095, 0.31],
]
const ANFORA: Perfil = [
  [0.05, 0],
  [0.11, 0.16],
  [0.1, 0.24],
  [0.045, 0.29],
  [0.065, 0.34],
]
const GARRAFA: Perfil = [
  [0.04, 0],
  [0.045, 0.12],
  [0.04, 0.2],
  [0.017, 0.26],
  [0.016, 0.38],
  [0.022, 0.4],
]
const EMPILHADO: Perfil = [
  [0.05, 0],
  [0.11, 0.06],
  [0.045, 0.13],
  [0.1, 0.2],
  [0.045, 0.26],
  [0.08, 0.32],
]
const CONE: Perfil = [
  [0.045, 0],
  [0.08, 0.12],
  [0.125, 0.26],
]

/**
 * The `map` puts the author and the tags after the entry's own fields, so they'd win over any that
 * an entry brought along.
 */
export const ABERTOS: readonly Aberto[] = [
  {
    id: 'ceramic_jar',
    nome: 'Striped Ceramic Jar',
    cor: '#35558f',
    perfil: JARRO,
    faces: 6_200,
    baixados: 8_400,
  },
  { id: 'fluted_vase', nome: 'Fluted Vase', cor: '#8d9a90', perfil: CILINDRO, faces: 9_800, baixados: 5_100 },
].map(aberto => ({ ...aberto, autores: ['Poly Haven'], tags: ['vase', 'decorative'] }))

/**
 * Without `uid`, because the list is repeated below and each copy needs one of its own. Fields
 * left out stay absent here; the double of Sketchfab fills in some of them, such as 'CC
 * Attribution' for the licence. The spreads of small objects yield plain flat entries.
 */
const DO_SKETCHFAB: readonly Omit<DoSketchfab, 'uid'>[] = [
  {
    ...{ nome: 'Twin Handle Amphora', autor: 'museu.aberto', cor: '#b4532f', perfil: ANFORA },
    ...{ faces: 48_300, curtidas: 2_300, licenca: 'CC0 Public Domain', destaque: true },
  },
  {
    nome: 'Speckled Terracotta',
    autor: 'forma.crua',
    cor: '#c8643a',
    faces: 14_600,
    curtidas: 1_200,
    destaque: true,
  },
  { nome: 'Cobalt Bottle Vase', autor: 'ateliê baixo', cor: '#2f5fb3', faces: 7_900, curtidas: 864 },
  { nome: 'Stacked Vase', autor: 'polido', cor: '#d9798a', perfil: EMPILHADO, faces: 5_400, curtidas: 640 },
  {
    nome: 'Slim Glass Bottle',
    autor: 'forma.crua',
    cor: '#1f5d63',
    perfil: GARRAFA,
    faces: 3_200,
    curtidas: 512,
  },
  {
    ...{ nome: 'Dipped Cone Planter', autor: 'varanda3d', cor: '#2f6f52', perfil: CONE },
    ...{ faces: 4_100, curtidas: 498, animado: true },
  },
  { nome: 'Ochre Urn', autor: 'polido', cor: '#d6a02c', perfil: ANFORA, faces: 8_800, curtidas: 455 },
  {
    ...{
      nome: 'Hand-thrown Stoneware Vase with Ash Glaze, Scanned in Daylight',
      cor: '#b9ab92',
      perfil: JARRO,
    },
    ...{ autor: 'Laboratório de Digitalização do Museu do Barro', faces: 182_400, curtidas: 310 },
  },
  { nome: 'Lime Vase', autor: 'ateliê baixo', cor: '#8fae3c', faces: 6_100, curtidas: 97 },
  { nome: 'Charcoal Vase', autor: 'varanda3d', cor: '#4a4a4e', perfil: CILINDRO, faces: 3_900, curtidas: 41 },
]

/**
 * Ten models three times over make 30, more than the 24 that the double's search gives at once, so
 * there is a second page of six. The index makes each `uid` unique: 17 is 11 in hexadecimal, which
 * gives thirty times `a` and then `11`. As the padding is itself a hexadecimal digit, index 160
 * would come out like index 0, so this holds for up to 160 entries.
 */
export const SKETCHFAB: readonly DoSketchfab[] = [...DO_SKETCHFAB, ...DO_SKETCHFAB, ...DO_SKETCHFAB].map(
  (objeto, i) => ({
    ...objeto,
    uid: i.toString(16).padStart(32, 'a'),
    tags: ['vase'],
    categorias: ['furniture-home'],
  }),
)
