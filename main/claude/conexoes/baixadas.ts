// The servers that the person added to this machine from the public registry. Anyone may publish there: what is taken in
// is a package of an exact version or a safe address, and nothing that could make either do something else.
import { ID_CURTO, VARIAVEL } from '../../../shared/esquemas/base'
import { aoMenos, distintos, inteiroAparado, ou, padrao, texto, uteis } from '../../../shared/leitores'
import type { McpBaixado } from '../../../shared/registros/conexoes'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { findEntry, SERVIDOR_EMBUTIDO } from './catalogo'

export const MAX_VARIAVEIS = 30

/** A package's name, which becomes part of a path, and its version. */
const PACOTE_EXATO = /^(?:@[\w.-]+\/)?[a-z\d][\w.-]*@\d+\.\d+\.\d+(?:-[a-z\d.-]+)?$/i

/** The agent puts variables of its own environment in the place of "${NAME}", also in an address. */
const ehEndereco = (url: string | null) =>
  url !== null && URL.canParse(url) && url.startsWith('https://') && !url.includes('${')

const lerBaixada = aoMenos<McpBaixado>({
  id: texto,
  nome: texto,
  titulo: ou('', texto),
  descricao: ou('', texto),
  onde: valor => (valor === 'remoto' ? 'remoto' : 'local'),
  pacote: ou<string | null>(null, texto),
  url: ou<string | null>(null, texto),
  envKeys: ou([], distintos(texto)),
  precisaConfigurar: ou(MAX_VARIAVEIS, inteiroAparado(MAX_VARIAVEIS)),
  logoUrl: ou<string | null>(null, texto),
  site: ou<string | null>(null, texto),
  baixadoEm: ou('', texto),
})

// A server that is added anew has nothing of the earlier one.
const FORMATO = json(ou([], uteis(lerBaixada)), { chave: 'baixadoEm' })

const arquivo = () => new Arquivo(emDados('conexoesBaixadas'), FORMATO, { copiaAnterior: true })

/** The newest first. */
export const listarBaixadas = (): Promise<McpBaixado[]> => arquivo().ler()

/** A short form of a text. The ids of stored connectors are made with it, so it must stay as it is. */
function somaDe(texto: string): string {
  let soma = 0
  for (const letra of texto) soma = (soma * 31 + letra.charCodeAt(0)) % 0xffff_ffff
  return soma.toString(36).slice(0, 8)
}

/**
 * The id under which a server's keys are stored: it stays the same for as long as the server is here, and never is another
 * connector's.
 */
function idDoServidor(nome: string, baixadas: readonly McpBaixado[]): string {
  const deOutra = (id: string) =>
    id === SERVIDOR_EMBUTIDO ||
    findEntry(id) ||
    baixadas.some(outra => outra.id === id && outra.nome !== nome)
  const doNome = nome
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-/, '')
    .slice(0, 40)
    .replace(/-$/, '')
  let id = baixadas.find(baixada => baixada.nome === nome)?.id ?? doNome
  // Two names can have the same sum, so another one is tried.
  for (let semente = nome; deOutra(id) || !ID_CURTO.test(id); semente += '.') id = `mcp-${somaDe(semente)}`
  return id
}

/** A server for which nobody says how many of its variables it needs, needs them all. */
export type PedidoDeServidor = Omit<McpBaixado, 'id' | 'precisaConfigurar' | 'baixadoEm'> &
  Partial<Pick<McpBaixado, 'precisaConfigurar'>>

/** Why a server can't be taken in; null for one that can. */
export function recusaDoPedido(pedido: Pick<PedidoDeServidor, 'onde' | 'pacote' | 'url'>): string | null {
  const { onde, pacote, url } = pedido
  if (onde === 'remoto') return ehEndereco(url) ? null : 'endereço remoto precisa ser https'
  if (!pacote) return 'servidor local sem pacote'
  return PACOTE_EXATO.test(pacote) ? null : 'o pacote precisa vir com versão exata'
}

/** Keeps a server that can be taken in, in the place of an earlier one of that name. */
export async function registrar(pedido: PedidoDeServidor): Promise<McpBaixado> {
  const envKeys = distintos(padrao(VARIAVEL))(pedido.envKeys)?.slice(0, MAX_VARIAVEIS) ?? []
  const { precisaConfigurar = envKeys.length } = pedido
  const baixadoEm = new Date().toISOString()
  const [nova] = await arquivo().mudar(baixadas => [
    { ...pedido, id: idDoServidor(pedido.nome, baixadas), envKeys, precisaConfigurar, baixadoEm },
    ...baixadas.filter(({ nome }) => nome !== pedido.nome),
  ])
  return nova!
}

export const remover = (id: string) => arquivo().mudar(baixadas => baixadas.filter(outra => outra.id !== id))
