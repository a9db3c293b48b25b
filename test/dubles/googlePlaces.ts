// The services behind the Scrapper's map, played on this machine: Google's search for places, with made-up businesses of every
// trade in a few towns, the names of places, and the map's images.
import { createHash } from 'node:crypto'
import type { IncomingHttpHeaders, RequestListener, ServerResponse } from 'node:http'
import { json } from 'node:stream/consumers'
import type { Page } from 'playwright-core'
import { CIDADES, type Cidade, desenhar } from './desenhoDoMapa'
import { type Hosts, servirHosts } from './hosts'

const GOOGLE = 'places.googleapis.com'
const NOMES = 'nominatim.openstreetmap.org'
/** Another service of names, for tests of MIVO_NOMINATIM. */
const OUTROS_NOMES = 'nomes.example'
const IMAGENS = 'tile.openstreetmap.org'

/** What Google answers in place of businesses. */
const RECUSAS = {
  chave: [400, 'INVALID_ARGUMENT', 'API key not valid. Please pass a valid API key.', 'API_KEY_INVALID'],
  suspensa: [403, 'PERMISSION_DENIED', "Consumer 'api_key:CHAVE' has been suspended.", 'CONSUMER_SUSPENDED'],
  desligada: [403, 'PERMISSION_DENIED', 'Places API (New) is disabled in project 40.', 'SERVICE_DISABLED'],
  limite: [429, 'RESOURCE_EXHAUSTED', 'Quota exceeded for SearchTextRequest.', 'RATE_LIMIT_EXCEEDED'],
  desconhecida: [400, 'OUT_OF_RANGE', 'The circle is out of range.', 'CIRCLE_RANGE'],
  /** This refusal comes only to who asks for websites. */
  sites: [403, 'PERMISSION_DENIED', 'No access to field places.websiteUri.', 'FIELD_DENIED'],
} as const

/** Besides refusals: no answer at all, or one that makes no sense. Google counts both. */
type Falha = keyof typeof RECUSAS | 'muda' | 'ilegivel'

export interface GooglePlacesDeTeste extends Hosts {
  /** What has been asked for, in order. */
  pedidos: { url: string; cabecalhos: IncomingHttpHeaders }[]
  /** How many searches Google has counted. */
  contadas: number
  /** What goes wrong with the next search; undefined if nothing does. */
  falha: () => Falha | undefined
  /** Whether a name or an image fails. */
  quebrado: (url: string) => boolean
}

interface Ponto {
  latitude: number
  longitude: number
}

interface Busca {
  textQuery: string
  pageSize?: number
  pageToken?: string
  locationBias?: { circle: { center: Ponto; radius: number } }
  locationRestriction?: { rectangle: { low: Ponto; high: Ponto } }
}

const KM_POR_GRAU = 111

const distancia = (a: Ponto, b: Ponto): number =>
  KM_POR_GRAU *
  Math.hypot(a.latitude - b.latitude, (a.longitude - b.longitude) * Math.cos((a.latitude * Math.PI) / 180))

const DONOS = [
  ...[
    'Prado',
    'Teles',
    'Moura',
    'Sampaio',
    'Vilela',
    'Couto',
    'Brandão',
    'Lacerda',
    'Nogueira',
    'Paiva',
    'Rangel',
  ],
  ...[
    'Serrano',
    'Toledo',
    'Valadares',
    'Xavier',
    'Zanetti',
    'Amaral',
    'Bastos',
    'Cardim',
    'Dutra',
    'Fontes',
    'Godoy',
  ],
]
const RUAS = ['Rua das Palmeiras', 'Av. do Porto', 'Rua Sete de Abril', 'Av. da Praia', 'Travessa do Mercado']

