// All connectors that this machine can switch on: those of the catalog, and those that the person added.
import type { ConexaoNoCatalogo, McpBaixado } from '../../../shared/registros/conexoes'
import { listarBaixadas, recusaDoPedido } from './baixadas'
import { findEntry, GRUPOS } from './catalogo'
import type { LerChave } from './chaves'
import { lerCustos } from './custos'
import type { Conexao } from './definicao'

/**
 * Answers null for an added connector that recusaDoPedido turns down, so acharConexao can answer
 * null even for an id that is in its list.
 */
function comoConexao(baixada: McpBaixado): Conexao | null {
  if (recusaDoPedido(baixada)) return null
  const { id, nome, titulo, onde, url, pacote, envKeys, precisaConfigurar } = baixada
  // The required variables come first in envKeys: of three with precisaConfigurar 1, only the
  // first lands in exigidas, and faltaChave asks for that one alone. The page draws the same
  // border when it marks fields as optional, so both must change together.
  const exigidas = envKeys.slice(0, precisaConfigurar)
  const comum = { id, name: titulo || nome, envKeys, exigidas }
  return onde === 'remoto'
    ? { ...comum, transport: 'http', url: url! }
    : { ...comum, transport: 'stdio', pkg: pacote!, args: [] }
}

export function acharConexao(id: string, baixadas: readonly McpBaixado[]): Conexao | null {
  const baixada = baixadas.find(baixada => baixada.id === id)
  // An id that the catalog has wins over an added connector with the same id. The page drops such
  // duplicates too, so what it shows is what gets switched on.
  return findEntry(id) ?? (baixada ? comoConexao(baixada) : null)
}

/** All connectors as the page shows them: ours in the order of their groups, then the added ones. */
export async function catalogoDaMaquina(lerChave: LerChave): Promise<ConexaoNoCatalogo[]> {
  const custos = await lerCustos()
  const guardado = (id: string, chave: string) => lerChave(id, chave) !== null
  // Works out what both kinds of card share. With one required field stored and an optional one
  // empty, pedeCredencial and configurado are both true. Without fields, the first is false and
  // the second true. A connector that was never measured gets null tokens, not zero.
  const cartao = (
    conexao: Omit<ConexaoNoCatalogo, 'tokens' | 'pedeCredencial' | 'configurado'>,
  ): ConexaoNoCatalogo => ({
    ...conexao,
    tokens: custos[conexao.id] ?? null,
    pedeCredencial: conexao.campos.some(({ opcional }) => !opcional),
    configurado: conexao.campos.every(({ guardado, opcional }) => guardado || opcional),
  })
  const nossas = GRUPOS.flatMap(grupo =>
    grupo.conexoes.map(({ id, name, blurb, fields, sensitive, oficial, autorizaNoNavegador, requisito }) =>
      cartao({
        id,
        nome: name,
        grupo: grupo.id,
        grupoNome: grupo.nome,
        resumo: blurb,
        sensivel: sensitive,
        oficial,
        autorizaNoNavegador,
        ...(requisito && { requisito }),
        campos: fields.map(({ key, label, hint }) => ({
          chave: key,
          rotulo: label,
          ...(hint && { dica: hint }),
          guardado: guardado(id, key),
        })),
      }),
    ),
  )
  const baixadas = (await listarBaixadas()).map(
    ({ id, nome, titulo, descricao, envKeys, precisaConfigurar }) =>
      cartao({
        id,
        nome: titulo || nome,
        grupo: 'registro',
        grupoNome: 'Do registro público',
        resumo: descricao || nome,
        sensivel: true,
        oficial: false,
        autorizaNoNavegador: false,
        campos: envKeys.map((variavel, i) => ({
          chave: variavel,
          rotulo: variavel,
          ...(i >= precisaConfigurar && { opcional: true }),
          guardado: guardado(id, variavel),
        })),
      }),
  )
  return [...nossas, ...baixadas.filter(({ id }) => !findEntry(id))]
}
