/*
 * Checks what is taken from a card of the map's list without asking Claude, and what is kept of
 * Claude's answer. Links give the site, the id and the place; the text tells the trade and vouches
 * for name, phone and town. Cards are built by `cartao`, and answers are written as JSON and read
 * against them.
 */
import { expect, test } from 'vitest'
import { idDoCartao, juntarLeitura, semResposta, siteDoCartao } from './cartoes'

const NO_MAPA = 'https://www.google.com/maps/place'
const PROCURA = { nicho: 'Padaria', pin: { lat: -23.9, lng: -46.3, raioKm: 5, rotulo: 'Santos' } }

/**
 * All cards share one link and so one id, which does no harm here: `juntarLeitura` tells cards
 * apart as objects. The link's coordinates differ from the pin's, to show which of them a lead
 * gets.
 */
const cartao = (texto: string, links: string[] = []) => ({
  href: `${NO_MAPA}/Padaria/data=!4m7!3m6!1s0x94ce0a:0x1F!8m2!3d-23.95!4d-46.33!16s?hl=pt-BR`,
  texto,
  links,
  temBotaoDoSite: links.length > 0,
})

test.each([
  ['http://www.sol.com.br/', 'https://www.sol.com.br'],
  ['https://sites.google.com/view/sol', 'https://sites.google.com/view/sol'],
  // A profile is no site, nor is what Google makes of one.
  ['https://www.instagram.com/sol', ''],
  ['https://api.whatsapp.com/send?phone=5513', ''],
  ['https://padaria-sol.business.site/', ''],
  ['https://business.google.com/create', ''],
  ['tel:+551332221207', ''],
  ['https://www.google.com/url?q=http://sol.com.br/&opi=7', 'https://sol.com.br'],
  [
    'https://www.googleadservices.com/pagead/aclk?sa=L&adurl=https://sol.com.br/oferta',
    'https://sol.com.br/oferta',
  ],
  ['https://www.google.com/aclk?sa=L&adurl=', undefined],
])('the site behind %s', (link, site) => {
  expect(siteDoCartao(cartao('', [link]))).toBe(site)
})

test('cards without a site mean something only in a trade whose cards can name one', () => {
  const [site, nada] = [['https://sol.com.br'], []]
  const cartoes = [
    cartao('Pet Sol\n4,6(12) · R$ 20\nPet shop · R. Bahia, 1', site),
    cartao('Pet Lua\nPet shop · R. Bahia, 2', nada),
    cartao('Bar do Zé · Santos\n4,6(12)\nBar · R. Bahia, 3\nAberto · Fecha às 23:00', nada),
    cartao('Sem ramo\nAberto · Fecha às 23:00', nada),
    cartao('Outro sem ramo\nAberto · Fecha às 23:00', site),
  ]
  // "Pet Lua" is left out because "Pet Sol", of the same trade, has a site button. The last card
  // has one too, but without a trade it can't speak for "Sem ramo".
  expect(semResposta(cartoes)).toEqual(cartoes.slice(2, 4))
})

test.each([
  [`${NO_MAPA}/Sol/data=!4m7!3m6!1s0x94Ce:0x1F!8m2`, 'gl_0x94Ce:0x1F'],
  [`${NO_MAPA}/P%C3%A3o+Quente/@-23,-46,17z`, 'gl_p%c3%a3o+quente'],
  [`${NO_MAPA}/@-23,-46,17z`, 'gl_ha67ad655'],
])('a business keeps its id: %s', (href, id) => {
  expect(idDoCartao(href)).toBe(id)
})

test('from a card comes only what is written on it', () => {
  const cartoes = [
    cartao(
      'Padaria São João\n4,6(1.210)\nPadaria · Av. Brasil, 9, Cubatão - SP\nFechado ⋅ Abre às 06:00 · (13) 98888-1207',
    ),
    cartao('Pão & Cia\nNenhuma avaliação\nPadaria · R. Bahia, Quadra 5'),
  ]
  const ler = (...lidos: object[]) => juntarLeitura(`Pronto:\n${JSON.stringify(lidos)}`, cartoes, PROCURA)
  // Case, accents and a number given as text may differ from the card.
  const joao = { i: '0', nome: 'PADARIA SAO JOAO', telefone: '13988881207', cidade: 'Cubatão', uf: 'sp' }
  expect(ler({ ...joao, nota: '4,6', avaliacoes: 1.21 }, { ...joao, nome: 'Padaria' })).toMatchObject([
    {
      id: 'gl_0x94ce0a:0x1F',
      telefone: '(13) 98888-1207',
      temWhatsapp: true,
      cidade: 'Cubatão',
      estado: 'SP',
      avaliacao: 4.6,
      numAvaliacoes: 1210,
      lat: -23.95,
      lng: -46.33,
    },
  ])
  // Claude has made these up, or read them from the wrong card.
  expect(ler({ ...joao, i: 1 }, { ...joao, i: 7 }, { nome: 'Pão & Cia' }, null as never)).toEqual([])
  // The name passes, since words under three letters aren't compared. "Quadra 5" is on the card,
  // but its digit rules it out as a town, so the pin's label steps in.
  const invencoes = {
    i: 1,
    nome: 'Pão e Cia',
    telefone: '1332221207',
    cidade: 'Quadra 5',
    uf: 'São Paulo',
    nota: 9,
  }
  expect(ler(invencoes)).toMatchObject([{ telefone: '', cidade: 'Santos', estado: '', avaliacao: 5 }])
  // No list at all is undefined, unlike a list from which nothing could be kept.
  expect(juntarLeitura('{"i": 0}', cartoes, PROCURA)).toBeUndefined()
})
