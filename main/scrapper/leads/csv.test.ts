/*
 * Checks the table of leads as a spreadsheet would get it, cell by cell, from one lead whose texts
 * hold formulas, quotes, separators and line breaks.
 */
import { expect, test } from 'vitest'
import type { Lead } from '../../../shared/registros/scrapper'
import { montarCsv } from './csv'
import { novoLead } from './lead'

/**
 * Spreadsheets may take a cell that begins with =, +, - or @ for a formula. Here each sign opens
 * some field, once behind a space and a tab.
 */
const lead: Lead = {
  ...novoLead({
    id: 'gl_1',
    nome: ' \t=HYPERLINK("https://mau.example";"Padaria")',
    nicho: 'Padaria',
    telefone: '13 99123-4567',
    site: '',
    avaliacao: 4.5,
    numAvaliacoes: 20,
    cidade: 'Santos',
    estado: 'SP',
    lat: 0,
    lng: 0,
    mapsUrl: 'https://maps.example/',
    fonte: 'local',
  }),
  instagram: '@padaria',
  email: '-1+1',
  responsavel: '+55',
  resumo: 'Pão;\r\nbolo\re café = "tudo"\n',
  criadoEm: '2026-03-01T12:00:00.000Z',
}

test('one line for each lead, in which nothing runs', () => {
  const [titulos, linha, ...mais] = montarCsv([lead]).split('\r\n')
  expect(titulos).toMatch(/^\ufeff"Nome";"Nicho";"Telefone";"WhatsApp provável";/)
  // Matches whole quoted cells, in which a quote is written twice, and cuts off only the outer
  // quotes.
  expect(linha!.match(/"(?:[^"]|"")*"/g)!.map(celula => celula.slice(1, -1))).toEqual([
    `'=HYPERLINK(""https://mau.example"";""Padaria"")`,
    ...['Padaria', '(13) 99123-4567', 'Sim', '', 'Não', "'@padaria", "'-1+1", '', "'+55"],
    'Pão; bolo e café = ""tudo""',
    ...['Santos', 'SP', '88', '4,5', '20', 'Google Maps (local)', 'https://maps.example/'],
    '2026-03-01T12:00:00.000Z',
  ])
  // No line break inside a field has split the row, and none follows the last one.
  expect(mais).toEqual([])
  expect(montarCsv([])).toBe(titulos)
})
