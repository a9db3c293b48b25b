// GitHub as the catalog of site templates sees it, played on this machine: its search, repositories with their archives and
// files, and the sites that they publish.
import type { RequestListener } from 'node:http'
import { extname } from 'node:path'
import { strToU8, zipSync } from 'fflate'
import sharp from 'sharp'
import { CURADOS } from '../../main/catalogos/templates/curados'
import { enderecosDoTemplate } from '../../main/catalogos/templates/enderecos'
import { type Hosts, servirHosts } from './hosts'

export interface Repo {
  /** "owner/name" */
  repo: string
  ramo?: string
  descricao?: string
  topicos?: readonly string[]
  linguagem?: string
  /** SPDX id. */
  licenca?: string
  estrelas?: number
  /** Size in kB. */
  tamanho?: number
  organizacao?: boolean
  /** The address of its demo, as its owner names it. The files are served there. */
  demo?: string
  /** Files by their paths. */
  arquivos?: Readonly<Record<string, string | Uint8Array>>
}

export interface Github extends Hosts {
  /** What there is on GitHub. It may be changed, but no demos on new hosts come with that. */
  repos: readonly Repo[]
  /** What has been asked for, in order. */
  pedidos: string[]
  /** How many more searches it answers before it wants a pause, and when that is over. */
  restam: number
  /** How many more it says that it would answer. GitHub itself never says more than ten, and is given time after each. */
  dizQueRestam: number
  /** Whether a request fails. */
  quebrado: (url: string) => boolean
}

/** Hosts on which hand-picked templates may run. If nobody answered there, a test would ask the real ones. */
const CASAS = CURADOS.flatMap(template => {
  const { demo, paginasDoRepo, demoDaCasa } = enderecosDoTemplate({ ...template, curado: true })
  return [demo, paginasDoRepo, demoDaCasa].filter(Boolean).map(url => new URL(url).host)
})

const TIPOS: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.svg': 'image/svg+xml',
}

export async function servirGithub(repos: readonly Repo[]): Promise<Github> {
  const avatar = await sharp({ create: { width: 80, height: 80, channels: 3, background: '#c63' } })
    .png()
    .toBuffer()
  const github = {
    repos,
    pedidos: [] as string[],
    restam: Number.POSITIVE_INFINITY,
    dizQueRestam: 1_000,
    quebrado: (_url: string) => false,
  }
  const demos = new Set([...repos.flatMap(({ demo }) => (demo ? [new URL(demo).host] : [])), ...CASAS])

  /** `responder` answers null for what isn't there. */
  const atender =
    (host: string, responder: (url: URL) => string | Uint8Array | null): RequestListener =>
    ({ url: caminho = '' }, resposta) => {
      const url = new URL(caminho, `https://${host}`)
      github.pedidos.push(url.href)
      const busca = url.pathname.startsWith('/search/')
      const limitado = busca && github.restam <= 0
      if (busca) {
        resposta.setHeader('x-ratelimit-remaining', limitado ? 0 : github.dizQueRestam)
        resposta.setHeader('x-ratelimit-reset', Math.ceil(Date.now() / 1_000) + 60)
      }
      if (github.quebrado(url.href)) return void resposta.writeHead(503).end()
      if (limitado) return void resposta.writeHead(403).end('{"message":"API rate limit exceeded"}')
      if (busca) github.restam -= 1
      const corpo = responder(url)
      if (corpo === null) return void resposta.writeHead(404).end('{"message":"Not Found"}')
      const tipo = TIPOS[extname(url.pathname) || '.html']
      if (tipo && demos.has(host)) resposta.setHeader('content-type', tipo)
      resposta.end(corpo)
    }

  const hosts = await servirHosts({
    ...Object.fromEntries(
      [...demos].map(host => [host, atender(host, url => arquivoDaDemo(github.repos, url))]),
    ),
    'api.github.com': atender('api.github.com', url => {
      if (url.pathname === '/search/repositories') return JSON.stringify(buscar(github.repos, url))
      const repo = github.repos.find(({ repo }) => url.pathname === `/repos/${repo}`)
      return repo ? JSON.stringify(comoNoGithub(repo)) : null
    }),
    'codeload.github.com': atender('codeload.github.com', ({ pathname }) => {
      const repo = github.repos.find(
        ({ repo, ramo = 'main' }) => pathname === `/${repo}/zip/refs/heads/${ramo}`,
      )
      return repo ? pacote(repo) : null
    }),
    'raw.githubusercontent.com': atender('raw.githubusercontent.com', ({ pathname }) => {
      const [, dono, nome, ramo, ...caminho] = decodeURIComponent(pathname).split('/')
      const repo = github.repos.find(outro => outro.repo === `${dono}/${nome}`)
      return ramo === (repo?.ramo ?? 'main') ? (repo?.arquivos?.[caminho.join('/')] ?? null) : null
    }),
    'avatars.githubusercontent.com': atender('avatars.githubusercontent.com', () => avatar),
  })
  return Object.assign(github, hosts)
}

/** The most starred first, a thousand at most. */
function buscar(repos: readonly Repo[], { searchParams }: URL) {
  const topico = searchParams.get('q')?.replace(/^topic:/, '')
  const porPagina = Number(searchParams.get('per_page') ?? 30)
  const inicio = (Number(searchParams.get('page') ?? 1) - 1) * porPagina
  const achados = repos
    .filter(({ topicos }) => topicos?.includes(topico ?? ''))
    .sort((a, b) => (b.estrelas ?? 0) - (a.estrelas ?? 0))
  const items = achados.slice(0, 1_000).slice(inicio, inicio + porPagina)
  return { total_count: achados.length, incomplete_results: false, items: items.map(comoNoGithub) }
}

function comoNoGithub(repo: Repo) {
  const { linguagem = 'HTML', licenca, organizacao } = repo
  const [login] = repo.repo.split('/')
  return {
    full_name: repo.repo,
    default_branch: repo.ramo ?? 'main',
    archived: false,
    topics: repo.topicos ?? [],
    description: repo.descricao ?? null,
    language: linguagem,
    license: licenca ? { spdx_id: licenca } : null,
    homepage: repo.demo ?? '',
    owner: {
      login,
      type: organizacao ? 'Organization' : 'User',
      avatar_url: `https://avatars.githubusercontent.com/${login}`,
    },
    stargazers_count: repo.estrelas ?? 0,
    size: repo.tamanho ?? 120,
    pushed_at: '2026-10-03T12:00:00Z',
  }
}

/** All files below one folder, as GitHub packs a branch. */
function pacote({ repo, ramo = 'main', arquivos = {} }: Repo): Uint8Array {
  const pasta = `${repo.split('/')[1]}-${ramo.replaceAll('/', '-')}`
  const entradas = Object.entries(arquivos).map(([caminho, conteudo]) => [
    `${pasta}/${caminho}`,
    typeof conteudo === 'string' ? strToU8(conteudo) : conteudo,
  ])
  return zipSync({ [`${pasta}/`]: new Uint8Array(), ...Object.fromEntries(entradas) })
}

function arquivoDaDemo(repos: readonly Repo[], { href }: URL): string | Uint8Array | null {
  const endereco = decodeURIComponent(href.split(/[?#]/, 1)[0]!)
  for (const { demo, arquivos } of repos) {
    const raiz = demo && new URL(demo).href
    if (raiz && endereco.startsWith(raiz))
      return arquivos?.[endereco.slice(raiz.length) || 'index.html'] ?? null
  }
  return null
}
