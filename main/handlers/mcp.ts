/*
 * Answers the requests about connectors: listing them, switching them for the machine or for one
 * site, storing their keys, and adding or removing servers of the public registry. Switching on
 * installs first, then records the switch, then renews the agents. Switching off goes the other
 * way round: the record changes first, the agents let go next, and files are deleted last. The
 * helpers read the recorded state, so they must run after it has changed.
 */
import type { Atendentes } from '../../shared/contrato'
import { IPC_ERROR, IpcError } from '../../shared/erros'
import { recusa } from '../../shared/registros/resultado'
import { SEGREDO } from '../../shared/segredos'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { enviar } from '../base/eventos'
import { alternar, ligadasNoSite, listar } from '../claude/conexoes/ativas'
import { esquecerAutorizacao, pedirDeNovo } from '../claude/conexoes/autorizacao'
import {
  listarBaixadas,
  type PedidoDeServidor,
  recusaDoPedido,
  registrar,
  remover,
} from '../claude/conexoes/baixadas'
import { CATALOG, findEntry } from '../claude/conexoes/catalogo'
import { chavesGuardadas } from '../claude/conexoes/chaves'
import { acharConexao, catalogoDaMaquina } from '../claude/conexoes/conexoes'
import { desligarNoSite, ligarNoSite } from '../claude/conexoes/mcpJson'
import type { HandlerDeps } from './deps'

/** Only who switches a connector on or off needs npm. */
const instalacao = () => import('../claude/conexoes/instalar')

