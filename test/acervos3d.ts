// The two public collections of 3D models, Sketchfab and Poly Haven, played on this machine. What they have are vases.
import { createHash } from 'node:crypto'
import type { IncomingHttpHeaders, RequestListener } from 'node:http'
import { strToU8, zipSync } from 'fflate'
import { desenharVaso, emGlb, emPng, fazerVaso, type Vaso } from './apoio/vaso'
import { type Hosts, servirHosts } from './dubles/hosts'

type Formato = 'glb' | 'gltf' | 'usdz' | 'source'

/**
 * A vase with what the collection says about it. `uid` stands in for the vase's `id`, since the
 * files inside the archives are all named after `scene`. What is left out gets a default when the
 * answers are built.
 */
export interface DoSketchfab extends Omit<Vaso, 'id'> {
  /** 32 hexadecimal digits. */
  uid: string
  nome: string
  autor?: string
  /** null when nobody has declared one. */
  licenca?: string | null
  /** Slugs. */
  categorias?: readonly string[]
  tags?: readonly string[]
  faces?: number
  curtidas?: number
  animado?: boolean
  destaque?: boolean
  /** By their formats, in place of the vase as `gltf` and `glb`. */
  arquivos?: Readonly<Partial<Record<Formato, Uint8Array>>>
  /** What the search says of it in other words than usual. */
  cru?: object
}

export interface Aberto extends Vaso {
  nome?: string
  autores?: readonly string[]
  tags?: readonly string[]
  faces?: number
  baixados?: number
  /** Each has the same files. */
  resolucoes?: readonly string[]
  /** Further files by their paths, or others in place of the vase's own. */
  arquivos?: Readonly<Record<string, string | Uint8Array>>
}

interface Pedido {
  url: string
  cabecalhos: IncomingHttpHeaders
}

/**
 * The handlers look these fields up anew at each request, so a test may exchange the models, the
 * token, `falha` or `espera` while the hosts are running.
 */
export interface Acervos3D extends Hosts {
  sketchfab: readonly DoSketchfab[]
  abertos: readonly Aberto[]
  /** What has been asked for, in order. */
  pedidos: Pedido[]
  /** The one that Sketchfab knows. */
  token: string
  /** Where it says that its archives lie. */
  armazem: string
  /** The status with which a request fails, 0 when it doesn't. */
  falha: (url: string) => number
  /** What an answer waits for when it is half sent. */
  espera: (url: string) => Promise<unknown> | undefined
}

/**
 * Both the name under which the store is served and, by default, the host in the links that lead
 * there.
 */
const ARMAZEM = 'sketchfab-prod-media.s3.amazonaws.com'
/**
 * `listarArquivos` puts this in front of each address and the download host cuts it off again, so
 * both have to use the same one.
 */
const ARQUIVOS_ABERTOS = 'https://dl.polyhaven.org/file/ph-assets/Models/gltf'

/** A number is the status of a refusal. */
type Resposta = string | Uint8Array | number

