/*
 * Checks that CSS text for filters and shadows can be read into numbers and written back without
 * losing what the fields can't show.
 */
import { expect, test } from 'vitest'
import { FILTROS, lerFiltro, lerSombra, montarFiltro, montarSombra } from './efeitos'

/**
 * Taken by position, so these names depend on the order of `FILTROS`.
 */
const [desfoque, brilho, contraste] = FILTROS as [
  (typeof FILTROS)[0],
  (typeof FILTROS)[0],
  (typeof FILTROS)[0],
]

test('filters stand in one order, without those that change nothing', () => {
  const claro = montarFiltro('', brilho, 120)
  expect(claro).toBe('brightness(120%)')
  const borrado = montarFiltro(claro, desfoque, 2.5)
  expect(borrado).toBe('blur(2.5px) brightness(120%)')
  expect(montarFiltro(montarFiltro(borrado, desfoque, 0), brilho, 100)).toBe('')
})

// The bare 1.15 becomes 115%, rounded because the multiplication alone gives 114.99999999999999.
// Functions without a field follow those that have one.
test('a filter written by hand keeps its meaning, and what has no field here', () => {
  const escrito = 'drop-shadow(0 2px 4px rgba(0, 0, 0, .2)) brightness(1.15) grayscale(1)'
  expect(lerFiltro(escrito, brilho)).toBe(115)
  expect(montarFiltro(escrito, contraste, 90)).toBe(
    'brightness(115%) contrast(90%) drop-shadow(0 2px 4px rgba(0, 0, 0, .2)) grayscale(1)',
  )
  // `none` can't stand beside a function, so it has to go.
  expect(montarFiltro('none', contraste, 90)).toBe('contrast(90%)')
})

// The first move also writes the default colour. Back at zero lengths, that colour still keeps the
// shadow; clearing it too gives an empty value.
test('a shadow goes only when nothing of it is left', () => {
  const abaixo = montarSombra({ ...lerSombra(''), y: 4 })
  expect(abaixo).toBe('0px 4px 0px rgba(0,0,0,.25)')
  const parada = montarSombra({ ...lerSombra(abaixo), y: 0 })
  expect(parada).toBe('0px 0px 0px rgba(0,0,0,.25)')
  expect(montarSombra({ ...lerSombra(parada), cor: '' })).toBe('')
})

test.each([
  [
    '-2px 4px 12px rgb(from var(--cor) r g b / .3)',
    { x: -2, y: 4, desfoque: 12, cor: 'rgb(from var(--cor) r g b / .3)' },
  ],
  ['0 1px 2px #0003', { x: 0, y: 1, desfoque: 2, cor: '#0003' }],
  ['1px 1px 1px', { x: 1, y: 1, desfoque: 1, cor: '' }],
  ['0 1px 2px 3px red', null],
  ['0 1px 2px inset', null],
  ['0 1px 2px rgba(0,0,0,.1), 0 0 9px red', null],
  ['0.5px 1px 2px red', null],
])('the shadow "%s" is read as %j', (valor, sombra) => {
  // Null in a row stands for the empty shadow: a spread, `inset`, a second shadow or a fraction
  // isn't read in part.
  expect(lerSombra(valor)).toEqual(sombra ?? { x: 0, y: 0, desfoque: 0, cor: '' })
})
