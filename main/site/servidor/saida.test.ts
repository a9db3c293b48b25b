/*
 * Checks that motivoDoFim drops npm's own lines and picks the line that tells of the error, or
 * gives an empty string when no line does.
 */
import { expect, test } from 'vitest'
import { motivoDoFim } from './saida'

// In the Windows case only the first line matches, so the rest of the sentence is lost.
test.each([
  ['sh: 1: vitte: not found\n\nnpm notice error: outra\n', 'sh: 1: vitte: not found'],
  [
    'error when starting dev server:\nError: Port 5199 is already in use\n    at Server.x (a.js:1)\n',
    'Error: Port 5199 is already in use',
  ],
  [
    "'vitte' n\ufffdo \ufffd reconhecido como um comando interno\r\nou externo, um programa oper\ufffdvel\r\n",
    "'vitte' não é reconhecido como um comando interno",
  ],
  ['  VITE ready in 90 ms\n  press h + enter to show help\n', ''],
])('of %j the person is told %j', (saida, motivo) => expect(motivoDoFim(saida)).toBe(motivo))
