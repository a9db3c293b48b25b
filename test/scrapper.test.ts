// A freelancer looks for the next client: areas on the map, a trade, what that costs, and the board of what was found.
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, conectar, pastaNova } from './apoio/aplicacao'
import { lerComoClaude, type Mapa, servirGoogleMaps } from './dubles/googleMaps'
import { type GooglePlacesDeTeste, marcarNoMapa, servirGooglePlaces } from './dubles/googlePlaces'
import { juntarHosts } from './dubles/hosts'
import { Modelo, modeloLocal } from './dubles/modelo'

const SANTOS = { lat: -23.955, lng: -46.333 }

let pasta: string
let lugares: GooglePlacesDeTeste
let mapa: Mapa
let modelo: Modelo
let app: Aplicacao

/**
 * Also used for the restart in the last test: with the same folder the application finds what it
 * had stored. Both doubles for Google reach it through one joined hosts file, and the only answer
 * is the place where the CSV is saved.
 */
async function iniciar(): Promise<void> {
  const hosts = await juntarHosts(pasta, [lugares.arquivo, mapa.arquivo])
  const respostas = [join(pasta, 'meus leads.csv')]
  app = await abrir({ pasta, respostas, env: { MIVO_HOSTS: hosts, ...modeloLocal(modelo) } })
  await app.pagina.setViewportSize({ width: 1440, height: 900 })
}

beforeAll(async () => {
  pasta = await pastaNova()
  lugares = await servirGooglePlaces()
  // Each search term yields two places that carry it in their names. The first has a telephone
  // number but no site, the second a site but no number, so filters and cards can tell them apart.
  mapa = await servirGoogleMaps(termo => [
    {
      nome: `${termo} Um`,
      categoria: 'Padaria',
      telefone: '(13) 3222-1207',
      nota: '4,6',
      avaliacoes: '1.210',
    },
    { nome: `${termo} Dois`, categoria: 'Padaria', site: 'https://dois.example/' },
  ])
  modelo = await Modelo.subir()
  modelo.responder = lerComoClaude
  await iniciar()
  await conectar(app)
  await botao('Scrapper').click()
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await mapa.fechar()
  await lugares.fechar()
  await apagar(pasta)
})

/**
 * A string must match the whole name, while with a regular expression `exact` has no effect. `aba`
 * takes parts of a name as well.
 */
const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name, exact: true })
const aba = (name: string | RegExp) => app.pagina.getByRole('tab', { name })
/**
 * Waits for the first visible match and fails when none comes, so it is a check and not just a
 * pause.
 */
const naTela = (texto: string | RegExp) => app.pagina.getByText(texto).first().waitFor()

test('two areas that overlap cost what was said, and what they bring is on the board', async () => {
  await botao('colar a chave').click()
  await app.pagina.keyboard.type('chave-do-google')
  await app.pagina.keyboard.press('Enter')
  await naTela('cota do Google · 0 de 1000 usadas neste mês')
  lugares.contadas = 0 // The trial of the key was counted as well, and costs nothing.
  await marcarNoMapa(app.pagina, SANTOS)
  await naTela('Santos')
  // The map goes to the first area; the second lies a kilometre beside it.
  await app.pagina.waitForTimeout(500)
  // The longitude differs by 0.012 degrees. At this latitude a degree is about 102 kilometres, so
  // the centres lie some 1.2 kilometres apart, and the second area gets the same place name with a
  // number.
  await marcarNoMapa(app.pagina, { ...SANTOS, lng: -46.345 })
  await naTela('Santos (2)')
  await botao('escolher nichos').click()
  // Part of the name without its accent is enough to find "Clínica veterinária", and Enter chooses
  // it.
  await app.pagina.getByRole('searchbox').fill('clinica vet')
  await app.pagina.keyboard.press('Enter')
  await botao('pronto').click()
  await naTela('requisições do Google')
  await botao('procurar').click()

  await botao('exportar CSV').waitFor()
  // The number on the board is compared with the stored file, not with a fixed one, so the test
  // doesn't depend on how many places the double returns for the two areas.
  const guardados = JSON.parse(await app.ler('scrapper/leads.json'))
  await naTela(`${guardados.length} de ${guardados.length}`)
  await aba('Buscar').click()
  // The quota shown has to equal the number of requests that the double really received since the
  // reset above.
  await naTela(`cota do Google · ${lugares.contadas} de 1000 usadas neste mês`)
})

