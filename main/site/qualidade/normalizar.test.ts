/*
 * Feeds `normalizar` plain objects shaped like what a page sends and checks what comes out. Each
 * case starts from the small record of `cru`, changed directly or through `com`. A bad required
 * part refuses the whole record, while bad list entries are dropped and oversized values cut.
 */
import { expect, test } from 'vitest'
import { normalizar } from './medidas'

/** A page that sends as little as it may. */
const cru = (outro: object = {}) => ({
  larguraJanela: 1280,
  estrutura: { header: 1, nav: 1, main: 1, footer: 1, h1: 1, secoes: 1, niveisPulados: 0, viewport: true },
  grades: [],
  caixas: [],
  imagens: [],
  textos: [],
  css: {
    regras: 1,
    mediaQueries: [],
    autoFit: 0,
    clamp: 0,
    transitionAll: 0,
    outlineNone: 0,
    focoVisivel: 0,
    cemVw: 0,
    textoComGradiente: 0,
    cores: [],
    fontes: [],
  },
  emojisComoIcone: 0,
  movel: { larguraJanela: 375, scrollWidth: 375, vazamentos: [], alvos: [] },
  ...outro,
})
/**
 * Keeps the part's other fields, so a refusal can only come from the changed one.
 */
const com = (parte: 'css' | 'movel' | 'estrutura', outro: object) =>
  cru({ [parte]: { ...cru()[parte], ...outro } })

// The phone's width of 0 becomes undefined in `largura`, which refuses `movel` and with it the
// record.
test.each([
  ['nothing', undefined],
  ['a list', [cru()]],
  ['a text', 'medidas'],
  ['a negative count', com('estrutura', { h1: -1 })],
  ['a text for a number', com('css', { regras: '1' })],
  ['a number that is none', cru({ emojisComoIcone: Number.NaN })],
  ['a record for a list', cru({ textos: { length: 1 } })],
  ['a phone without width', com('movel', { larguraJanela: 0 })],
  ['a missing part', cru({ css: null })],
])('%s is refused', (_nome, valor) => expect(normalizar(valor)).toBeUndefined())

test('what is left of a hostile page is in range, clean and short', () => {
  const texto = { seletor: 'p', comeco: 'Aberto', razao: 4.567, tamanho: 500, negrito: false }
  const medidas = normalizar({
    ...com('css', {
      mediaQueries: [0, 640, 'x', -3],
      cores: ['#3B82F6', '#333', '#3b82f6', 'url(x)'],
      fontes: [' Inter ', 'inter', '', 9],
    }),
    url: `http://x/${'a'.repeat(999)}`,
    larguraJanela: 1e9,
    textos: [texto, { ...texto, razao: -1 }, 7, null, ...Array(999).fill(texto)],
    imagens: [{ seletor: 'img', src: '`#a`\n\u0000<b>[foto_1](x)*', temAlt: true, carregou: true }],
    caixas: [
      {
        seletor: `${'a'.repeat(99)}😀`,
        largura: 1,
        altura: 1,
        filhosVisiveis: 0,
        caracteres: 0,
        temSujeito: false,
      },
    ],
    profundidade: 'funda',
  })!
  expect(medidas.larguraJanela).toBe(10_000)
  expect(medidas.url).toHaveLength(200)
  // The cap of 200 comes before the sorting out: three of the first 200 entries are refused, and
  // later good ones don't fill their places.
  expect(medidas.textos).toHaveLength(197)
  expect(medidas.textos[0]).toEqual({ ...texto, razao: 4.57, tamanho: 400 })
  expect(medidas.imagens[0]!.src).toBe('a bfoto_1(x)')
  // The emoji takes two UTF-16 units after 99 letters; no half of it may stay.
  expect(medidas.caixas[0]).toMatchObject({ seletor: 'a'.repeat(99), fundo: '', maiorTexto: 0 })
  // Colours and fonts are compared in lower case, so repeats merge.
  expect(medidas.css).toMatchObject({ mediaQueries: [640], cores: ['#3b82f6'], fontes: ['inter'] })
  expect(medidas.profundidade).toEqual({ sombras: 0, blur: 0, camadasZ: 0, fotos: 0 })
})
