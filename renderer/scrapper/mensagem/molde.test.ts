/*
 * Checks the pure parts of the template: where a variable lands in a text, and which lead and note
 * a preview shows. The tables give inputs and expected results, and nothing here needs the main
 * process.
 */
import { expect, test } from 'vitest'
import type { Lead, Molde } from '../../../shared/registros/scrapper'
import { inserirVariavel, previaDe } from './molde'

// '{{nome}}' has 8 characters, so a cursor at 4 moves to 12. In the last row 698 + 8 would be 706:
// the text is cut to 700, which leaves '{{', and the cursor stops there too.
test.each([
  ['at the cursor', 'Oi, !', [4, 4], 'Oi, {{nome}}!', 12],
  ['in place of what is selected', 'Oi, fulano!', [4, 10], 'Oi, {{nome}}!', 12],
  ['as far as there is room', 'a'.repeat(698), [698, 698], `${'a'.repeat(698)}{{`, 700],
] as const)('a variable comes %s', (_, texto, [de, ate], depois, cursor) => {
  expect(inserirVariavel(texto, de, ate, 'nome')).toEqual({ texto: depois, cursor })
})

const lead = (nome: string, abordagem = '') =>
  ({ nome, cidade: '', nicho: '', telefone: '', abordagem }) as Lead
/**
 * The two active variations take turns by place in the queue: place 0 gets a, place 1 gets b.
 */
const MOLDE: Molde = {
  nome: '',
  variacoes: [
    { id: 'a', texto: 'Oi, {{nome}}', ativa: true },
    { id: 'b', texto: 'Olá, {{nome}}', ativa: true },
    { id: 'c', texto: 'Ei, {{nome}}', ativa: false },
  ],
}

// Leads with a message of their own still count as places: Bia stays at 1 behind Ana and gets b.
// When no lead uses the template, the text keeps its {{nome}} unfilled.
test.each<[string, number, Lead[], string, string]>([
  ['whose turn it is', 1, [lead('Ana'), lead('Bia')], 'Olá, Bia', 'é o que este lead vai receber'],
  [
    'after one with a message of its own',
    1,
    [lead('Ana', 'Oi!'), lead('Bia')],
    'Olá, Bia',
    'é o que este lead vai receber',
  ],
  [
    'to whom it never comes',
    1,
    [lead('Ana')],
    'Olá, Ana',
    'por enquanto, nenhum lead da fila recebe esta variação',
  ],
  [
    'to whom it is switched off',
    2,
    [lead('Ana')],
    'Ei, Ana',
    'desligada, esta variação não vai para ninguém',
  ],
  [
    'who needs none',
    0,
    [lead('Ana', 'Oi!')],
    'Oi, {{nome}}',
    'nenhum lead da fila usa o molde agora — todos têm mensagem escrita do site',
  ],
])('a variation is shown as it is for the lead %s', (_, qual, fila, texto, nota) => {
  expect(previaDe(MOLDE.variacoes[qual]!, MOLDE, fila)).toMatchObject({ texto, nota })
})
