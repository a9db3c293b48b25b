// The public registry of MCP servers, record by record: what can be trusted and used of what anybody may have published.
import { VARIAVEL } from '../../../shared/esquemas/base'
import { emUmaLinha, type Leitor, mapa, ou, padrao, texto, uteis } from '../../../shared/leitores'
import type { ConexaoDoRegistro } from '../../../shared/registros/conexoes'
import { podeVisitar } from '../../base/rede/publico'
import { MAX_VARIAVEIS, recusaDoPedido } from '../../claude/conexoes/baixadas'
import { iconePermitido } from '../comum/publicador'
import { chaveDoRepo } from './reposDoGithub'

const MAX_NOME = 120
const MAX_TITULO = 80
const MAX_DESC = 300
const MAX_VERSAO = 60
const MAX_PACOTE = 200
const MAX_ENDERECO = 500
const MAX_SITE = 300
const MAX_POR_PAGINA = 100

interface Variavel {
  nome: string
  obrigatoria: boolean
}

interface Pacote {
  /** The package's name and version, such as "agenda-mcp@1.2.0". */
  spec: string
  /** Whether it can be run on this machine. */
  instalavel: boolean
  variaveis: Variavel[]
}

type Comuns =
  'nome' | 'titulo' | 'descricao' | 'versao' | 'onde' | 'pacote' | 'enderecoRemoto' | 'repo' | 'site'
export interface McpIndexado extends Pick<ConexaoDoRegistro, Comuns> {
  /** The environment variables that the person can set, the required ones first. */
  variaveis: Variavel[]
  logo: string | null
}

/** Reads a name or an address. One that is too long comes out empty: cut short, it would lead elsewhere. */
function semCorte(valor: unknown, maximo: number): string {
  const lido = emUmaLinha(valor, Number.POSITIVE_INFINITY)
  return lido.length > maximo ? '' : lido
}

const lerVariavel: Leitor<Variavel> = valor => {
  const { name, isRequired } = mapa(valor) ?? {}
  const nome = padrao(VARIAVEL)(name)
  return nome ? { nome, obrigatoria: isRequired === true } : undefined
}

const lerPacote: Leitor<Pacote> = valor => {
  const { registryType, identifier, version, transport, environmentVariables } = mapa(valor) ?? {}
  const identificador = semCorte(identifier, MAX_PACOTE)
  const versao = semCorte(version, MAX_VERSAO)
  if (!identificador || !versao) return undefined
  const spec = `${identificador}@${versao}`
  const doNpm = registryType === 'npm' && mapa(transport)?.type === 'stdio'
  return {
    spec,
    instalavel: doNpm && !recusaDoPedido({ onde: 'local', pacote: spec, url: null }),
    variaveis: ou(
      [],
      uteis(lerVariavel, MAX_VARIAVEIS),
    )(environmentVariables).sort((a, b) => Number(b.obrigatoria) - Number(a.obrigatoria)),
  }
}

interface Remoto {
  endereco: string
  /** An address for older clients. */
  antigo: boolean
  /** The server answers nobody without a token. */
  exigeToken: boolean
}

const ehToken: Leitor<true> = valor => {
  const { name, isRequired } = mapa(valor) ?? {}
  return (isRequired === true && /^authorization$/i.test(texto(name) ?? '')) || undefined
}

const lerRemoto: Leitor<Remoto> = valor => {
  const { type, url, headers } = mapa(valor) ?? {}
  const endereco = semCorte(url, MAX_ENDERECO)
  // No stranger has the agent speak to this machine or its network. An address such as "https://{loja}.example/mcp" would
  // have to be filled in by each customer.
  const serve = podeVisitar(endereco) && !endereco.includes('{')
  const exigeToken = ou([], uteis(ehToken))(headers).length > 0
  return serve ? { endereco, antigo: type === 'sse', exigeToken } : undefined
}

/** Some servers list an address for older clients beside the current one, which we prefer. */
function escolherRemoto(remotes: unknown): Remoto | undefined {
  const remotos = ou([], uteis(lerRemoto))(remotes)
  return remotos.find(({ antigo }) => !antigo) ?? remotos[0]
}

const escolherLogo = (nome: string, icons: unknown): string | null =>
  ou(
    [],
    uteis(icone => semCorte(mapa(icone)?.src, MAX_ENDERECO)),
  )(icons).find(src => iconePermitido(nome, src)) ?? null

const foiApagado = (meta: unknown) =>
  mapa(mapa(meta)?.['io.modelcontextprotocol.registry/official'])?.status === 'deleted'

/**
 * Undefined for what nobody could add here: a server has to be a package that can be installed, or lie at a
 * safe address.
 */
export function indexarMcp(entrada: unknown): McpIndexado | undefined {
  const { server, _meta } = mapa(entrada) ?? {}
  const cru = mapa(server) ?? {}
  const nome = emUmaLinha(cru.name, MAX_NOME)
  if (!nome.includes('/') || foiApagado(_meta)) return undefined
  const pacotes = ou([], uteis(lerPacote))(cru.packages)
  const instalavel = pacotes.find(pacote => pacote.instalavel)
  const pacote = instalavel ?? pacotes[0] ?? null
  const remoto = escolherRemoto(cru.remotes)
  if (!instalavel && !remoto) return undefined
  return {
    nome,
    titulo: emUmaLinha(cru.title, MAX_TITULO) || nome.split('/')[1] || nome,
    descricao: emUmaLinha(cru.description, MAX_DESC),
    versao: emUmaLinha(cru.version, MAX_VERSAO),
    onde: instalavel ? 'local' : 'remoto',
    pacote: pacote?.spec ?? null,
    // Few remote servers say whether they want a token, so there is always a place for one. Their other
    // variables are set where they run.
    variaveis: instalavel?.variaveis ?? [{ nome: 'TOKEN', obrigatoria: remoto?.exigeToken ?? false }],
    enderecoRemoto: remoto?.endereco ?? null,
    repo: chaveDoRepo(emUmaLinha(mapa(cru.repository)?.url, MAX_SITE)),
    site: semCorte(cru.websiteUrl, MAX_SITE) || null,
    logo: escolherLogo(nome, cru.icons),
  }
}

/** Undefined for an answer that isn't a page. */
export function lerPagina(lido: unknown): McpIndexado[] | undefined {
  const { servers } = mapa(lido) ?? {}
  // The registry may send null in place of an empty list.
  return servers === null ? [] : uteis(indexarMcp, MAX_POR_PAGINA)(servers)
}
