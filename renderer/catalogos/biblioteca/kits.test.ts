/*
 * Checks that idDoKit gives a known client its own id again and numbers a different client whose
 * id is taken.
 */
import { expect, test } from 'vitest'
import { idDoKit } from './kits'

/**
 * With hyphens this is 41 characters, one over the limit, so whatever follows it is cut away and
 * both long names collide.
 */
const LONGA = 'Associação dos Moradores do Bairro Jardim'
const kits = [
  { id: 'padaria-sao-joao', cliente: 'Padaria São João' },
  { id: 'cliente', cliente: '東京' },
  { id: 'associacao-dos-moradores-do-bairro-jardi', cliente: `${LONGA} Europa` },
]

test.each([
  ['padaria sao joao', 'padaria-sao-joao'],
  ['Ólá É', 'ola-e'],
  ['東京', 'cliente'],
  ['大阪', 'cliente-2'],
  [`${LONGA} América`, 'associacao-dos-moradores-do-bairro-jar-2'],
])('the kit of "%s" is %s', (cliente, id) => {
  expect(idDoKit(cliente, kits)).toBe(id)
})
