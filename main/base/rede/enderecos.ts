// Every outside address the application knows, in one place. Nobody else writes one down: features put their
// paths behind these. `main/ensaio/` has stand-ins take the place of these hosts.

/** Base addresses that the main process itself reaches. Their hosts, and no others, may be contacted without asking. */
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

/** All addresses, without a slash at the end. */
export const ENDERECOS = {
  ...SERVICOS,

  /** A private person keeps it up: should it move, this is the only place that knows. */
  registroDeSkills: `${SERVICOS.githubBruto}/majiayu000/claude-skill-registry-core/main`,

  /** The public collection of UI pieces: all of it, and what has last changed in it. */
  pecas: `${SERVICOS.githubPacotes}/uiverse-io/galaxy/zip/refs/heads/main`,
  commitsDasPecas: `${SERVICOS.githubApi}/repos/uiverse-io/galaxy/commits`,

  // Only shown as links or opened in a browser view.
  sketchfab: 'https://sketchfab.com',
  polyHaven: 'https://polyhaven.com',
  google: 'https://www.google.com',
  googleBrasil: 'https://www.google.com.br',
  googleMaps: 'https://maps.google.com',
  googleCloud: 'https://console.cloud.google.com',
  googleCookies: 'https://consent.google.com',
  whatsapp: 'https://web.whatsapp.com',
  /** Followed by a phone number, opens a conversation with it. */
  whatsappConversa: 'https://wa.me',
} as const

/** The default allow-list: exact host names, in force for any port. */
export const HOSTS_PERMITIDOS: readonly string[] = Object.values(SERVICOS).map(url => new URL(url).hostname)

/** Where Sketchfab has the files of its models. The links that it gives lead to one place or another, and are good for minutes. */
export const ARMAZENS_DO_SKETCHFAB: readonly string[] = [
  '.sketchfab.com',
  '.amazonaws.com',
  '.cloudfront.net',
]

/** Packages of styles, letters and icons that so many sites take from there that one visit more says nothing. */
const PACOTES_DE_ESTILO = [
  ...['bootstrap', 'bulma', 'tailwindcss', 'normalize\\.css', 'animate\\.css'],
  ...['aos', 'swiper', 'slick-carousel', 'glightbox', '@splidejs/splide', '@fancyapps/ui', 'leaflet'],
  ...['bootstrap-icons', 'font-awesome', '@fortawesome/fontawesome-free', 'remixicon', 'boxicons'],
  '@fontsource(?:-variable)?/[a-z\\d-]+',
].join('|')
const pacoteDeEstilo = (pasta: string) =>
  new RegExp(`^${pasta}/(?:${PACOTES_DE_ESTILO})(?:@[\\w.-]+)?/[\\w./-]+$`)

/**
 * Where sites take styles and letters from, each with the paths that count. An address can carry a secret, so nobody but
 * the keepers of these places may learn what was asked of them. The last three also hold what anybody puts there, and tell
 * its owner how often it was taken.
 */
export const ESTILOS_PUBLICOS: Readonly<Record<string, RegExp>> = {
  'https://fonts.googleapis.com': /^/,
  'https://fonts.gstatic.com': /^/,
  'https://cdnjs.cloudflare.com': /^\/ajax\/libs\//,
  'https://maxcdn.bootstrapcdn.com': /^/,
  'https://stackpath.bootstrapcdn.com': /^/,
  'https://use.fontawesome.com': /^\/releases\//,
  'https://cdn.jsdelivr.net': pacoteDeEstilo('/npm'),
  'https://unpkg.com': pacoteDeEstilo(''),
}

/** Public DNS servers, which tell what the rest of the world sees of a domain. */
export const DNS_PUBLICOS = { cloudflare: '1.1.1.1', google: '8.8.8.8' } as const
