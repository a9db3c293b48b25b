/*
 * Checks the rules that turn what a map says into a lead: whether an address is a site or a
 * profile on a service, how leads stored under older rules are judged anew, which town an address
 * names, and by which keys a business is recognised. The functions are called directly on leads
 * made in memory, so no case depends on another or on the disk.
 */
import { expect, test } from 'vitest'
import type { Lead } from '../../../shared/registros/scrapper'
import { leadDeTeste } from '../../../test/apoio/lead'
import { chavesDoLead, cidadeEUf, comEndereco, reverSites } from './lead'
import { servicoDe } from './siteOuPerfil'

const SOL = leadDeTeste('sol')

// The last two only resemble a service, one by how its host ends and the other by how it begins,
// so they count as sites of the business itself.
test.each([
  ['https://linktr.ee/sol', 'Linktree'],
  ['https://www.ifood.com.br/delivery/santos-sp/sol', 'iFood'],
  ['https://pedido.anota.ai/loja/sol', 'Anota AI'],
  ['http://sol.goomer.app/', 'Goomer'],
  ['https://www.doctoralia.com.br/ana', 'Doctoralia'],
  ['https://www.instagram.com/sol', 'Instagram'],
  ['https://notlinktr.ee/sol', ''],
  ['https://ifood.com.br.sol.com/', ''],
])('%s is a page on %j, and no site of its own', (endereco, servico) => {
  expect(servicoDe(endereco)).toBe(servico)
  const { temSite, site, perfil } = comEndereco(SOL, endereco)
  expect([temSite, site !== '', perfil !== '']).toEqual([!servico, !servico, !!servico])
})

test('leads of old are told anew from those without a site, and no one is accused of lacking what no card names', () => {
  // reverSites tells old leads by their missing perfil, so the field has to be taken out
  // altogether; an empty text would count as new.
  const antigo = (id: string, mais: Partial<Lead>): Lead => {
    const { perfil: _, ...resto } = leadDeTeste(id, { fonte: 'local', ...mais })
    return resto as Lead
  }
  const analise = { nota: 90 } as Lead['analise']
  // Only old leads with fonte 'local' count for a trade. Bar has 0 sites in 1, below a tenth, so
  // its lead becomes "has a site, address unknown". Pet shop has 1 in 2, so there a missing site
  // is believed. The café's address moves to perfil, and its analysis goes because site changes.
  const leads = [
    antigo('bar', { nicho: 'Bar' }),
    antigo('pet com site', { nicho: 'Pet shop', temSite: true, site: 'https://pet.com.br', analise }),
    antigo('pet', { nicho: 'Pet shop' }),
    antigo('café', { temSite: true, site: 'https://linktr.ee/cafe', analise, siteScan: 90 }),
    antigo('da api', { nicho: 'Bar', fonte: 'api' }),
    leadDeTeste('novo', { nicho: 'Bar', fonte: 'local' }),
  ]
  expect(reverSites(leads)).toMatchObject([
    { temSite: true, site: '', categoria: 'ativo' },
    { temSite: true, site: 'https://pet.com.br', perfil: '', analise },
    { temSite: false, perfil: '' },
    { temSite: false, site: '', perfil: 'https://linktr.ee/cafe', analise: null, categoria: 'sem_presenca' },
    { temSite: false },
    { temSite: false },
  ])
})

// "20 - AP" also looks like a town with its state, which is why the last match wins. Without any
// match the last but one part is taken, once postcode and country are gone: Campinas before SP,
// with the state left empty.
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
  // A name without a town gives no key, or businesses of the same name in different towns would be
  // taken for one.
  expect(chavesDoLead({ nome: 'Padaria São João', cidade: '' })).toEqual([])
})
