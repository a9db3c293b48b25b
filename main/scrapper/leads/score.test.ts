/*
 * Pins the score and the category of a lead to worked examples, from no presence at all to a site
 * that has been examined.
 */
import { expect, test } from 'vitest'
import { calcularScore, categoriaDoLead } from './score'

/**
 * A siteScan of null means that nobody has looked at the site yet.
 */
const notas = (
  temSite: boolean,
  temInstagram: boolean,
  avaliacao: number,
  numAvaliacoes: number,
  siteScan: number | null = null,
) => ({ temSite, temInstagram, avaliacao, numAvaliacoes, siteScan })

// Without a site, Instagram decides between sem_presenca and sem_site. With one, the category
// follows siteScan: 40 is already site_medio, while 39 stays ativo, just like a site not yet
// looked at.
test.each([
  [notas(false, false, 0, 0), 96, 'sem_presenca'],
  [notas(false, false, 4.8, 300), 82, 'sem_presenca'],
  [notas(false, true, 0, 0), 82, 'sem_site'],
  [notas(false, true, 4.5, 20), 74, 'sem_site'],
  [notas(true, false, 0, 0), 56, 'ativo'],
  [notas(true, false, 3, 5), 61, 'ativo'],
  [notas(true, false, 4.5, 100), 34, 'ativo'],
  [notas(true, false, 5, 2000), 25, 'ativo'],
  // Once somebody has looked at the site, its note counts and nothing else.
  [notas(true, true, 5, 2000, 70), 70, 'site_ruim'],
  [notas(true, false, 3, 5, 40), 40, 'site_medio'],
  [notas(true, false, 3, 5, 39), 39, 'ativo'],
] as const)('the opportunity in %o', (lead, score, categoria) => {
  expect([calcularScore(lead), categoriaDoLead(lead)]).toEqual([score, categoria])
})
