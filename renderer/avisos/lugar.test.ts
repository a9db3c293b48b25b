/*
 * Checks `acharLugar` with plain numbers: the corner first, then upwards, then columns further
 * left.
 */
import { expect, test } from 'vitest'
import { acharLugar, type Caixa } from './lugar'

const AVISO = { largura: 200, altura: 40 }
const JANELA = { largura: 1000, altura: 600, bordas: [400] }
const caixa = (left: number, top: number, right: number, bottom: number): Caixa => ({
  left,
  top,
  right,
  bottom,
})
/**
 * Right and bottom edges are enough, as the size is fixed; null passes through.
 */
const onde = (ocupados: Caixa[], deCima?: boolean) => {
  const lugar = acharLugar(AVISO, JANELA, ocupados, deCima)
  return lugar && [lugar.right, lugar.bottom]
}

// Second case: the corner's top of 542 touches the first box, so it goes to 500 - 9 - 40 = 451,
// then past the second to 381, which ends at 421.
test.each<[string, Caixa[], unknown]>([
  ['in the corner', [caixa(0, 0, 700, 600)], [982, 582]],
  ['above what is there', [caixa(900, 500, 950, 590), caixa(790, 430, 800, 470)], [982, 421]],
  ['between two things', [caixa(800, 0, 900, 300), caixa(800, 360, 900, 600)], [982, 351]],
  ['at the edge of the part beside', [caixa(410, 0, 1000, 600), caixa(0, 500, 400, 600)], [382, 491]],
  ['wherever there is a gap', [caixa(0, 0, 460, 600), caixa(700, 0, 1000, 600)], [682, 582]],
  ['nowhere in a full window', [caixa(0, 0, 1000, 600)], null],
])('a notice lies %s', (_, ocupados, lugar) => expect(onde(ocupados)).toEqual(lugar))

test('where text has to be covered, it is the oldest', () => {
  expect(onde([caixa(900, 0, 990, 46)], true)).toEqual([982, 95])
})
