// The two public collections of 3D models, Sketchfab and Poly Haven, played on this machine. What they have are vases.
import { createHash } from 'node:crypto'
import type { IncomingHttpHeaders, RequestListener } from 'node:http'
import { strToU8, zipSync } from 'fflate'
import { desenharVaso, emGlb, emPng, fazerVaso, type Vaso } from '../apoio/vaso'
import { type Hosts, servirHosts } from './hosts'

type Formato = 'glb' | 'gltf' | 'usdz' | 'source'

/**
 * `id` is left out because a model is known by its `uid` here, and `arquivosDoSketchfab` sets the
 * vase's `id` itself.
 */
export interface DoSketchfab extends Omit<Vaso, 'id'> {
  /** 32 hexadecimal digits. */
  uid: string
  nome: string
  autor?: string
  /** null when nobody has declared one. */
  licenca?: string | null
  /** As they are called in Sketchfab's addresses. */
  categorias?: readonly string[]
  tags?: readonly string[]
  faces?: number
  curtidas?: number
  animado?: boolean
  destaque?: boolean
  /** Its downloads by their formats, in place of a vase as `gltf` and `glb`. */
  arquivos?: Readonly<Partial<Record<Formato, Uint8Array>>>
  /** Fields of the search's answer that differ from the usual ones. */
  cru?: object
}

export interface Aberto extends Vaso {
  nome?: string
  autores?: readonly string[]
  tags?: readonly string[]
  faces?: number
  baixados?: number
  /** The sizes in which it's offered, all with the same files. */
  resolucoes?: readonly string[]
  /** Further files by their paths, or some in place of the vase's own. */
  arquivos?: Readonly<Record<string, string | Uint8Array>>
}

interface Pedido {
  url: string
  cabecalhos: IncomingHttpHeaders
}

/**
 * The fields can be replaced while the hosts are running. The handlers read them at each request,
 * so a new `falha`, `espera` or `token` counts from the next one on.
 */
export interface Colecoes3D extends Hosts {
  sketchfab: readonly DoSketchfab[]
  abertos: readonly Aberto[]
  /** What has been asked for, in order. */
  pedidos: Pedido[]
  /** The token that Sketchfab accepts. */
  token: string
  /** The address at which Sketchfab says that its archives lie. */
  armazem: string
  /** The status with which a request fails, 0 when it doesn't. */
  falha: (url: string) => number
  /** What an answer waits for when half of it has been sent. */
  espera: (url: string) => Promise<unknown> | undefined
}

const ARMAZEM = 'sketchfab-prod-media.s3.amazonaws.com'
/**
 * Serves both ways: `listarArquivos` builds addresses on it, and the download host cuts it off by
 * its length to read the rest.
 */
const ARQUIVOS_ABERTOS = 'https://dl.polyhaven.org/file/ph-assets/Models/gltf'

/** A number is the status of a refusal. */
type Resposta = string | Uint8Array | number