export async function servirAcervos3D({
  sketchfab = [],
  abertos = [],
}: Partial<Pick<Acervos3D, 'sketchfab' | 'abertos'>>): Promise<Acervos3D> {
  const acervos = {
    sketchfab,
    abertos,
    pedidos: [] as Pedido[],
    token: '0123456789abcdef0123456789abcdef',
    armazem: `https://${ARMAZEM}`,
    falha: (_url: string) => 0,
    espera: (_url: string): Promise<unknown> | undefined => undefined,
  }
  // Finds the model whose uid is a whole segment of the path, wherever it stands. The path has to
  // spell it in small letters, as the addresses of pictures and archives made below do.
  const doSketchfab = ({ pathname }: URL) =>
    acervos.sketchfab.find(({ uid }) => pathname.split('/').includes(uid.toLowerCase()))

  // Makes the listener for one host. Each request is noted before anything else, so `pedidos` has
  // the refused ones too. Then `falha` is asked, and only when it gives 0 does `responder` run.
  const atender =
    (
      host: string,
      tipo: string,
      responder: (url: URL, cabecalhos: IncomingHttpHeaders) => Resposta | Promise<Resposta>,
    ): RequestListener =>
    async ({ url: caminho = '', headers }, resposta) => {
      const url = new URL(caminho, `https://${host}`)
      acervos.pedidos.push({ url: url.href, cabecalhos: headers })
      const dada = acervos.falha(url.href) || (await responder(url, headers))
      if (typeof dada === 'number') return void resposta.writeHead(dada).end('{"detail":""}')
      const corpo = Buffer.from(dada)
      // The length of the whole is announced, then half is sent, and the rest waits for `espera`.
      // A test can thus hold a download in the middle: of 5 bytes, 2 go out first and 3 later.
      // Without a promise the rest follows at once.
      const meio = corpo.length >> 1
      resposta.writeHead(200, { 'content-type': tipo, 'content-length': corpo.length })
      resposta.write(corpo.subarray(0, meio))
      await acervos.espera(url.href)
      resposta.end(corpo.subarray(meio))
    }

  const hosts = await servirHosts({
    'api.sketchfab.com': atender('api.sketchfab.com', 'application/json', async (url, { authorization }) => {
      // The search is open to everybody. Only the download links below need the token.
      if (url.pathname === '/v3/search') return JSON.stringify(await buscar(acervos.sketchfab, url))
      const modelo = doSketchfab(url)
      // An unknown model is a 404 even with a wrong token, as this comes before the token is
      // looked at.
      if (!modelo || !url.pathname.endsWith('/download')) return 404
      if (authorization !== `Token ${acervos.token}`) return 401
      return JSON.stringify(await links(modelo, acervos.armazem))
    }),
    [ARMAZEM]: atender(ARMAZEM, 'application/octet-stream', async (url, { authorization }) => {
      const modelo = doSketchfab(url)
      const formato = url.pathname.split('/').at(-1) as Formato
      // A signed link is all that it takes, and all that it may take.
      if (authorization || !url.searchParams.has('X-Amz-Signature')) return authorization ? 400 : 403
      // An unknown model and a format that the model hasn't got both end as 404.
      return (modelo && (await arquivosDoSketchfab(modelo))[formato]) ?? 404
    }),
    'media.sketchfab.com': atender('media.sketchfab.com', 'image/png', url => {
      const modelo = doSketchfab(url)
      // The size comes from the picture's name, as in 256x144.png. When the name doesn't fit, the
      // empty array leaves `altura` undefined, which leads to the 404.
      const [, largura, altura] = /(\d+)x(\d+)\.png$/.exec(url.pathname) ?? []
      return modelo && altura ? emPng(desenharVaso(modelo, Number(largura), Number(altura))) : 404
    }),
    'sketchfab.com': atender('sketchfab.com', 'text/html; charset=utf-8', url => {
      const modelo = doSketchfab(url)
      if (!modelo || !url.pathname.endsWith('/embed')) return 404
      return `<!doctype html><title>${modelo.nome} - Sketchfab</title>
        <style>body { margin: 0; background: #e9e7e3 } svg { display: block; width: 100vw; height: 100vh }</style>
        ${desenharVaso(modelo, 960, 540, { girando: true })}`
    }),

    'api.polyhaven.com': atender(
      'api.polyhaven.com',
      'application/json',
      async ({ pathname, searchParams }) => {
        if (pathname === '/assets') {
          if (searchParams.get('type') !== 'models') return 400
          // An object by ids, not a list, and the whole collection at once: there are no pages
          // here as there are in the Sketchfab search.
          return JSON.stringify(Object.fromEntries(acervos.abertos.map(aberto => [aberto.id, ficha(aberto)])))
        }
        const aberto = acervos.abertos.find(({ id }) => pathname === `/files/${id}`)
        return aberto ? JSON.stringify({ gltf: await listarArquivos(aberto) }) : 404
      },
    ),
    'cdn.polyhaven.com': atender('cdn.polyhaven.com', 'image/png', ({ pathname, searchParams }) => {
      const aberto = acervos.abertos.find(({ id }) => pathname === `/asset_img/thumbs/${id}.png`)
      // A side that isn't asked for is 512.
      const [largura, altura] = ['width', 'height'].map(lado => Number(searchParams.get(lado) ?? 512))
      return aberto ? emPng(desenharVaso(aberto, largura!, altura!, { chao: 'none' })) : 404
    }),
    'dl.polyhaven.org': atender('dl.polyhaven.org', 'application/octet-stream', async ({ href }) => {
      // What follows the prefix is resolution, id and file. The file is one segment even when it
      // lies in a folder, because its slash is written as %2F, and is decoded only for the lookup.
      // The resolution is passed over, since all have the same files.
      const [, id, rel] = href.slice(ARQUIVOS_ABERTOS.length + 1).split('/')
      const aberto = acervos.abertos.find(outro => outro.id === id)
      return (aberto && (await arquivosAbertos(aberto))[decodeURIComponent(rel!)]) ?? 404
    }),
  })
  // Has to be the same object that the handlers hold. A copy would leave them blind to what a test
  // sets later.
  return Object.assign(acervos, hosts)
}

