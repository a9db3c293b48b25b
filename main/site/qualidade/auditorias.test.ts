/*
 * Feeds made-up page measurements to `auditar` and compares the ids of its findings, then checks
 * the wording that `laudo` makes of them. No browser is involved: `pagina` builds the measurements
 * of a faultless page, and each case names just what departs from it. A finding therefore comes
 * from the stated difference, and a case that expects an empty string shows a limit that hasn't
 * been crossed.
 */
import { describe, expect, test } from 'vitest'
import { auditar, laudo } from './auditorias'
import type {
  Alvo,
  Caixa,
  Css,
  Estrutura,
  Grade,
  Largura,
  MedidasDaPagina,
  Profundidade,
  Texto,
} from './tipos'

/** What differs from a page without faults. */
interface Diferencas extends Partial<Pick<MedidasDaPagina, 'url' | 'imagens' | 'emojisComoIcone'>> {
  estrutura?: Partial<Estrutura>
  css?: Partial<Css>
  profundidade?: Partial<Profundidade>
  movel?: Partial<Largura>
  grades?: Partial<Grade>[]
  caixas?: Partial<Caixa>[]
  textos?: Partial<Texto>[]
}

/**
 * Three items in three columns fill their row, so this grid has no orphan. It does count as fixed
 * columns: with the media queries taken away it brings `sem-media-query`, whereas two columns
 * don't.
 */
const GRADE = {
  seletor: 'div.grade',
  colunas: 3,
  itens: 3,
  spansExtras: 0,
  fioDeCabelo: false,
  autoAjuste: false,
}
/**
 * Left as it is, this box is reported as empty. A case escapes that by changing one or two values:
 * a height of 119, two visible children, or words that take up 96 of the 200 pixels.
 */
const CAIXA = {
  seletor: 'div.foto',
  largura: 200,
  altura: 200,
  fundo: '#eeeeee',
  filhosVisiveis: 0,
  caracteres: 0,
  temSujeito: false,
  maiorTexto: 0,
  alturaOcupada: 0,
}
/**
 * A subject keeps the box from being reported as empty, so that the cases about shadows get cards
 * and nothing else. Three of these without a shadow or a photo make the page flat.
 */
const CHEIA = { temSujeito: true }
const TEXTO = { seletor: 'p', comeco: 'Aberto', razao: 7, tamanho: 16, negrito: false }
/**
 * Too small to tap at 30 by 20, but excused when it stands in the middle of a sentence.
 */
const ALVO: Alvo = { seletor: 'a', largura: 30, altura: 20, noMeioDoTexto: false }

/**
 * The order of the spreads matters. `outras` comes first, and the nested parts are then rebuilt
 * over it; placed last, a partial `estrutura` would wipe out the other landmarks. Without a
 * difference there are no grids and no boxes, but one readable text.
 */
const pagina = (outras: Diferencas = {}): MedidasDaPagina => ({
  url: 'http://127.0.0.1:1/',
  larguraJanela: 1280,
  imagens: [],
  emojisComoIcone: 0,
  ...outras,
  estrutura: {
    header: 1,
    nav: 1,
    main: 1,
    footer: 1,
    h1: 1,
    secoes: 1,
    niveisPulados: 0,
    viewport: true,
    lang: 'pt-BR',
    ...outras.estrutura,
  },
  grades: (outras.grades ?? []).map(grade => ({ ...GRADE, ...grade })),
  caixas: (outras.caixas ?? []).map(caixa => ({ ...CAIXA, ...caixa })),
  textos: (outras.textos ?? [{}]).map(texto => ({ ...TEXTO, ...texto })),
  css: {
    regras: 9,
    ilegiveis: 0,
    mediaQueries: [640],
    autoFit: 0,
    clamp: 0,
    transitionAll: 0,
    outlineNone: 0,
    focoVisivel: 0,
    cemVw: 0,
    textoComGradiente: 0,
    cores: [],
    fontes: ['georgia'],
    ...outras.css,
  },
  profundidade: { sombras: 9, blur: 0, camadasZ: 2, fotos: 0, ...outras.profundidade },
  movel: { larguraJanela: 375, scrollWidth: 375, vazamentos: [], alvos: [], ...outras.movel },
})

