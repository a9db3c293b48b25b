/*
 * Runs made-up histories through `dobrar` and compares the rows a person would read. `historico`
 * turns labels into checkpoints, `linhas` folds them and reduces each row to its text, and the
 * table pairs each history with its expected rows. Folding and naming are thus checked together.
 */
import { expect, test } from 'vitest'
import { dobrar, nomeDoGrupo, type Ponto } from './dobrar'

/**
 * Neighbours lie 60,000 ms apart, well within the ten-minute pause, so time splits a group only
 * where a case overrides `at`.
 */
const INICIO = Date.parse('2026-03-10T18:00:00Z')

/** One checkpoint a minute, newest first. */
const historico = (labels: readonly string[], mudar: (i: number) => Partial<Ponto> = () => ({})): Ponto[] =>
  labels.map((label, depois) => ({
    sha: `${depois}`,
    label,
    at: new Date(INICIO - depois * 60_000).toISOString(),
    publicado: null,
    depois,
    ...mudar(depois),
  }))

/**
 * `dobrar` breaks up groups below three, so a folded row reaching `nomeDoGrupo` has at least three
 * checkpoints.
 */
const linhas = (pontos: Ponto[]) =>
  dobrar(pontos).map(grupo => (grupo.length > 1 ? nomeDoGrupo(grupo) : grupo[0].label))

const cor = (de: string) => `estilo alterado: cor de “${de}”`

// In the pause case, the third checkpoint is 2 minutes before the start and the fourth 60, so the
// gap of 58 splits six into two rows of three.
test.each<[string, Ponto[], string[]]>([
  [
    'changes of one kind, also those from before their names told more',
    historico([
      'outra cor',
      cor('Pão'),
      cor('Bolo'),
      'estilo alterado',
      'classes alteradas: “Pão”',
      'projeto criado',
    ]),
    ['outra cor', '4 alterações de aparência', 'projeto criado'],
  ],
  [
    'changes to one thing',
    historico([cor('Pão'), 'texto alterado: “Pão”', 'link alterado: “Pão”', cor('Bolo')]),
    ['3 alterações em “Pão”', cor('Bolo')],
  ],
  [
    'nothing that was put in or thrown away',
    historico(['elemento movido: “Pão”', 'elemento removido: “Pão”', 'elemento duplicado: “Pão”']),
    ['elemento movido: “Pão”', 'elemento removido: “Pão”', 'elemento duplicado: “Pão”'],
  ],
  ['no fewer than three', historico([cor('Pão'), cor('Pão')]), [cor('Pão'), cor('Pão')]],
  [
    'nothing that was of several kinds',
    historico(Array(3).fill('texto alterado: “Pão”, seção movida: Equipe')),
    Array(3).fill('texto alterado: “Pão”, seção movida: Equipe'),
  ],
  [
    'no request, whatever its words',
    historico(Array(7).fill(cor('Pão')), i => ({ deClaude: i === 3 })),
    ['3 alterações de aparência em “Pão”', cor('Pão'), '3 alterações de aparência em “Pão”'],
  ],
  [
    'nothing across a pause',
    historico(Array(6).fill(cor('Pão')), i =>
      i < 3 ? {} : { at: new Date(INICIO - 3_600_000).toISOString() },
    ),
    Array(2).fill('3 alterações de aparência em “Pão”'),
  ],
  [
    'nothing across the latest publication',
    historico(Array(6).fill(cor('Pão')), i => ({ publicado: i >= 3 })),
    Array(2).fill('3 alterações de aparência em “Pão”'),
  ],
])('one row holds %s', (_quais, pontos, esperadas) => {
  // Order counts too: rows must come out newest first, as they went in.
  expect(linhas(pontos)).toEqual(esperadas)
})
