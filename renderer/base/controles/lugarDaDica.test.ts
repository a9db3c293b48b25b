/*
 * Checks lugarDaDica in one 460 by 900 area, with a balloon and a control of fixed size, so a row
 * varies just the control's corner and the side.
 */
import { expect, test } from 'vitest'
import { lugarDaDica } from './lugarDaDica'

const area = { left: 0, top: 0, right: 460, bottom: 900 }
const dica = { largura: 200, altura: 40 }
const alvo = (left: number, top: number) => ({ left, top, right: left + 30, bottom: top + 30 })

// In the last row centring gives y 855, which the gap at the foot cuts to 854.
test.each([
  ['below, in the middle', alvo(200, 100), false, { x: 115, y: 136 }],
  ['above, at the foot of the window', alvo(200, 860), false, { x: 115, y: 814 }],
  ['never over the preview', alvo(420, 100), false, { x: 254, y: 136 }],
  ['never out of the window', alvo(4, 100), false, { x: 6, y: 136 }],
  ['beside a button of the rail', alvo(12, 860), true, { x: 48, y: 854 }],
])('the balloon stands %s', (_, controle, aoLado, lugar) => {
  expect(lugarDaDica(controle, dica, area, aoLado)).toEqual(lugar)
})
