import { expect, test } from 'vitest'
import type { Lead } from '../../../shared/registros/scrapper'
import { procurador } from './procurar'

const LEADS = [
  {
    nome: 'Bicho da Maré',
    nicho: 'pet shop',
    cidade: 'São Paulo',
    telefone: '(11) 91234-5678',
    temSite: true,
  },
  { nome: 'Tosa da Ilha', nicho: 'pet shop', cidade: 'Santos', telefone: '', temSite: false },
  { nome: 'Padaria São Paulo', nicho: 'padaria', cidade: '', telefone: '(13) 3222-1234', temSite: false },
] as Lead[]

test.each([
  ['', false, ['Bicho da Maré', 'Tosa da Ilha', 'Padaria São Paulo']],
  [' SÃO paulo ', false, ['Bicho da Maré', 'Padaria São Paulo']],
  ['são paulo', true, ['Padaria São Paulo']],
  ['', true, ['Tosa da Ilha', 'Padaria São Paulo']],
  ['santos pet', false, ['Tosa da Ilha']],
  // The phone is found as the card shows it.
  ['91234', false, ['Bicho da Maré']],
  ['1191234', false, []],
])('"%s", only without a site: %s', (procurado, soSemSite, achados) => {
  expect(procurador(LEADS)(procurado, soSemSite).map(({ nome }) => nome)).toEqual(achados)
})