/** The businesses of a trade in a town: from none to 66, always the same ones. */
function empresas(nicho: string, cidade: Cidade) {
  const sorteio = (i: number) => [...createHash('sha256').update(`${nicho} em ${cidade.nome} ${i}`).digest()]
  const nomes = ['', ' & Filhos', ' do Centro'].flatMap(fim => DONOS.map(dono => `${nicho} ${dono}${fim}`))
  return nomes.slice(0, (sorteio(0)[0]! / 150) * nomes.length).map((nome, i) => {
    const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = sorteio(i + 1)
    const longe = (2 * Math.sqrt(a / 255)) / KM_POR_GRAU
    const prefixo = c % 4 ? `99${d % 10}${e % 10}${f % 10}` : `32${d % 10}${e % 10}`
    return {
      id: `ChIJ${createHash('sha256').update(`${nome}, ${cidade.nome}`).digest('base64url').slice(0, 23)}`,
      displayName: { text: nome, languageCode: 'pt' },
      formattedAddress: `${RUAS[b % RUAS.length]}, ${c * 4 + 1} - Centro, ${cidade.nome} - ${cidade.uf}, 11${a + 100}-000, Brasil`,
      location: { latitude: cidade.lat + longe * Math.sin(b), longitude: cidade.lng + longe * Math.cos(b) },
      ...(d % 8 && { rating: 3 + (e % 21) / 10, userRatingCount: 1 + ((f * f) >> 6) }),
      ...(c % 9 && { nationalPhoneNumber: `(13) ${prefixo}-${1_000 + b * 17}` }),
      ...(f % 5 > 2 && { websiteUri: `https://site-${a}-${b}-${c}.example/` }),
      primaryTypeDisplayName: { text: nicho, languageCode: 'pt-BR' },
    }
  })
}

/** The businesses in the rectangle, or around the circle with the nearest first. */
function achar({ textQuery, locationBias, locationRestriction }: Busca) {
  const nicho = CIDADES.reduce((texto, { nome }) => texto.replace(nome, ''), textQuery).trim()
  const todas = CIDADES.flatMap(cidade => empresas(nicho, cidade))
  if (locationRestriction) {
    const { low, high } = locationRestriction.rectangle
    const entre = (eixo: keyof Ponto, ponto: Ponto) => ponto[eixo] >= low[eixo] && ponto[eixo] <= high[eixo]
    return todas.filter(({ location }) => entre('latitude', location) && entre('longitude', location))
  }
  if (!locationBias) return todas
  const { center, radius } = locationBias.circle
  return todas
    .map(empresa => ({ empresa, longe: distancia(center, empresa.location) }))
    .filter(({ longe }) => longe < (radius / 1_000) * 1.1)
    .sort((a, b) => a.longe - b.longe)
    .map(({ empresa }) => empresa)
}

/** One page of an answer, which has at most 60 businesses, with only the fields that the mask names. */
function pagina(busca: Busca, mascara: readonly string[]) {
  const inicio = Number(busca.pageToken ?? 0)
  const fim = inicio + (busca.pageSize ?? 20)
  const achadas = achar(busca).slice(0, 60)
  const places = achadas
    .slice(inicio, fim)
    .map(empresa =>
      Object.fromEntries(Object.entries(empresa).filter(([campo]) => mascara.includes(`places.${campo}`))),
    )
  return {
    ...(places.length && { places }),
    ...(fim < achadas.length && mascara.includes('nextPageToken') && { nextPageToken: `${fim}` }),
  }
}

function recusar(resposta: ServerResponse, recusa: keyof typeof RECUSAS, chave: unknown): void {
  const [code, status, frase, reason] = RECUSAS[recusa]
  const details = [{ '@type': 'type.googleapis.com/google.rpc.ErrorInfo', reason }]
  const error = { code, message: frase.replace('CHAVE', `${chave}`), status, details }
  resposta.writeHead(code).end(JSON.stringify({ error }))
}

/** The name of a place, in the form of the real service. */
function nomear(latitude: number, longitude: number) {
  const perto = CIDADES.find(
    ({ lat, lng }) => distancia({ latitude, longitude }, { latitude: lat, longitude: lng }) < 3,
  )
  if (!perto) return { error: 'Unable to geocode' }
  const { nome, uf } = perto
  return {
    name: nome,
    display_name: `${nome}, Brasil`,
    address: { city: nome, state: uf, country_code: 'br' },
  }
}