/** Every word has to be somewhere. */
async function buscar(modelos: readonly DoSketchfab[], { href, searchParams }: URL) {
  // Without `q` there are no words, and `every` on an empty list lets all models through. Words
  // are matched as parts of the name or tags, in small letters: "vas" finds "Vaso".
  const palavras = searchParams.get('q')?.toLowerCase().split(/\s+/) ?? []
  const categoria = searchParams.get('categories')
  const maximo = Number(searchParams.get('max_face_count') ?? Number.POSITIVE_INFINITY)
  const achados = modelos.filter(({ nome, tags = [], categorias, faces = 0, animado }) => {
    const texto = [nome, ...tags].join(' ').toLowerCase()
    return (
      palavras.every(palavra => texto.includes(palavra)) &&
      (!categoria || categorias?.includes(categoria)) &&
      faces <= maximo &&
      (!searchParams.has('animated') || animado)
    )
  })
  // The cursor is simply the number of models to skip, and a page has 24 at most. With 30 found,
  // the first page is 0 to 24 and points to cursor 24; the second would end at 48, which is past
  // 30, so its `next` is null.
  const inicio = Number(searchParams.get('cursor') ?? 0)
  const fim = inicio + Math.min(Number(searchParams.get('count') ?? 24), 24)
  // Starts from the address that was asked for, so that words and filters hold on the next page
  // too.
  const next = new URL(href)
  next.searchParams.set('cursor', String(fim))
  const temMais = fim < achados.length
  return {
    results: await Promise.all(achados.slice(inicio, fim).map(comoNoSketchfab)),
    next: temMais ? next.href : null,
    previous: null,
    cursors: { next: temMais ? String(fim) : null, previous: null },
  }
}

async function comoNoSketchfab(modelo: DoSketchfab) {
  // The default licence applies only when `licenca` is left out. An explicit null passes through
  // and becomes `license: null` below.
  const { uid, nome, autor = 'Ana Souza', licenca = 'CC Attribution', tags = [] } = modelo
  const username = autor.toLowerCase().replace(/\W+/g, '')
  // The archives are really made here, so that the sizes in the search are those of what can be
  // downloaded.
  const arquivos = Object.entries(await arquivosDoSketchfab(modelo))
  return {
    uid,
    name: nome,
    viewerUrl: `https://sketchfab.com/3d-models/${uid}`,
    isDownloadable: true,
    animationCount: modelo.animado ? 1 : 0,
    faceCount: modelo.faces ?? 4_800,
    likeCount: modelo.curtidas ?? 0,
    staffpickedAt: modelo.destaque ? '2026-03-02T10:00:00' : null,
    license: licenca === null ? null : { label: licenca },
    user: { username, displayName: autor, profileUrl: `https://sketchfab.com/${username}` },
    tags: tags.map(name => ({ name })),
    thumbnails: {
      images: [1_920, 1_024, 256].map(width => {
        // Sixteen to nine: 1920 gives 1080, 1024 gives 576 and 256 gives 144. The picture host
        // reads both numbers back from the name.
        const height = (width / 16) * 9
        const url = `https://media.sketchfab.com/models/${uid.toLowerCase()}/thumbnails/${width}x${height}.png`
        return { url, width, height }
      }),
    },
    archives: Object.fromEntries(arquivos.map(([formato, { length }]) => [formato, { size: length }])),
    ...modelo.cru,
  }
}