// The third column lists the expected ids in the order in which `auditar` returns them, so a
// change of order fails too. Many cases come in pairs around a limit. At a window of 375, a scroll
// width of 379 is 4 too many and passes as overflow, while 380 is reported. Bold text at a
// contrast of 3.2 passes at 19 pixels and fails at 18. Three boxes of which two share a selector
// give two findings.
test.each<[string, Diferencas, string]>([
  ['a page in order', {}, ''],
  ['an empty render', { estrutura: { secoes: 0, h1: 0 }, css: { fontes: [] } }, 'pagina-vazia'],
  [
    'cards without a shadow',
    { caixas: [CHEIA, CHEIA, CHEIA], profundidade: { sombras: 0 } },
    'pagina-chapada',
  ],
  [
    'bands of colour without a shadow',
    { caixas: Array(3).fill({ ...CHEIA, largura: 1265 }), profundidade: { sombras: 0 } },
    '',
  ],
  ['flat cards with photos', { caixas: [CHEIA, CHEIA, CHEIA], profundidade: { sombras: 0, fotos: 1 } }, ''],
  [
    'far more cards than shadows',
    { caixas: Array(7).fill(CHEIA), estrutura: { secoes: 5 }, profundidade: { sombras: 2 } },
    'pouca-elevacao',
  ],
  [
    'frosted glass in place of shadows',
    { caixas: Array(7).fill(CHEIA), estrutura: { secoes: 5 }, profundidade: { sombras: 1, blur: 3 } },
    '',
  ],
  [
    'one plane for three sections',
    { estrutura: { secoes: 3 }, profundidade: { camadasZ: 1 } },
    'sem-camadas',
  ],
  ['no header on one section', { estrutura: { header: 0, nav: 0 } }, ''],
  ['no header on two sections', { estrutura: { header: 0, nav: 0, secoes: 2 } }, 'sem-cabecalho'],
  ['no menu on two sections', { estrutura: { nav: 0, secoes: 2 } }, ''],
  ['no menu on three sections', { estrutura: { nav: 0, secoes: 3 } }, 'nav-sem-links'],
  [
    'missing landmarks',
    { estrutura: { h1: 0, viewport: false, main: 0, lang: '', niveisPulados: 1 } },
    'h1-ausente sem-viewport sem-main sem-lang nivel-pulado',
  ],
  ['repeated landmarks', { estrutura: { h1: 2, main: 2 } }, 'h1-repetido main-repetido'],
  ['a box too low to be a hole', { caixas: [{ altura: 119 }] }, ''],
  ['a box with two things', { caixas: [{ filhosVisiveis: 2 }] }, ''],
  ['a box with a long caption', { caixas: [{ filhosVisiveis: 1, caracteres: 80 }] }, 'caixa-vazia'],
  ['a box that its words fill', { caixas: [{ filhosVisiveis: 1, caracteres: 80, alturaOcupada: 96 }] }, ''],
  ['several boxes of one name', { caixas: [{}, {}, { seletor: 'div.mapa' }] }, 'caixa-vazia caixa-vazia'],
  ['a long list with an unfinished row', { grades: [{ itens: 13 }] }, ''],
  ['a band of colour', { caixas: [{ largura: 1001, caracteres: 39 }] }, ''],
  [
    'large text at 3:1',
    {
      textos: [
        { razao: 3.2, tamanho: 24 },
        { razao: 3.2, tamanho: 19, negrito: true },
      ],
    },
    '',
  ],
  ['text just below 4.5:1', { textos: [{ razao: 4.45 }] }, ''],
  [
    'bold text that is not yet large',
    { textos: [{ razao: 3.2, tamanho: 18, negrito: true }] },
    'contraste-baixo',
  ],
  ['text that nobody sees', { textos: [{ razao: 1.5 }] }, 'contraste-invisivel'],
  ['a page 4px too wide', { movel: { scrollWidth: 379 }, css: { cemVw: 1 } }, 'cem-vw'],
  ['a page 5px too wide', { movel: { scrollWidth: 380 }, css: { cemVw: 1 } }, 'rolagem-horizontal'],
  ['a small link', { movel: { alvos: [ALVO] } }, 'alvo-pequeno'],
  ['a small link in a sentence', { movel: { alvos: [{ ...ALVO, noMeioDoTexto: true }] } }, ''],
  ['fixed columns', { grades: [{}], css: { mediaQueries: [] } }, 'sem-media-query'],
  ['two columns', { grades: [{ colunas: 2, itens: 2 }], css: { mediaQueries: [] } }, ''],
  ['fluid columns', { grades: [{}], css: { mediaQueries: [], clamp: 1 } }, ''],
  ['removed focus', { css: { outlineNone: 1 } }, 'foco-removido'],
  ['focus shown again', { css: { outlineNone: 1, focoVisivel: 1 } }, ''],
  [
    'rules that cannot be read',
    { grades: [{}], css: { ilegiveis: 1, mediaQueries: [], outlineNone: 1 } },
    '',
  ],
  [
    'a generated look, errors first',
    {
      css: {
        cores: ['#333333', '#764ba2', '#3b82f6'],
        fontes: ['georgia', 'inter'],
        textoComGradiente: 1,
        transitionAll: 1,
      },
      emojisComoIcone: 1,
      imagens: [{ seletor: 'img', src: 'https://PICSUM.photos/9', temAlt: true, carregou: false }],
    },
    'imagem-de-placeholder azul-de-framework gradiente-de-ia cinza-puro fonte-de-ia emoji-como-icone texto-com-gradiente transition-all',
  ],
])('%s', (_nome, diferencas, ids) => {
  expect(
    auditar(pagina(diferencas))
      .map(({ id }) => id)
      .join(' '),
  ).toBe(ids)
})

