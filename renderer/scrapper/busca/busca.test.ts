/*
 * Checks the pure parts of the search: the state drawn for each area, how looked-up and required
 * contacts depend on each other, and the progress text. No search is run; the cases lay small
 * changes over one shared `progresso`, which stands in the middle of a search.
 */
import { expect, test } from 'vitest'
import type { Pin, ProgressoDaBusca } from '../../../shared/registros/scrapper'
import { type Escolhas, estadosDosPins } from './busca'
import { alternarCampo, obrigarCampo } from './escolhas'
import { textoDoProgresso } from './textoDoProgresso'

/**
 * `pin` and `prontas` are indexes from 0 into the areas searched for: area 0 is finished and area
 * 1 is under way.
 */
const progresso: ProgressoDaBusca = {
  fase: 'buscando',
  pin: 1,
  prontas: [0],
  nicho: 'Pet shop',
  feitos: 3,
  total: 6,
  achados: 47,
  detalhe: '',
}

/**
 * The areas differ only in latitude, which is enough for them to count as different.
 */
const [santos, guaruja, bertioga]: Pin[] = [-23.96, -23.99, -23.85].map(lat => ({
  lat,
  lng: -46.3,
  raioKm: 10,
  rotulo: '',
}))

test.each([
  ['before any search', null, ['parado', 'parado', 'parado']],
  ['at the second area', progresso, ['pronto', 'buscando', 'parado']],
  ['when it broke off there', { ...progresso, fase: 'pronto' as const }, ['pronto', 'parado', 'parado']],
  [
    'at the end',
    { ...progresso, fase: 'pronto' as const, prontas: [0, 1, 2] },
    ['pronto', 'pronto', 'pronto'],
  ],
])('areas are drawn by how far the search has got: %s', (_, atual, estados) => {
  // The same list serves as the areas on the map and as those searched for, so the indexes agree.
  const todas = [santos!, guaruja!, bertioga!]
  expect(estadosDosPins(todas, todas, atual)).toEqual(estados)
})

test('an area that was moved, made larger or placed since the search began counts as not searched', () => {
  // In order: moved, only renamed, made larger, and newly placed. Just the renamed one still
  // matches, since the label is no part of the comparison.
  const pins = [
    { ...santos!, lng: -47 },
    { ...guaruja!, rotulo: 'Guarujá' },
    { ...guaruja!, raioKm: 20 },
    bertioga!,
  ]
  // The indexes refer to the two areas searched for, not to the four in `pins`.
  const atual = { ...progresso, fase: 'pronto' as const, prontas: [0, 1] }
  expect(estadosDosPins(pins, [santos!, guaruja!], atual)).toEqual(['parado', 'pronto', 'parado', 'parado'])
})

test('what is required is looked up', () => {
  // The cast allows just the two fields that the functions under test read.
  const nada = { campos: [], obriga: ['telefone'] } as unknown as Escolhas
  const exigido = { ...nada, ...obrigarCampo(nada, 'email') }
  expect(exigido).toMatchObject({ campos: ['email'], obriga: ['telefone', 'email'] })
  // Lifting the requirement keeps the look-up, while dropping the look-up, as below, lifts the
  // requirement too.
  expect(obrigarCampo(exigido, 'email')).toEqual({ campos: ['email'], obriga: ['telefone'] })
  expect(alternarCampo(exigido, 'email')).toEqual({ campos: [], obriga: ['telefone'] })
})

test.each<[Partial<ProgressoDaBusca>, string]>([
  [{}, 'procurando "Pet shop" — 3 de 6'],
  [{ fase: 'lendo' }, '"Pet shop" no mapa — 3 de 6'],
  [{ fase: 'lendo', detalhe: 'lendo 2 de 40' }, '"Pet shop" no mapa — 3 de 6 · lendo 2 de 40'],
  [
    { fase: 'pesquisando', detalhe: 'pesquisando 1 de 9' },
    'o Claude pesquisa as empresas · pesquisando 1 de 9',
  ],
  [{ fase: 'guardando' }, 'guardando o que encontrou…'],
])('the search says where it is: %o', (mudou, texto) => {
  expect(textoDoProgresso({ ...progresso, ...mudou })).toBe(texto)
})
