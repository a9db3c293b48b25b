/*
 * Checks the words of the home screen that depend on a number or on typed text: a site's age, the
 * search by name and the summary above the sites. The functions are called directly, and nothing
 * is rendered.
 */
import { expect, test } from 'vitest'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { resumoDaAba } from './abas'
import { quando, sitesVisiveis } from './lista'

test.each([
  [-5, 'hoje'],
  [23, 'hoje'],
  [25, 'ontem'],
  [29 * 24, '29 dias'],
  [30 * 24, '1 mês'],
  [59 * 24, '1 mês'],
  [60 * 24, '2 meses'],
  [365 * 24, '12 meses'],
])('a site made %i hours ago says "%s"', (horas, texto) => {
  // A fixed now keeps the ages free of the clock. With -5 hours the date lies ahead: it rounds
  // down to -1 day and still says "hoje".
  const agora = Date.parse('2026-03-10T12:00:00Z')
  expect(quando(new Date(agora - horas * 3_600_000).toISOString(), agora)).toBe(texto)
})

test('a date that nobody can read says nothing', () => {
  expect(quando('ontem à noite')).toBe('')
})

test('the search looks at any part of the name, in any case, with accents or without', () => {
  const sites = ['Padaria do Largo', 'Ateliê Jandira'].map(name => ({ name }) as ProjectSummary)
  const nomes = (filtro: string) => sitesVisiveis(sites, filtro).map(site => site.name)
  expect(nomes('  ')).toEqual(['Padaria do Largo', 'Ateliê Jandira'])
  // The outer spaces of " LIÊ J " are trimmed, but the inner one has to match.
  for (const parte of [' LIÊ J ', 'atelie']) expect(nomes(parte)).toEqual(['Ateliê Jandira'])
  expect(nomes('oficina')).toEqual([])
})

test.each([
  [0, /^descreva o que/],
  [1, /^1 projeto nesta máquina\. descreva/],
  [2, /^2 projetos nesta máquina\. descreva/],
])('with %i sites the summary begins right', (sites, comeco) => {
  expect(resumoDaAba('sites', sites)).toMatch(comeco)
})