export async function servirColecoes3D({
  sketchfab = [],
  abertos = [],
}: Partial<Pick<Colecoes3D, 'sketchfab' | 'abertos'>>): Promise<Colecoes3D> {
  // `hosts` is later merged into this very object. Returning a copy would cut the caller's changes
  // off from the handlers, which hold on to this one.
  const colecoes = {
    sketchfab,
    abertos,
    pedidos: [] as Pedido[],
    token: '0123456789abcdef0123456789abcdef',
    armazem: `https://${ARMAZEM}`,
    // 0 is falsy, so `atender` goes on to the real answer.
    falha: (_url: string) => 0,
    espera: (_url: string): Promise<unknown> | undefined => undefined,
  }
  // Compares the lowercase `uid` with whole segments of the path, so a part of one finds nothing.
  const doSketchfab = ({ pathname }: URL) =>
    colecoes.sketchfab.find(({ uid }) => pathname.split('/').includes(uid.toLowerCase()))

  // Makes the listener of one host. A request is noted before anything else, so refused ones are
  // in `pedidos` too. A status from `falha` goes before the answer, which isn't even worked out
  // then, and refusals don't wait for `espera`.
  const atender =
    (
      host: string,
      tipo: string,
      responder: (url: URL, cabecalhos: IncomingHttpHeaders) => Resposta | Promise<Resposta>,
    ): RequestListener =>
    async ({ url: caminho = '', headers }, resposta) => {
      // A request carries only path and query, so the host is added to get the full address that
      // `pedidos`, `falha` and `espera` work with.
      const url = new URL(caminho, `https://${host}`)
      colecoes.pedidos.push({ url: url.href, cabecalhos: headers })
      const dada = colecoes.falha(url.href) || (await responder(url, headers))
      if (typeof dada === 'number') return void resposta.writeHead(dada).end('{"detail":""}')
      const corpo = Buffer.from(dada)
      // Rounded down: of 5 bytes, 2 go before the wait and 3 after it. The full length is
      // announced first, so a client can tell that an answer is incomplete.
      const meio = corpo.length >> 1
      resposta.writeHead(200, { 'content-type': tipo, 'content-length': corpo.length })
      resposta.write(corpo.subarray(0, meio))
      await colecoes.espera(url.href)
      resposta.end(corpo.subarray(meio))
    }

  const hosts = await servirHosts({
    'api.sketchfab.com': atender('api.sketchfab.com', 'application/json', async (url, { authorization }) => {
      // Searching needs no token. For a download, an unknown model gives 404 before the token is
      // looked at, and a wrong token gives 401.
      if (url.pathname === '/v3/search') return JSON.stringify(await buscar(colecoes.sketchfab, url))
      const objeto = doSketchfab(url)
      if (!objeto || !url.pathname.endsWith('/download')) return 404
      if (authorization !== `Token ${colecoes.token}`) return 401
      return JSON.stringify(await links(objeto, colecoes.armazem))
    }),
    [ARMAZEM]: atender(ARMAZEM, 'application/octet-stream', async (url, { authorization }) => {
      const objeto = doSketchfab(url)
      // The address ends in the format, as `links` builds it. One that the model doesn't have
      // leads to 404.
      const formato = url.pathname.split('/').at(-1) as Formato
      // The signature in the address is the permission. The token mustn't come along.
      if (authorization || !url.searchParams.has('X-Amz-Signature')) return authorization ? 400 : 403
      return (objeto && (await arquivosDoSketchfab(objeto))[formato]) ?? 404
    }),
    'media.sketchfab.com': atender('media.sketchfab.com', 'image/png', url => {
      const objeto = doSketchfab(url)
      // From '256x144.png' come 256 and 144. Without such an ending `altura` is undefined and the
      // answer is 404.
      const [, largura, altura] = /(\d+)x(\d+)\.png$/.exec(url.pathname) ?? []
      return objeto && altura ? emPng(desenharVaso(objeto, Number(largura), Number(altura))) : 404
    }),
    'sketchfab.com': atender('sketchfab.com', 'text/html; charset=utf-8', url => {
      const objeto = doSketchfab(url)
      if (!objeto || !url.pathname.endsWith('/embed')) return 404
      return `<!doctype html><title>${objeto.nome} - Sketchfab</title>
        <style>body { margin: 0; background: #e9e7e3 } svg { display: block; width: 100vw; height: 100vh }</style>
        ${desenharVaso(objeto, 960, 540, { girando: true })}`
    }),

    'api.polyhaven.com': atender(
      'api.polyhaven.com',
      'application/json',
      async ({ pathname, searchParams }) => {
        if (pathname === '/assets') {
          if (searchParams.get('type') !== 'models') return 400
          return JSON.stringify(
            Object.fromEntries(colecoes.abertos.map(aberto => [aberto.id, ficha(aberto)])),
          )
        }
        const aberto = colecoes.abertos.find(({ id }) => pathname === `/files/${id}`)
        return aberto ? JSON.stringify({ gltf: await listarArquivos(aberto) }) : 404
      },
    ),
    'cdn.polyhaven.com': atender('cdn.polyhaven.com', 'image/png', ({ pathname, searchParams }) => {
      const aberto = colecoes.abertos.find(({ id }) => pathname === `/asset_img/thumbs/${id}.png`)
      // A side that the address doesn't give is 512.
      const [largura, altura] = ['width', 'height'].map(lado => Number(searchParams.get(lado) ?? 512))
      return aberto ? emPng(desenharVaso(aberto, largura!, altura!, { chao: 'none' })) : 404
    }),
    'dl.polyhaven.org': atender('dl.polyhaven.org', 'application/octet-stream', async ({ href }) => {
      // What remains is size, id and file, such as
      // '1k/fluted_vase/textures%2Ffluted_vase_diff.png'. The slash within a file's path is
      // encoded, so it doesn't split here and is decoded only for the lookup. The size is passed
      // over, as all have the same files.
      const [, id, rel] = href.slice(ARQUIVOS_ABERTOS.length + 1).split('/')
      const aberto = colecoes.abertos.find(outro => outro.id === id)
      return (aberto && (await arquivosAbertos(aberto))[decodeURIComponent(rel!)]) ?? 404
    }),
  })
  return Object.assign(colecoes, hosts)
}

