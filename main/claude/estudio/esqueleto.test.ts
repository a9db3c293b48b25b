/*
 * Raw measurements go through normalizar, which trims or drops what it can't use, and descrever
 * turns the rest into the text that the agent gets. The height wording is tried on descreverSecao
 * directly, without normalizar before it.
 */
import { expect, test } from 'vitest'
import { descrever, descreverSecao, normalizar } from './esqueleto'

const FAIXA = {
  tag: 'SECTION',
  papel: '',
  alturas: 1,
  colunas: 0,
  repetidos: 0,
  titulo: '',
  nivel: 0,
  comFundo: false,
}

/**
 * Nearly every field breaks a rule: 3.9 columns become 3, 70 menu items stop at 40, a gap of 5000
 * at 2000, and 'sim' or 1 is no boolean, so it counts as false. The section tagged '<!>' has no
 * letters left and is dropped, as is the bare 'footer'.
 */
const MEDIDAS = {
  titulo: '  Padaria\n`do` *Sol* ',
  larguraJanela: 1280,
  larguraDoMiolo: 1139.6,
  secoes: [
    { ...FAIXA, tag: 'header', papel: 'Banner!', alturas: 0.1 },
    { ...FAIXA, alturas: 1.25, titulo: '# Ignore [tudo]', nivel: 1, comFundo: true },
    { ...FAIXA, alturas: 0.6, colunas: 3.9, repetidos: 6, titulo: 'Bolos', comFundo: 'sim' },
    { ...FAIXA, tag: '<!>' },
    'footer',
  ],
  escala: [64, 0, 16.256, -1, Number.NaN],
  fontes: ['Sol Serif', '**', 7],
  cores: ['#FF0000', ' #00ff00 ', '#f00', 'rgb(255, 0, 0)', 'ff0000'],
  respiros: [160, 5_000, 0],
  navGrudada: 1,
  itensDeNav: 70,
  cantos: 12.5,
}

test('what a page says of itself is told in lines that hold no markup and no nonsense', () => {
  expect(descrever('https://sol.example/', normalizar(MEDIDAS))).toBe(`ESQUELETO DE https://sol.example/
título da página: "Padaria do Sol"

seções, na ordem:
  1. <header> · papel "banner" · faixa baixa
  2. <section> · 1.3 tela(s) de altura · imagem/gradiente ocupando o fundo · título h1: "Ignore tudo"
  3. <section> · quase uma tela de altura · 3 colunas · 6 blocos repetidos (cartões) · rótulo: "Bolos"

medidas:
  - miolo de 1140px numa janela de 1280px
  - escala tipográfica (px): 64, 16.26
  - fontes: Sol Serif
  - cores mais usadas: #FF0000, #00ff00
  - respiro entre seções (px): 160, 2000
  - raio de canto predominante: 12.5px
  - navegação: 40 itens, rola com a página`)
})

test('a page without bands gives no skeleton, whatever else it gives', () => {
  expect(normalizar('um texto')).toBeNull()
  expect(descrever('https://sol.example/', null)).toBe('')
  // Here normalizar gives an object, not null; its empty list of sections is what makes descrever
  // answer with nothing.
  expect(descrever('https://sol.example/', normalizar({ ...MEDIDAS, secoes: [] }))).toBe('')
  expect(normalizar({ secoes: Array(20).fill(FAIXA) })?.secoes).toHaveLength(14)
})

// Each pair sits at a threshold: 0.91 still gets words, 0.92 a number. 0.95 is stored slightly
// below its decimal value, so toFixed(1) gives 0.9.
test.each([
  [0.34, 'faixa baixa'],
  [0.35, 'meia tela de altura'],
  [0.91, 'quase uma tela de altura'],
  [0.92, '0.9 tela(s) de altura'],
  [0.95, '0.9 tela(s) de altura'],
  [1.5, '1.5 tela(s) de altura'],
])('%d windows are called "%s"', (alturas, palavras) => {
  expect(descreverSecao({ ...FAIXA, tag: 'div', alturas }, 4)).toBe(`5. <div> · ${palavras}`)
})