test('the board is narrowed, and all of it goes out as a table', async () => {
  await aba(/^Leads/).click()
  await botao('só quem não tem site').click()
  await app.pagina.getByRole('searchbox').fill('prado')
  const cartoes = () => app.pagina.getByRole('listitem').allInnerTexts()
  // No card without "Prado" may remain. An empty board would satisfy that too, so the next line
  // asks for at least one card.
  await expect.poll(async () => (await cartoes()).filter(texto => !texto.includes('Prado'))).toEqual([])
  expect(await cartoes()).not.toEqual([])
  expect(await botao('ver site').count()).toBe(0)

  const quantos = async () => JSON.parse(await app.ler('scrapper/leads.json')).length
  // The number is taken from the file before the deletion and used twice: for the leads that
  // remain and for the lines of the table.
  const antes = await quantos()
  await app.pagina.getByRole('listitem').first().hover()
  await botao('apagar').first().click()
  await expect.poll(quantos).toBe(antes - 1)

  await botao('exportar CSV').click()
  const csv = () => readFile(join(pasta, 'meus leads.csv'), 'utf8').catch(() => '')
  // One lead is gone, but the table has a heading: of 10 leads 9 rows are left, and with the
  // heading that makes 10 parts again. The filters are still set, so the count also shows that
  // they don't limit the export. As long as the file doesn't exist, the empty text counts as one
  // part.
  await expect.poll(async () => (await csv()).split('\r\n').length).toBe(antes)
})

test('the map page is read in the place of the map, and the search goes on while its screen is left', async () => {
  await botao(/^Meus sites/).click()
  await botao('Scrapper').click()
  // What was chosen is still there.
  await botao('remover Santos (2)').click()
  // Goes from the requests to Google over to reading the map page. The single area left and the
  // single trade lead to one search, hence the two new leads below.
  await botao(/^local/).click()
  await botao('procurar').click()
  await naTela(/^lendo o Google Maps aqui dentro/)
  // The screen is left while the search is running. The progress and the result that are waited
  // for next appear after the return, without a second press on "procurar".
  await botao(/^Meus sites/).click()
  await botao('Scrapper').click()
  await naTela(/^"Clínica veterinária" no mapa/)
  await naTela('2 novos leads. Gastou')
  // The words come from different parts of a lead, its name, its trade and its place, in another
  // order and without accents. All of them together must still find it.
  await app.pagina.getByRole('searchbox').fill('santos um veterinaria')
  await naTela('(13) 3222-1207 · Santos')
})

test('a search can be stopped, and the key forgotten', async () => {
  await aba('Buscar').click()
  await botao('Clínica veterinária').click()
  await botao('limpar o escolhido').click()
  await app.pagina.getByRole('searchbox').fill('')
  for (const nicho of ['Padaria', 'Pet shop']) await botao(nicho).click()
  await botao('pronto').click()
  // Each answer of the model is held back, so the search is still going when "parar" is pressed.
  // The rest of the answer stays as it was.
  modelo.responder = pedido => ({ ...lerComoClaude(pedido), demora: 1_000 })
  await botao('procurar').click()
  await botao('parar').click()
  await naTela(/a busca parou antes do fim\.$/)
  await aba('Buscar').click()
  await botao('API do Google').click()
  // Without the key the way over Google can't be used, and the application asks for one again.
  await botao('esquecer').click()
  await naTela('o Google Maps precisa de uma chave sua')
})

test('after a restart everything is there, and the map needs no network', async () => {
  // The number is read before the close, to be compared with the tab of the new application.
  const { length } = JSON.parse(await app.ler('scrapper/leads.json'))
  await app.fechar()
  // Set between the close and the new start, so the second run meets the failing double from its
  // first request on. The leads and the picture of the map must come from what the application has
  // kept.
  lugares.quebrado = () => true
  await iniciar()
  await conectar(app)
  await botao('Scrapper').click()
  await aba(`Leads ${length}`).waitFor()
  await app.pagina.locator('.leaflet-tile-loaded').first().waitFor()
})
