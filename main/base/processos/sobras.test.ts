import { expect, test } from 'vitest'
import { type NaLista, sobrasDe } from './sobras'

/** Number, parent, and seconds since the server was started. */
type Linha = [pid: number, pai: number, segundos: number]

const daLista = ([pid, pai, segundos]: Linha): NaLista => ({ pid, pai, inicio: (1e9 + segundos) * 1_000 })

/** Mivo was 10 and started 20, which has ended with it. */
const SERVIDOR: Linha = [20, 10, 0]
const NPM: Linha = [21, 20, 0.2]
const VITE: Linha = [22, 21, 3]

test.each<[string, Linha[], number[] | null]>([
  ['the whole family of a server is left', [[1, 0, -900], NPM, VITE, [23, 22, 3_000]], [21, 22, 23]],
  ['nothing is left while Mivo runs', [[10, 1, -60], SERVIDOR, NPM, VITE], null],
  ['another program got Mivo’s number', [[10, 1, 5_000], NPM], [21]],
  [
    'an editor got the server’s number, and has opened a terminal',
    [
      [20, 1, 5_000],
      [30, 20, 5_001],
    ],
    [],
  ],
  [
    'so had a launcher, which left an editor behind',
    [
      [30, 20, 5_000],
      [31, 30, 5_001],
    ],
    [],
  ],
  ['npm got the number of who had opened a terminal before', [NPM, [30, 21, -5_000], VITE], [21, 22]],
])('on Windows after a crash: %s', (_, lista, sobras) => {
  expect(sobrasDe(daLista(SERVIDOR), lista.map(daLista))).toEqual(sobras)
})
