import { expect, test } from 'vitest'
import { chavesDoLead, cidadeEUf } from './lead'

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
