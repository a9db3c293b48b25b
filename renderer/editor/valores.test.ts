/*
 * Pins down how CSS values become numbers for the fields and go back to text: measures, typed
 * numbers, filters and shadows. The filter and shadow tests feed each result into the next call,
 * as successive changes of one value would.
 */
import { expect, test } from 'vitest'
import { FILTROS, lerDigitado, lerFiltro, lerMedida, lerSombra, montarFiltro, montarSombra } from './valores'

test.each([
  ['64px', 64, 'px'],
  [' -1.5rem', -1.5, 'rem'],
  ['.05em', 0.05, 'em'],
  ['1.2', 1.2, ''],
  ['0', 0, ''],
  ['10px 20px', 10, 'px'],
])('"%s" begins with the number %d', (valor, numero, unidade) => {
  expect(lerMedida(valor)).toEqual({ numero, unidade })
})

// Null keeps "no number" apart from a real 0, which the table above reads as a number without a
// unit.
test.each(['', 'auto', 'calc(1px + 2px)', 'var(--x1)'])('"%s" begins with no number', valor => {
  expect(lerMedida(valor)).toBeNull()
})

// A comma counts as the decimal point and a half-typed "7," is already 7. Unlike a measure, typed
// text with anything left over, such as "12px", is refused whole.
test.each([
  ['33,5', 33.5],
  [' 33.5 ', 33.5],
  ['-,5', -0.5],
  ['7,', 7],
  ['', null],
  ['12px', null],
  ['1,2,3', null],
])('"%s" typed is %s', (texto, numero) => {
  expect(lerDigitado(texto)).toBe(numero)
})

const [desfoque, brilho, contraste] = FILTROS as [
  (typeof FILTROS)[0],
  (typeof FILTROS)[0],
  (typeof FILTROS)[0],
]

test('filters stand in one order, without those that change nothing', () => {
  const claro = montarFiltro('', brilho, 120)
  expect(claro).toBe('brightness(120%)')
  // Blur is added last but stands first: the place comes from the fixed order, not from the order
  // of the changes.
  const borrado = montarFiltro(claro, desfoque, 2.5)
  expect(borrado).toBe('blur(2.5px) brightness(120%)')
  // 0 for blur and 100 for brightness change nothing, so both drop out and the value ends empty.
  expect(montarFiltro(montarFiltro(borrado, desfoque, 0), brilho, 100)).toBe('')
})

test('a filter written by hand keeps its meaning, and what has no field here', () => {
  const escrito = 'drop-shadow(0 2px 4px rgba(0, 0, 0, .2)) brightness(1.15) grayscale(1)'
  // A plain factor is read as a percentage: 1.15 gives 115.
  expect(lerFiltro(escrito, brilho)).toBe(115)
  expect(montarFiltro(escrito, contraste, 90)).toBe(
    'brightness(115%) contrast(90%) drop-shadow(0 2px 4px rgba(0, 0, 0, .2)) grayscale(1)',
  )
  // "none" must vanish, since it can't stand in a list beside a filter.
  expect(montarFiltro('none', contraste, 90)).toBe('contrast(90%)')
})

test('a shadow goes only when nothing of it is left', () => {
  const abaixo = montarSombra({ ...lerSombra(''), y: 4 })
  expect(abaixo).toBe('0px 4px 0px rgba(0,0,0,.25)')
  // With y back at 0 the colour that came with the first change is still there, and it alone keeps
  // the shadow. Only emptying the colour as well gives an empty value.
  const parada = montarSombra({ ...lerSombra(abaixo), y: 0 })
  expect(parada).toBe('0px 0px 0px rgba(0,0,0,.25)')
  expect(montarSombra({ ...lerSombra(parada), cor: '' })).toBe('')
})

// Null marks what the fields can't hold: a spread, an inset, a second shadow, a fraction of a
// pixel. Those are read as the empty shadow.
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
  expect(lerSombra(valor)).toEqual(sombra ?? { x: 0, y: 0, desfoque: 0, cor: '' })
})