/**
 * A model's own `arquivos` replace the whole set, so a format missing there is missing from the
 * search, the links and the store alike. Otherwise the vase is built anew at each call, as a zip
 * for `gltf` and a single file for `glb`.
 */
async function arquivosDoSketchfab(modelo: DoSketchfab): Promise<NonNullable<DoSketchfab['arquivos']>> {
  if (modelo.arquivos) return modelo.arquivos
  const vaso = await fazerVaso({ ...modelo, id: 'scene' })
  const gltf = zipSync({
    'scene.gltf': strToU8(vaso.gltf),
    'scene.bin': vaso.bin,
    'textures/scene_diff.png': vaso.textura,
    'license.txt': strToU8(`${modelo.nome}\n`),
  })
  return { gltf, glb: emGlb(vaso) }
}

async function links(modelo: DoSketchfab, armazem: string) {
  const arquivos = Object.entries(await arquivosDoSketchfab(modelo))
  return Object.fromEntries(
    arquivos.map(([formato, { length }]) => {
      // The store reads the uid and the format from this path and refuses a link without the
      // signature parameter, so the two have to change together.
      const url = `${armazem}/archives/${modelo.uid.toLowerCase()}/${formato}?X-Amz-Expires=300&X-Amz-Signature=ab`
      return [formato, { url, size: length, expires: 300 }]
    }),
  )
}

/**
 * The entry in the list of assets. Without a name the id serves as one, and the authors are the
 * keys of an object, so a name given twice appears once.
 */
const ficha = ({ id, nome = id, autores = ['Rui Prado'], tags = [], faces, baixados }: Aberto) => ({
  name: nome,
  type: 2,
  authors: Object.fromEntries(autores.map(autor => [autor, 'All'])),
  category: 'Decorative/Vases',
  categories: ['decorative'],
  tags,
  date_published: 1_634_860_800,
  download_count: baixados ?? 0,
  polycount: faces ?? 4_800,
  thumbnail_url: `https://cdn.polyhaven.com/asset_img/thumbs/${id}.png?width=256&height=256`,
})

/**
 * The model's own files come last: one with the same path takes the vase's place, another is
 * added. A replaced key keeps its position, so the `.gltf` stays first, on which `listarArquivos`
 * relies.
 */
async function arquivosAbertos(aberto: Aberto): Promise<NonNullable<Aberto['arquivos']>> {
  const { id } = aberto
  const { gltf, bin, textura } = await fazerVaso(aberto)
  return {
    [`${id}.gltf`]: gltf,
    [`${id}.bin`]: bin,
    [`textures/${id}_diff.png`]: textura,
    ...aberto.arquivos,
  }
}

async function listarArquivos(aberto: Aberto) {
  const { id, resolucoes = ['1k', '2k', '4k'] } = aberto
  const arquivos = Object.entries(await arquivosAbertos(aberto))
  return Object.fromEntries(
    resolucoes.map(resolucao => {
      // The first file is the `.gltf`, whose path is dropped because it becomes the entry itself.
      // The rest go under `include` by their paths.
      const [[, principal], ...include] = arquivos.map(([rel, conteudo]) => {
        // Size and checksum are those of the bytes sent. A string's own length would be too small
        // as soon as it had an accented letter.
        const bytes = Buffer.from(conteudo)
        // Encoding the whole path turns `textures/x.png` into `textures%2Fx.png`, which keeps it
        // in one segment for the host that splits the address at its slashes.
        const url = `${ARQUIVOS_ABERTOS}/${resolucao}/${id}/${encodeURIComponent(rel)}`
        return [rel, { url, size: bytes.length, md5: createHash('md5').update(bytes).digest('hex') }] as const
      }) as [[string, object], ...[string, object][]]
      return [resolucao, { gltf: { ...principal, include: Object.fromEntries(include) } }]
    }),
  )
}