export async function servirGooglePlaces(): Promise<GooglePlacesDeTeste> {
  const lugares = {
    pedidos: [] as GooglePlacesDeTeste['pedidos'],
    contadas: 0,
    falha: (): Falha | undefined => undefined,
    quebrado: (_url: string) => false,
  }

  const buscar: RequestListener = async (pedido, resposta) => {
    const { headers, url } = pedido
    lugares.pedidos.push({ url: `https://${GOOGLE}${url}`, cabecalhos: headers })
    const busca = (await json(pedido)) as Busca
    const mascara = `${headers['x-goog-fieldmask']}`.split(',')
    const falha = lugares.falha()
    const semMotivo = falha === 'sites' && !mascara.includes('places.websiteUri')
    if (falha && falha in RECUSAS && !semMotivo)
      return recusar(resposta, falha as keyof typeof RECUSAS, headers['x-goog-api-key'])
    lugares.contadas += 1
    if (falha !== 'muda')
      resposta.end(falha === 'ilegivel' ? '<html>' : JSON.stringify(pagina(busca, mascara)))
  }

  const atender =
    (host: string, tipo: string, responder: (url: URL) => Promise<Buffer> | string): RequestListener =>
    async ({ url: caminho = '', headers }, resposta) => {
      const url = new URL(caminho, `https://${host}`)
      lugares.pedidos.push({ url: url.href, cabecalhos: headers })
      if (lugares.quebrado(url.href)) return void resposta.writeHead(503).end()
      resposta.setHeader('content-type', tipo).end(await responder(url))
    }

  const nomes = (host: string) =>
    atender(host, 'application/json', ({ searchParams }) =>
      JSON.stringify(nomear(Number(searchParams.get('lat')), Number(searchParams.get('lon')))),
    )
  const hosts = await servirHosts({
    [GOOGLE]: buscar,
    [NOMES]: nomes(NOMES),
    [OUTROS_NOMES]: nomes(OUTROS_NOMES),
    [IMAGENS]: atender(IMAGENS, 'image/png', ({ pathname }) => {
      const [z = 0, x = 0, y = 0] = pathname.match(/\d+/g)?.map(Number) ?? []
      return desenhar(z, x, y)
    }),
  })
  return Object.assign(lugares, hosts)
}

/** Where a place is on the application's map, by one of its images, and how near the map is. */
async function naTela(pagina: Page, { lat, lng }: Pick<Cidade, 'lat' | 'lng'>) {
  // Both are read in one step: the map takes images away while it moves, and empties them first.
  const imagem = await pagina.waitForFunction(() => {
    const imagens = document.querySelectorAll<HTMLImageElement>('.leaflet-tile-loaded')
    const ultima = [...imagens].filter(({ src }) => src.endsWith('.png')).at(-1)
    if (!ultima) return null
    const { x, y, width, height } = ultima.getBoundingClientRect()
    return { src: ultima.src, canto: { x, y, width, height } }
  })
  const { src, canto } = (await imagem.jsonValue())!
  const [z = 0, x = 0, y = 0] = src
    .match(/\d+(?=\/|\.png)/g)!
    .slice(-3)
    .map(Number)
  const norte = (1 - Math.asinh(Math.tan((lat * Math.PI) / 180)) / Math.PI) / 2
  return {
    z,
    x: canto.x + (((lng + 180) / 360) * 2 ** z - x) * canto.width,
    y: canto.y + (norte * 2 ** z - y) * canto.height,
  }
}

/**
 * Places an area on the map as a person does, who first goes near enough to see the streets and waits until
 * the map stands still.
 */
export async function marcarNoMapa(pagina: Page, onde: Pick<Cidade, 'lat' | 'lng'>): Promise<void> {
  for (let antes = ''; ; ) {
    const { z, x, y } = await naTela(pagina, onde)
    const agora = [z, x, y].join()
    if (agora === antes && z >= 12) return pagina.mouse.click(x, y)
    await pagina.mouse.move(x, y)
    if (agora === antes) await pagina.mouse.wheel(0, -400)
    antes = agora
    await pagina.waitForTimeout(300)
  }
}
