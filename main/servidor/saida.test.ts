/*
 * Feeds a program's output to the reader in two pieces, and checks which line of it is picked as
 * the reason for its end.
 */
import { expect, test } from 'vitest'
import { leitor, motivoDoFim } from './saida'

const TEXTO = '\u001b[32m➜\u001b[39m  construção \u001b[1;31m✘ não\u001b[0m\n'

test.each([
  ['UTF-8', Buffer.from(TEXTO), '➜  construção ✘ não\n'],
  ['Windows-1252', Buffer.from('\u001b[31mnão é reconhecido\u001b[0m\n', 'latin1'), 'não é reconhecido\n'],
])('%s arrives whole and without colours, wherever it is cut', (_, bytes, limpo) => {
  // The cut falls at each byte, so also inside a colour sequence or the three bytes of `➜`; at
  // both ends one piece is empty.
  for (let corte = 0; corte <= bytes.length; corte++) {
    let lido = ''
    const ler = leitor(texto => (lido += texto))
    ler(bytes.subarray(0, corte))
    ler(bytes.subarray(corte))
    expect(lido).toBe(limpo)
  }
})

// Lines that begin with `npm ` are dropped first, or `npm notice error: outra` would win as the
// last match. `error when starting` is no match, since a colon or bracket must follow the word.
test.each([
  ['sh: 1: vitte: not found\n\nnpm notice error: outra\n', 'sh: 1: vitte: not found'],
  [
    'error when starting dev server:\nError: Port 5199 is already in use\n    at Server.x (a.js:1)\n',
    'Error: Port 5199 is already in use',
  ],
  ['  VITE ready in 90 ms\n  press h + enter to show help\n', ''],
])('of %j the person is told %j', (saida, motivo) => expect(motivoDoFim(saida)).toBe(motivo))