export const mcp = ({ manifest, sites, secrets, runtimes, mainWindow }: HandlerDeps) => {
  // Looks up a stored value by connector id and field name; null means that there is none.
  const credential = chavesGuardadas(secrets)
  const log = (texto: string) => enviar(mainWindow(), 'DEV_LOG', texto)

  /** The sites in which it is on, by their ids; without those that can't be reached now. */
  const ondeEsta = async (id: string) => {
    const todos = manifest.registros().map(site => site.id)
    const ligada = await Promise.all(
      todos.map(site =>
        sites.olhar(site, async ({ realRoot }) => (await ligadasNoSite(realRoot)).has(id)).catch(() => false),
      ),
    )
    return todos.filter((_, i) => ligada[i])
  }

  /** Ends what a connector does where it is off now. Answers whether that is everywhere. */
  const parar = async (id: string) => {
    // Reads the switches as they stand now, so the caller must have recorded the change before.
    // Otherwise the connector would still count as on and keep running.
    const aindaEm = await ondeEsta(id)
    // Until the agents have ended, they use the server's files.
    await runtimes.tirarConexao(id, aindaEm)
    // Some site still needs the connector, so its authorization stays, and the false tells the
    // caller to leave the package too.
    if (aindaEm.length) return false
    await esquecerAutorizacao(id)
    return true
  }

  /** Has a connector that was just switched on reach the agents. */
  const valer = async (id: string, projectIds?: string[]) => {
    pedirDeNovo(id)
    await runtimes.renovar(projectIds)
  }

  /** Takes a server of the public registry in, with its package. */
  const trazer = async (pedido: PedidoDeServidor) => {
    // A refused request ends here, before anything is downloaded.
    const motivo = recusaDoPedido(pedido)
    if (motivo) return recusa(motivo)
    if (pedido.onde === 'local') {
      const { instalarPacote } = await instalacao()
      const instalado = await instalarPacote(pedido.pacote!, pedido.titulo || pedido.nome, log)
      // Registering comes last, so a failed installation leaves no entry for a server that can't
      // start.
      if (!instalado.ok) return instalado
    }
    return { ok: true, baixada: await registrar(pedido) } as const
  }

  return {
    MCP_CATALOGO: () => catalogoDaMaquina(credential),

    MCP_ATIVAS: listar,

    MCP_ATIVAR: async ({ id, on }) => {
      if (on) {
        const conexao = acharConexao(id, await listarBaixadas())
        if (!conexao) return recusa('conexão desconhecida nesta máquina')
        const instalada = await (await instalacao()).instalarConexao(conexao, credential, log)
        // A failed installation returns before the switch is touched, so the connector isn't
        // recorded as on without its files.
        if (!instalada.ok) return instalada
      }
      const ativas = await alternar(id, on)
      if (on) await valer(id)
      else await parar(id)
      return { ok: true, ativas }
    },

    MCP_LIST: async ({ projectId }) => {
      const ligadas = await sites.olhar(projectId, ({ realRoot }) => ligadasNoSite(realRoot))
      // The page learns only whether each field has a value, not the value itself. A connector
      // without fields counts as configured, since every() is true for an empty list.
      return CATALOG.map(({ id, name, group, blurb, sensitive, fields }) => ({
        id,
        name,
        group,
        blurb,
        sensitive,
        enabled: ligadas.has(id),
        configured: fields.every(({ key }) => credential(id, key) !== null),
        fields: [...fields],
      }))
    },

    MCP_TOGGLE: async ({ projectId, serverId, on }) => {
      await exigeCredencial(secrets)
      const conexao = findEntry(serverId)
      // Only connectors of the catalogue can be switched here; an id of an added server ends in
      // this error.
      if (!conexao) throw new IpcError(IPC_ERROR.E_SCHEMA)
      const { instalarConexao, removerConexao } = await instalacao()
      if (on) {
        const instalada = await instalarConexao(conexao, credential, log)
        if (!instalada.ok) return instalada
        await sites.naVez(projectId, ({ realRoot }) => ligarNoSite(realRoot, conexao))
        await valer(serverId, [projectId])
      } else {
        await sites.naVez(projectId, ({ realRoot }) => desligarNoSite(realRoot, serverId))
        // A connector is on by the site or by the machine, so clearing the site's entry alone
        // could leave it on here. Other sites keep it only if they name it themselves.
        await alternar(serverId, false)
        // With two sites naming it, the first switch-off gets false and keeps the package; the
        // second gets true and removes it.
        if (await parar(serverId)) await removerConexao(conexao)
      }
      return { ok: true }
    },

    MCP_SET_CREDENTIAL: async ({ serverId, field, value }) => {
      await secrets.set(SEGREDO.daConexao(serverId, field), value)
      // The agents are renewed without naming sites, because a key belongs to the connector and
      // not to one site.
      await runtimes.renovar()
    },

    CATALOGO_MCPS_BAIXADOS: listarBaixadas,

    CATALOGO_BAIXAR_MCP: async pedido => {
      await exigeCredencial(secrets)
      const trazida = await trazer(pedido)
      return trazida.ok ? { ok: true, id: trazida.baixada.id } : trazida
    },

    CATALOGO_CONECTAR: async ({ projectId, consentiuRemoto, ...pedido }) => {
      await exigeCredencial(secrets)
      // Stands before trazer, so that without consent the server isn't even registered.
      if (pedido.onde === 'remoto' && !consentiuRemoto)
        return recusa('conectar um servidor remoto precisa de confirmação')
      const trazida = await trazer({ ...pedido, descricao: '', logoUrl: null })
      if (!trazida.ok) return trazida
      const { id, envKeys } = trazida.baixada
      // The search gets the entry just registered, which is why a result is taken for granted.
      const conexao = acharConexao(id, [trazida.baixada])!
      await sites.naVez(projectId, ({ realRoot }) => ligarNoSite(realRoot, conexao))
      await runtimes.renovar([projectId])
      // Names all the keys the server asks for, whether or not they have a value already.
      return { ok: true, id, precisaChaves: envKeys }
    },

    CATALOGO_REMOVER_MCP: async ({ id }) => {
      const baixada = (await listarBaixadas()).find(baixada => baixada.id === id)
      // For an unknown id both stay undefined: no secrets are cleared and no package is removed,
      // yet the answer is still ok.
      const conexao = baixada && acharConexao(id, [baixada])
      // Another server may get this id one day, and mustn't find these secrets.
      for (const variavel of baixada?.envKeys ?? []) await secrets.clear(SEGREDO.daConexao(id, variavel))
      const comEla = await ondeEsta(id)
      await alternar(id, false)
      // A site that still named the connector would have it on at once, should the person ever add it again.
      await Promise.all(comEla.map(site => sites.naVez(site, ({ realRoot }) => desligarNoSite(realRoot, id))))
      // Until the agents have ended, they use the server's files.
      await runtimes.tirarConexao(id)
      if (conexao) await (await instalacao()).removerConexao(conexao)
      // The entry goes last. If a step above throws, the server is still listed and the removal
      // can be asked for again.
      await remover(id)
      return { ok: true }
    },
  } satisfies Partial<Atendentes>
}
