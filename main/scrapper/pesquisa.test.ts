/*
 * Checks how contacts that a model finds on the web get into leads, from one Instagram name up to
 * whole batches. The first tests call plain functions; the last one runs the batches against a
 * scripted model, whose answers are queued beforehand and used in order.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ambienteDoAgente, Modelo } from '../../test/modelo'
import { pastaDoTeste } from '../../test/pasta'
import { resolveClaudeBinary } from '../conta/executavel'
import { usarPastaDeDados } from '../disco/dados'
import { allEnded, killAll } from '../processos/encerrar'
import type { ClaudeDoScrapper } from './claude'
import { novoLead } from './lead'
import { aplicar, enriquecer, normalizarInstagram } from './pesquisa'

const lead = (i: number) =>
  novoLead({
    id: `gm_${i}`,
    nome: `Padaria ${i}`,
    nicho: 'Padaria',
    telefone: '',
    site: '',
    avaliacao: 0,
    numAvaliacoes: 0,
    cidade: 'Santos',
    estado: 'SP',
    lat: 0,
    lng: 0,
    mapsUrl: '',
    fonte: 'api',
  })

// A final dot is cut off after the match, so "." matches as a name and still ends up empty.
test.each([
  ['@Padaria.Boa.', 'https://instagram.com/Padaria.Boa'],
  ['https://www.instagram.com/Padaria.Boa/?hl=pt', 'https://instagram.com/Padaria.Boa'],
  ['o perfil é instagram.com/@padaria', 'https://instagram.com/padaria'],
  // Neither a photograph nor a sentence is somebody's profile.
  ['https://instagram.com/p/Cxyz123', ''],
  ['não encontrado', ''],
  ['.', ''],
])('Instagram out of "%s"', (achado, endereco) => {
  expect(normalizarInstagram(achado)).toBe(endereco)
})

test('a finding changes what was asked for, and with it the score', () => {
  // The e-mail found fails the pattern for addresses, so the old one stays; the Facebook page is
  // dropped because nobody asked for it.
  const antes = { ...lead(0), email: 'oi@padaria.br' }
  const achado = { instagram: '@padaria', email: 'não encontrado', facebook: 'facebook.com/padaria' }
  const depois = aplicar(antes, achado, ['instagram', 'email'])
  expect(depois).toMatchObject({
    temInstagram: true,
    email: 'oi@padaria.br',
    facebook: '',
    enriquecido: ['instagram', 'email'],
    categoria: 'sem_site',
  })
  expect(depois.score).toBeLessThan(antes.score)
})

let modelo: Modelo
let ia: ClaudeDoScrapper
// These hooks run around the tests above as well, though only the last one uses the model.
beforeEach(async () => {
  const cwd = await pastaDoTeste()
  usarPastaDeDados(cwd)
  modelo = await Modelo.subir()
  ia = { claudeBinary: resolveClaudeBinary(), env: ambienteDoAgente(modelo, cwd), cwd }
})
afterEach(async () => {
  modelo.fechar()
  killAll()
  await allEnded()
})

test('five at a time, and a batch that fails costs only its own findings', async () => {
  // Eleven pending leads make batches of 5, 5 and 1, one for each entry. In the second, "1" is
  // Padaria 6, since indexes start at 0 within a batch; 7 lies outside it and "" is no index.
  modelo.roteiro.push(
    { texto: 'Não achei nada em JSON.' },
    {
      texto:
        '[{"i": "1", "email": "sete@padaria.br"}, {"i": 7, "email": "x@x.br"}, {"i": "", "email": "y@y.br"}]',
    },
    { erro: { status: 400 } },
  )
  // Already asked for its e-mail, so it is skipped, yet it must come back in its place.
  const sabido = { ...lead(99), enriquecido: ['email' as const] }
  const leads = [sabido, ...Array.from({ length: 11 }, (_, i) => lead(i))]
  const andamento: number[][] = []
  const pesquisados = await enriquecer(ia, {
    leads,
    campos: ['email'],
    aoAndar: (...passo) => andamento.push(passo),
  })
  expect(pesquisados.leads.map(({ id }) => id)).toEqual(leads.map(({ id }) => id))
  expect(pesquisados.leads.filter(({ email }) => email)).toMatchObject([
    { nome: 'Padaria 6', email: 'sete@padaria.br' },
  ])
  expect(pesquisados.enriquecidos).toBe(1)
  // Tokens are added before the answer is parsed, so the unreadable one counts too.
  expect(pesquisados.gasto).toEqual({ entrada: 200, saida: 40 })
  expect(pesquisados.erros).toEqual([
    'a pesquisa voltou num formato que não deu para ler',
    expect.stringMatching(/^pesquisa: /),
  ])
  // Told before each batch and once at the end; failed batches count as done.
  expect(andamento).toEqual([
    [0, 11],
    [5, 11],
    [10, 11],
    [11, 11],
  ])
})
