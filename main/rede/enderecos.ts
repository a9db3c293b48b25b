// Every outside address the application knows, in one place. Nobody else writes one down: features put their paths
// behind these, and a test that stands in for a service puts its own address here for as long as it runs. So read them
// when they are needed, not once at the start.

/** Reached by the main process itself. Their hosts, and no others, may be contacted without asking. */
const SERVICOS = {
  registroMcp: 'https://registry.modelcontextprotocol.io',

  github: 'https://github.com',
  githubApi: 'https://api.github.com',
  githubBruto: 'https://raw.githubusercontent.com',
  githubPacotes: 'https://codeload.github.com',
  githubLancamentos: 'https://objects.githubusercontent.com',
  githubAvatares: 'https://avatars.githubusercontent.com',
  githubImagens: 'https://user-images.githubusercontent.com',
  githubCartoes: 'https://opengraph.githubassets.com',

  sketchfabApi: 'https://api.sketchfab.com',
  sketchfabMidia: 'https://media.sketchfab.com',

  polyHavenApi: 'https://api.polyhaven.com',
  polyHavenImagens: 'https://cdn.polyhaven.com',
  polyHavenArquivos: 'https://dl.polyhaven.org',

  googlePlaces: 'https://places.googleapis.com',
  overpass: 'https://overpass-api.de',
  overpassReserva: 'https://overpass.kumi.systems',
  nominatim: 'https://nominatim.openstreetmap.org',
  tiles: 'https://tile.openstreetmap.org',
  tilesA: 'https://a.tile.openstreetmap.org',
  tilesB: 'https://b.tile.openstreetmap.org',
  tilesC: 'https://c.tile.openstreetmap.org',
} as const

/** Only shown as links or opened in a browser view. */
const PAGINAS = {
  sketchfab: 'https://sketchfab.com',
  polyHaven: 'https://polyhaven.com',
  google: 'https://www.google.com',
  whatsapp: 'https://web.whatsapp.com',
} as const

export type Endereco = keyof typeof SERVICOS | keyof typeof PAGINAS

const OFICIAIS: Readonly<Record<Endereco, string>> = { ...SERVICOS, ...PAGINAS }

/** Base addresses, without a slash at the end. */
export let ENDERECOS = OFICIAIS

const hostsDe = (enderecos: typeof ENDERECOS): readonly string[] =>
  (Object.keys(SERVICOS) as (keyof typeof SERVICOS)[]).map(servico => new URL(enderecos[servico]).hostname)

/** The default allow-list: exact host names, in force for any port. */
export let HOSTS_PERMITIDOS = hostsDe(ENDERECOS)

/** Puts other addresses in the place of some, and their hosts on the allow-list; none puts the real ones back. */
export function trocarEnderecos(troca: Partial<Record<Endereco, string>> = {}): void {
  ENDERECOS = { ...OFICIAIS, ...troca }
  HOSTS_PERMITIDOS = hostsDe(ENDERECOS)
}
