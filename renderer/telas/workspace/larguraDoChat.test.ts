/*
 * Pins the limits of the chat column, one row per limit.
 */
import { expect, test } from 'vitest'
import { larguraPossivel } from './larguraDoChat'

// At 1440 the share wins: 1440 × 0.72 = 1036.8, so 1037. At 683 the controls win: 683 − 270 = 413,
// less than 491.76.
test.each([
  ['as wanted, in whole pixels', 512.6, 1_440, 513],
  ['never too narrow to read', 12, 1_440, 320],
  ['leaves the preview its share', 1_400, 1_440, 1_037],
  ['leaves the preview room for its controls', 700, 683, 413],
  ['has an end on the widest screen', 3_000, 3_840, 1_200],
])('chat column: %s', (_, pedida, janela, largura) => {
  expect(larguraPossivel(pedida, janela)).toBe(largura)
})