/** Sketchfab's search: each word has to occur in a model's texts. */
async function buscar(objetos: readonly DoSketchfab[], { href, searchParams }: URL) {
  const palavras = searchParams.get('q')?.toLowerCase().split(/\s+/) ?? []
  const categoria = searchParams.get('categories')
  const maximo = Number(searchParams.get('max_face_count') ?? Number.POSITIVE_INFINITY)
  // Words are looked for as parts of the name and the tags, and without `q` there are none to
  // fail. For `animated` its presence in the address is enough.
  const achados = objetos.filter(({ nome, tags = [], categorias, faces = 0, animado }) => {
    const texto = [nome, ...tags].join(' ').toLowerCase()
    return (
      palavras.every(palavra => texto.includes(palavra)) &&
      (!categoria || categorias?.includes(categoria)) &&
      faces <= maximo &&
      (!searchParams.has('animated') || animado)
    )
  })
  const inicio = Number(searchParams.get('cursor') ?? 0)
  // The cursor is a plain offset and a page holds at most 24. With 30 found, the first page covers
  // 0 to 24 and names 24 as the next; the second would end at 48, past the 30, so `next` is null.
  const fim = inicio + Math.min(Number(searchParams.get('count') ?? 24), 24)
  // Copied from the request's address, so the next page keeps the same words and filters.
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

/**
 * Only an undefined licence takes the default, so null stays null and means that none was
 * declared. `cru` is spread last and can therefore replace any field of the answer.
 */
async function comoNoSketchfab(objeto: DoSketchfab) {
  const { uid, nome, autor = 'Ana Souza', licenca = 'CC Attribution', tags = [] } = objeto
  // Accented letters aren't word characters for this pattern and fall out too: 'ateliê baixo'
  // becomes 'atelibaixo'.
  const username = autor.toLowerCase().replace(/\W+/g, '')
  // The files are made in full just for their lengths, so the sizes in a search agree with what a
  // download delivers.
  const arquivos = Object.entries(await arquivosDoSketchfab(objeto))
  return {
    uid,
    name: nome,
    viewerUrl: `https://sketchfab.com/3d-models/${uid}`,
    isDownloadable: true,
    animationCount: objeto.animado ? 1 : 0,
    faceCount: objeto.faces ?? 4_800,
    likeCount: objeto.curtidas ?? 0,
    staffpickedAt: objeto.destaque ? '2026-03-02T10:00:00' : null,
    license: licenca === null ? null : { label: licenca },
    user: { username, displayName: autor, profileUrl: `https://sketchfab.com/${username}` },
    tags: tags.map(name => ({ name })),
    thumbnails: {
      images: [1_920, 1_024, 256].map(width => {
        // Sixteen to nine, which gives whole numbers for the three widths: 1080, 576 and 144.
        const height = (width / 16) * 9
        const url = `https://media.sketchfab.com/models/${uid.toLowerCase()}/thumbnails/${width}x${height}.png`
        return { url, width, height }
      }),
    },
    archives: Object.fromEntries(arquivos.map(([formato, { length }]) => [formato, { size: length }])),
    ...objeto.cru,
  }
}

async function arquivosDoSketchfab(objeto: DoSketchfab): Promise<NonNullable<DoSketchfab['arquivos']>> {
  // Given files replace the usual ones altogether: a model with only `glb` offers no `gltf`.
  if (objeto.arquivos) return objeto.arquivos
  // The `id` has to fit the names in the archive below, which are fixed as 'scene'.
  const vaso = await fazerVaso({ ...objeto, id: 'scene' })
  const gltf = zipSync({
    'scene.gltf': strToU8(vaso.gltf),
    'scene.bin': vaso.bin,
    'textures/scene_diff.png': vaso.textura,
    'license.txt': strToU8(`${objeto.nome}\n`),
  })
  return { gltf, glb: emGlb(vaso) }
}

async function links(objeto: DoSketchfab, armazem: string) {
  const arquivos = Object.entries(await arquivosDoSketchfab(objeto))
  return Object.fromEntries(
    arquivos.map(([formato, { length }]) => {
      // The storage host refuses an address without `X-Amz-Signature` but looks only for its
      // presence. `armazem` comes from the collections' state, so it can be pointed elsewhere.
      const url = `${armazem}/archives/${objeto.uid.toLowerCase()}/${formato}?X-Amz-Expires=300&X-Amz-Signature=ab`
      return [formato, { url, size: length, expires: 300 }]
    }),
  )
}

/**
 * Without a name the `id` serves as one. The authors become the keys of an object, so one listed
 * twice appears once.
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
 * The model's own files are spread last. One with the same path takes the place of the vase's and
 * keeps its position, on which `listarArquivos` relies.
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
      // The first file is the main one and has to be the `.gltf`, which `arquivosAbertos` puts in
      // front. The others, the `.bin` and the texture among them, go under `include` by their
      // paths.
      const [[, principal], ...include] = arquivos.map(([rel, conteudo]) => {
        // Turned into bytes first, because size and checksum must be those of the download and not
        // of a string's characters.
        const bytes = Buffer.from(conteudo)
        const url = `${ARQUIVOS_ABERTOS}/${resolucao}/${id}/${encodeURIComponent(rel)}`
        return [rel, { url, size: bytes.length, md5: createHash('md5').update(bytes).digest('hex') }] as const
      }) as [[string, object], ...[string, object][]]
      return [resolucao, { gltf: { ...principal, include: Object.fromEntries(include) } }]
    }),
  )
}
