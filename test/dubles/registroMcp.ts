// The public registry of MCP servers, and what GitHub tells of their repositories, played on this machine.
import type { RequestListener } from 'node:http'
import { type Hosts, servirHosts } from './hosts'

/** A server as its publisher has described it. */
interface Publicado {
  name: string
  title?: string
  description?: string
  version?: string
  repository?: { url: string; source: 'github' }
  websiteUrl?: string
  packages?: {
    registryType: string
    identifier: string
    version: string
    transport: { type: string }
    environmentVariables?: { name: string; isRequired?: boolean; isSecret?: boolean }[]
  }[]
  remotes?: { type: string; url: string; headers?: { name: string; isRequired: boolean }[] }[]
}

/**
 * Only what the answer about a repository is made of; the owner's name and the full name come from
 * the key in REPOS.
 */
interface Repo {
  estrelas: number
  organizacao?: boolean
}

const noGithub = (repo: string) => ({ url: `https://github.com/${repo}`, source: 'github' }) as const
const stdio = { type: 'stdio' }

/** Servers for pictures of the application: most are found by "cms". */
const SERVIDORES: readonly Publicado[] = [
  {
    name: 'com.wordpress/cms',
    description: 'Official server for sites and blogs.',
    version: '1.2.0',
    remotes: [{ type: 'streamable-http', url: 'https://mcp.wordpress.example/v1' }],
  },
  {
    name: 'io.github.maredigital/headless-cms-mcp',
    description: 'Read and edit entries, drafts and images of a headless CMS from your editor.',
    version: '2.4.1',
    repository: noGithub('maredigital/headless-cms-mcp'),
    packages: [
      {
        registryType: 'npm',
        identifier: '@maredigital/headless-cms-mcp',
        version: '2.4.1',
        transport: stdio,
        environmentVariables: [
          { name: 'CMS_API_TOKEN', isRequired: true, isSecret: true },
          { name: 'CMS_SPACE' },
        ],
      },
    ],
  },
  {
    name: 'example.folhaviva/folha-viva-cms',
    title: 'Folha Viva',
    description: 'Texts, menus and opening hours of small shops, kept in one place and shown on any site.',
    version: '0.9.3',
    remotes: [{ type: 'streamable-http', url: 'https://mcp.folhaviva.example/' }],
  },
  {
    name: 'io.github.rita-campos/markdown-cms',
    description: 'Keeps the articles of a blog as Markdown files and checks their links.',
    version: '1.0.6',
    repository: noGithub('rita-campos/markdown-cms'),
    packages: [{ registryType: 'npm', identifier: 'rc-markdown-cms', version: '1.0.6', transport: stdio }],
  },
  {
    name: 'io.github.calendula/booking-calendar',
    description: 'Free hours, bookings and reminders for people who work by appointment.',
    version: '3.1.0',
    repository: noGithub('calendula/booking'),
    packages: [{ registryType: 'npm', identifier: 'calendula-mcp', version: '3.1.0', transport: stdio }],
  },
]

/**
 * Keyed by "owner/name", which is what remains of a GitHub path once "/repos/" has been taken off.
 * The lookup is exact, so letter case counts.
 */
const REPOS: Readonly<Record<string, Repo>> = {
  'maredigital/headless-cms-mcp': { estrelas: 2_300, organizacao: true },
  'rita-campos/markdown-cms': { estrelas: 140 },
  'calendula/booking': { estrelas: 11_800, organizacao: true },
}

const REGISTRO = 'registry.modelcontextprotocol.io'
const GITHUB = 'api.github.com'

/**
 * Answers for two hosts and keeps one list of requests for both. The handlers read the public
 * fields anew on each request, so a test can change the servers, the repositories, the failure or
 * the quota while the hosts are running.
 */
export class RegistroMcp {
  /** What has been asked for, in order. */
  readonly pedidos: string[] = []
  /** Whether the registry fails. */
  quebrado = false
  /** How many more questions GitHub answers, and when it will answer again after that. */
  restam = 60
  /**
   * In milliseconds, one hour after the object was made. It is only announced: when the time has
   * passed, restam isn't filled up again by itself.
   */
  renovaEm = Date.now() + 60 * 60_000
  private hosts!: Hosts

  /**
   * Private because hosts gets its value after the constructor has run. Whoever goes through subir
   * has an object whose arquivo and fechar already work.
   */
  private constructor(
    public servidores: readonly Publicado[],
    public repos: Readonly<Record<string, Repo>>,
  ) {}

  static async subir(servidores = SERVIDORES, repos = REPOS): Promise<RegistroMcp> {
    const registro = new RegistroMcp(servidores, repos)
    // Both handlers are arrow functions held in fields, so they keep their `this` when they are
    // passed on like this.
    registro.hosts = await servirHosts({ [REGISTRO]: registro.listar, [GITHUB]: registro.contar })
    return registro
  }

  /** What MIVO_HOSTS takes. */
  get arquivo(): string {
    return this.hosts.arquivo
  }

  fechar(): Promise<void> {
    return this.hosts.fechar()
  }

  private listar: RequestListener = ({ url = '' }, resposta) => {
    this.pedidos.push(url)
    const { pathname, searchParams } = new URL(url, `https://${REGISTRO}`)
    // The failure is looked at first: a broken registry answers 503 even for a path that it
    // doesn't know.
    if (this.quebrado || pathname !== '/v0.1/servers') {
      resposta.writeHead(this.quebrado ? 503 : 404).end()
      return
    }
    const busca = searchParams.get('search')?.toLowerCase() ?? ''
    // Only the name is searched, not the title or the description. In SERVIDORES, "cms" finds four
    // of the five; the booking calendar is left out.
    const achados = this.servidores.filter(({ name }) => name.toLowerCase().includes(busca))
    // The limit cuts what was found, and the count below is of what is left: "cms" with a limit of
    // 2 gives two servers and a count of 2.
    const servers = achados.slice(0, Number(searchParams.get('limit') ?? 30)).map(server => ({
      server,
      _meta: { 'io.modelcontextprotocol.registry/official': { status: 'active', isLatest: true } },
    }))
    resposta.end(JSON.stringify({ servers, metadata: { count: servers.length } }))
  }

  private contar: RequestListener = ({ url = '' }, resposta) => {
    this.pedidos.push(url)
    // Taken before the count goes down, so the last permitted question is still answered. With
    // restam at 1, that answer says 0 remaining, and the next question gets 403.
    const limitado = this.restam === 0
    // A question about an unknown repository costs one as well, since this comes before the
    // lookup.
    if (!limitado) this.restam -= 1
    resposta.setHeader('x-ratelimit-remaining', this.restam)
    // The header is in whole seconds, rounded up so that it doesn't name a moment before renovaEm.
    resposta.setHeader('x-ratelimit-reset', Math.ceil(this.renovaEm / 1_000))
    const chave = url.replace('/repos/', '')
    const repo = this.repos[chave]
    // A spent quota goes before a missing repository, so 403 is the answer even where there would
    // be a 404.
    if (limitado || !repo) {
      resposta.writeHead(limitado ? 403 : 404).end('{"message":""}')
      return
    }
    // "calendula/booking" gives the login "calendula".
    const [login] = chave.split('/')
    const owner = {
      login,
      type: repo.organizacao ? 'Organization' : 'User',
      avatar_url: `https://avatars.githubusercontent.com/${login}`,
    }
    resposta.end(JSON.stringify({ full_name: chave, stargazers_count: repo.estrelas, owner }))
  }
}
