import { expect, test } from 'vitest'
import {
  calcularScore,
  categoriaDoLead,
  chavesDoLead,
  cidadeEUf,
  ehCelular,
  formatarTelefone,
  telefoneInternacional,
} from './lead'

test.each([
  ['+55 (11) 98765-4321', '(11) 98765-4321', true, '5511987654321'],
  ['(11) 3456-7890', '(11) 3456-7890', false, '551134567890'],
  ['011 98765 4321', '011987654321', false, '5511987654321'],
  // What is no number of ours stays as it came.
  ['987654321', '987654321', false, '55987654321'],
  ['+1 415 555 26711', '141555526711', false, '141555526711'],
  ['', '', false, ''],
])('the phone %s', (telefone, mostrado, celular, internacional) => {
  expect(formatarTelefone(telefone)).toBe(mostrado)
  expect(ehCelular(telefone)).toBe(celular)
  expect(telefoneInternacional(telefone)).toBe(internacional)
})

test.each([
  ['Rua X, 100 - Centro, Campinas - SP, 13000-000, Brasil', 'Campinas', 'SP'],
  ['Av. Y, 500, Campinas, SP, Brazil', 'Campinas', ''],
  ['São Paulo - sp', 'São Paulo', 'SP'],
  ['Embu-Guaçu - SP', 'Embu-Guaçu', 'SP'],
  ['R. XV, 20 - Lj, Centro, Santos - SP, 11000-000, Brasil', 'Santos', 'SP'],
  ['R. XV, 20 - AP, Centro, Santos - SP', 'Santos', 'SP'],
  ['Santos', 'Santos', ''],
  ['', '', ''],
])('the town in "%s"', (endereco, cidade, estado) => {
  expect(cidadeEUf(endereco)).toEqual({ cidade, estado })
})

const notas = (
  temSite: boolean,
  temInstagram: boolean,
  avaliacao: number,
  numAvaliacoes: number,
  siteScan: number | null = null,
) => ({ temSite, temInstagram, avaliacao, numAvaliacoes, siteScan })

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

test('a business is known again by its id, its phone, or its name and town', () => {
  const [nome, telefone, cidade] = [' Padaria São João', '+55 13 3222-1207', 'Santos']
  expect(chavesDoLead({ id: 'gm_1', nome, telefone, cidade })).toEqual([
    'id:gm_1',
    't:551332221207',
    'n:padaria sao joao|santos',
  ])
  expect(chavesDoLead({ nome: 'PADARIA SAO JOAO', cidade: 'santos', telefone: '' })).toEqual([
    'n:padaria sao joao|santos',
  ])
  expect(chavesDoLead({ nome: 'Padaria São João', cidade: '' })).toEqual([])
})
