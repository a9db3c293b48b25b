// What a browser may ask of a site's development server from outside this machine. Such a server trusts whoever reaches
// it: it also gives out the site's settings, starts editors and, in some versions and if asked cleverly, reads any file of
// this machine. So only what a browser needs to show the site passes, and what was judged here is what the server hears.
import { ehArquivo } from '../../base/disco/caminhos'
import { lerUrl } from '../../base/security/windows/enderecos'

/** Kinds of files that pages are made of. The server turns some of them into scripts and styles. */
const TIPOS = new Set([
  ...['html', 'htm', 'css', 'scss', 'sass', 'less', 'styl', 'stylus', 'pcss', 'postcss'],
  ...['js', 'mjs', 'cjs', 'jsx', 'ts', 'mts', 'tsx', 'vue', 'svelte', 'wasm'],
  ...['svg', 'png', 'jpg', 'jpeg', 'jfif', 'gif', 'webp', 'avif', 'apng', 'bmp', 'ico'],
  ...['woff', 'woff2', 'ttf', 'otf', 'eot'],
  ...['mp4', 'm4v', 'webm', 'ogv', 'mov', 'mp3', 'm4a', 'aac', 'ogg', 'oga', 'opus', 'wav', 'flac', 'vtt'],
  ...['json', 'geojson', 'webmanifest', 'pdf', 'md', 'mdx', 'txt', 'csv', 'yaml', 'yml'],
  ...['glb', 'gltf', 'bin', 'obj', 'mtl', 'fbx', 'stl', 'usdz', 'hdr', 'exr', 'ktx2', 'glsl', 'vert', 'frag'],
])

/** Modules that the server makes up: those that its plugins add aren't named by any path. */
const INVENTADOS = /\/(@vite\/client|@react-refresh|@id\/(__x00__|virtual:|~[a-z]).*)$/

/**
 * Parts of a package's path that `NUNCA` would refuse: its version made ready for the browser, and the name of its author.
 */
const DE_PACOTES = /(\/node_modules\/)(?:\.vite\/deps\/@?|@[^/]+\/)/g

const NUNCA = [
  // Hidden files, the doors of the server and those of its tools.
  /\/[.@]|\/__[^/.]*(\/|$)/,
  // A drive of Windows.
  /:/,
  // What is for the tools, or for a server alone.
  /\/(package|package-lock|[jt]sconfig[^/]*)\.json$|\.server\.\w+$/i,
  /\/(astro|eslint|nuxt|postcss|svelte|vite|vitest)\.config\.\w+$/i,
  // Notes and lists of the person, unless they lie among the site's scripts, which then show them.
  /^(?!.*\/src\/).*\.(mdx?|txt|csv|ya?ml)$/i,
]

/** What some system or server would read as something else than a name. */
const AMBIGUO = /[\\?#*"<>|\u0000-\u001f]|%[\da-f]{2}|\/\.\.?(\/|$)/i

/** Servers have taken what follows a second "?", or "..", for a part of the path. */
const BUSCA_AMBIGUA = /[?/\\]|\.\.|%(2e|5c)/i

interface PedidoPermitido {
  /** Path and query. */
  endereco: string
  /** Without a file's ending it is the address of a page, but a server may find a script or a note of that name. */
  deArquivo: boolean
}

/** Null for what the site can be shown without. */
export async function permitido(url: string): Promise<PedidoPermitido | null> {
  const lida = lerUrl(`http://site${url}`)
  if (!lida || BUSCA_AMBIGUA.test(lida.search.slice(1))) return null
  const caminho = decodificar(lida.pathname).replace(/\/+/g, '/')
  if (AMBIGUO.test(caminho)) return null

  const comum = caminho.replace(INVENTADOS, '/').replace(DE_PACOTES, '$1')
  const [, tipo] = /\.([^./]*)$/.exec(comum) ?? []
  if (NUNCA.some(forma => forma.test(comum))) return null
  if (tipo !== undefined && !TIPOS.has(tipo.toLowerCase())) return null
  // When the site has no such file, the server may go on looking from the root of the disk.
  if (await ehArquivo(caminho)) return null
  return {
    endereco: encodeURI(caminho) + lida.search,
    deArquivo: tipo !== undefined || INVENTADOS.test(caminho),
  }
}

/** What can't be decoded is left with its signs, which are refused. */
function decodificar(caminho: string): string {
  try {
    return decodeURIComponent(caminho)
  } catch {
    return caminho
  }
}