describe('an orphan card', () => {
  // The advice depends on the numbers. Four items in three columns leave 1 over beside 2 empty
  // places; five leave 2 beside 1, which a wider last item can fill. An extra span counts as a
  // place, so 4 items and 1 span need 5 places in 4 columns.
  const dizer = (grade: Partial<Grade>) => laudo(auditar(pagina({ grades: [grade] })))
  test.each([
    [{ itens: 4 }, '1 sobra na última linha, ao lado de 2 lugares vazios', 'Use 2 ou 4 colunas'],
    [
      { itens: 5 },
      '2 sobram na última linha, ao lado de 1 lugar vazio',
      'use 3 e faça o último item ocupar 2 lugares',
    ],
    [{ colunas: 6, itens: 7 }, '1 sobra na última linha, ao lado de 5 lugares vazios', 'Use 7 colunas'],
    [{ colunas: 4, itens: 4, spansExtras: 1 }, 'ocupam 5 lugares em 4 colunas: 1 sobra', 'ou tire os spans'],
  ])('%o', (grade, texto, saida) => {
    expect(dizer(grade)).toContain(texto)
    expect(dizer(grade)).toContain(saida)
  })
})

test('the report numbers the errors, lists the warnings and asks for work', () => {
  // A missing h1 and viewport are errors, a missing main is a warning, and errors come first; the
  // destructuring relies on that order.
  const [primeiro, segundo, aviso] = auditar(pagina({ estrutura: { h1: 0, viewport: false, main: 0 } }))
  // The texts are taken from the findings themselves, so rewording one of them doesn't break this
  // test. What it fixes is the frame: the count covers the errors and leaves out the warning.
  expect(laudo([primeiro!, segundo!, aviso!])).toBe(`A revisão automática reprovou 2 ponto(s). Corrija todos:

1. ${primeiro!.texto}
   → ${primeiro!.comoCorrigir}

2. ${segundo!.texto}
   → ${segundo!.comoCorrigir}

E estes deixam o site com cara de gerado — corrija se não custar outra volta:

- ${aviso!.texto} → ${aviso!.comoCorrigir}

Conserte e não responda com explicação: edite os arquivos.`)
  // Without findings there is no report at all, not even the heading or the closing request.
  expect(laudo([])).toBe('')
})
