/*
 * Checks how leads are sorted into score bands, at the limits of each band and when some bands
 * stay empty.
 */
import { expect, test } from 'vitest'
import type { Lead } from '../../../shared/registros/scrapper'
import { FAIXAS, porFaixa } from './faixas'

/**
 * A score is enough, since porFaixa reads nothing else.
 */
const comScores = (...scores: number[]) => scores.map(score => ({ score }) as Lead)

test('each band holds the scores that its heading names, in the order in which they came', () => {
  // The upper limit comes twice, around the lower one, so that sorting within a band would show.
  const leads = comScores(...FAIXAS.flatMap(({ de, ate }) => [ate, de, ate]))
  expect(porFaixa(leads)).toEqual(
    FAIXAS.map(faixa => ({ faixa, leads: comScores(faixa.ate, faixa.de, faixa.ate) })),
  )
})

test('a band without leads has no column', () => {
  expect(porFaixa(comScores(90, 30)).map(({ faixa }) => faixa.titulo)).toEqual([
    'sem presença',
    'dá para melhorar',
  ])
})
