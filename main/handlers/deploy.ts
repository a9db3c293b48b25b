import type { Atendentes } from '../../shared/contrato'
import { pl } from '../../shared/formatos'
import type { AlvoDeEnvio, ProgressoDoEnvio } from '../../shared/registros/hospedagem'
import { SEGREDO } from '../../shared/segredos'
import { findNodeRuntime, type NodeRuntime } from '../aplicativo/maquina/node'
import { enviar } from '../base/eventos'
import { ligadasNoSite } from '../claude/conexoes/ativas'
import { esquecerAlvo, guardarAlvo, lerAlvos } from '../site/hospedagem/alvos'
import { buildProjeto } from '../site/hospedagem/build'
import { checarDominio } from '../site/hospedagem/dominio'
import type { Destino, Envio } from '../site/hospedagem/hospedagem'
import { instrucaoDeEnvio, instrucaoPromover } from '../site/hospedagem/provedores'
import { aoEncerrarSite } from '../site/projetos/encerrar'
import { paginasProntas } from '../site/servidor/exame'
import { exigirLicenca } from '../site/servidor/licenca'
import type { HandlerDeps } from './deps'

const recusa = (erro: string) => ({ ok: false, erro }) as const

const SEM_ALVO = recusa('alvo desconhecido')
const SEM_CONVERSA = recusa('abra uma conversa no projeto antes')
const SEM_NODE = 'node não encontrado'
const NAO_PUBLICA = recusa('esse servidor não publica site')

/** Brings the FTP client along, which a start of the application can do without. */
const hospedagem = () => import('../site/hospedagem/hospedagem')

export const deploy = ({ sites, secrets, runtimes, mainWindow }: HandlerDeps) => {
  const onLog = (texto: string) => enviar(mainWindow(), 'DEV_LOG', texto)

  /** What talks to a host just now: how to end it, and the id of its site. */
  const ligacoes = new Map<AbortController, string>()
  aoEncerrarSite(removido => {
    for (const [parar, projectId] of ligacoes) if (projectId === removido) parar.abort()
  })

  const acharAlvo = async (realRoot: string, targetId: string): Promise<AlvoDeEnvio | undefined> =>
    (await lerAlvos(realRoot)).find(({ id }) => id === targetId)

  /** Takes a step that logs in to a host. Without the target or its password, answers why that can't be. */
  const comSenha = <T>(
    { projectId, targetId, podeApagar }: { projectId: string; targetId: string; podeApagar?: boolean },
    passo: (realRoot: string, destino: Destino) => Promise<T>,
  ): Promise<T | typeof SEM_ALVO> =>
    sites.olhar(projectId, async ({ realRoot }) => {
      const alvo = await acharAlvo(realRoot, targetId)
      if (!alvo) return SEM_ALVO
      const senha = secrets.get(SEGREDO.doAlvo(targetId))
      if (!senha) return recusa('sem senha configurada')
      const onProgresso = (progresso: ProgressoDoEnvio) =>
        enviar(mainWindow(), 'DEPLOY_PROGRESS', { ...progresso, projectId })
      const parar = new AbortController()
      ligacoes.set(parar, projectId)
      try {
        return await passo(realRoot, { alvo, senha, podeApagar, onProgresso, parar: parar.signal })
      } finally {
        ligacoes.delete(parar)
      }
    })

  const construir = (projectId: string, node: NodeRuntime) =>
    sites.olhar(projectId, async site => {
      if (!(await paginasProntas(site))) await exigirLicenca(site)
      return buildProjeto(site, node, () => sites.versao(projectId), onLog)
    })

  const semContagem = (envio: Envio) => (envio.ok ? ({ ok: true } as const) : envio)

  return {
    DEPLOY_TARGETS: ({ projectId }) =>
      sites.olhar(projectId, async ({ realRoot }) => {
        const { interrompidos } = await hospedagem()
        const [alvos, cortados] = await Promise.all([lerAlvos(realRoot), interrompidos(realRoot)])
        return alvos.map(alvo => ({
          ...alvo,
          temSenha: secrets.get(SEGREDO.doAlvo(alvo.id)) !== null,
          ...(cortados.has(alvo.id) && { interrompida: cortados.get(alvo.id) }),
        }))
      }),

    DEPLOY_SAVE_TARGET: async ({ projectId, ...alvo }) => {
      await sites.olhar(projectId, ({ realRoot }) => guardarAlvo(realRoot, alvo))
    },

    DEPLOY_REMOVE_TARGET: async ({ projectId, targetId }) => {
      await sites.olhar(projectId, ({ realRoot }) => esquecerAlvo(realRoot, targetId))
      await secrets.clear(SEGREDO.doAlvo(targetId))
    },

    DEPLOY_TEST: pedido => comSenha(pedido, async (_, destino) => (await hospedagem()).testarFtp(destino)),

    DEPLOY_BUILD: async ({ projectId }) => {
      const node = await findNodeRuntime()
      return node ? construir(projectId, node) : { ok: false, estouros: [SEM_NODE], peso: null }
    },

    DEPLOY_PUBLISH: pedido =>
      comSenha(pedido, async (realRoot, destino) => {
        const { enviarSite } = await hospedagem()
        const envio = await enviarSite(realRoot, destino)
        if (envio.ok) {
          const linha = `publicou ${pl(envio.arquivos, 'arquivo', 'arquivos')} em ${destino.alvo.nome}`
          runtimes.get(pedido.projectId)?.ledger.anotar('conectou', linha, 'normal')
        }
        return semContagem(envio)
      }),

    DEPLOY_RELEASES: ({ projectId }) =>
      sites.olhar(projectId, async ({ realRoot }) => (await hospedagem()).releasesNaTela(realRoot)),

    DEPLOY_ROLLBACK: pedido =>
      comSenha(pedido, async (realRoot, destino) => {
        const { reenviarSite } = await hospedagem()
        return semContagem(await reenviarSite(realRoot, pedido.releaseId, destino))
      }),

    DEPLOY_PUBLICAR_MCP: async ({ projectId, targetId }) => {
      const [alvo, ligadas] = await sites.olhar(projectId, ({ realRoot }) =>
        Promise.all([acharAlvo(realRoot, targetId), ligadasNoSite(realRoot)]),
      )
      if (!alvo) return SEM_ALVO
      const { kind, server, remoteDir } = alvo
      if (kind !== 'mcp' || !server) return recusa('esse alvo não publica por MCP')
      if (!ligadas.has(server)) return recusa(`conecte o ${server} em conexões antes de publicar`)
      if (!runtimes.get(projectId)) return SEM_CONVERSA
      const node = await findNodeRuntime()
      if (!node) return recusa(SEM_NODE)

      const { ok, estouros } = await construir(projectId, node)
      if (!ok) return recusa(estouros.join('; ') || 'o build não passou')
      const pedido = instrucaoDeEnvio({ server, pasta: 'deploy', dominio: remoteDir })
      return pedido ? pedirAoAgente(projectId, pedido) : NAO_PUBLICA
    },

    DEPLOY_PROMOVER: async ({ projectId, targetId }) => {
      const alvo = await sites.olhar(projectId, ({ realRoot }) => acharAlvo(realRoot, targetId))
      if (!alvo?.server) return SEM_ALVO
      if (!runtimes.get(projectId)) return SEM_CONVERSA
      const pedido = instrucaoPromover(alvo.server, alvo.nome)
      return pedido ? pedirAoAgente(projectId, pedido) : NAO_PUBLICA
    },

    DEPLOY_CHECAR_DOMINIO: async ({ projectId, dominio, alvo }) => {
      const resultado = await sites.olhar(projectId, () => checarDominio(dominio, alvo))
      return resultado ? { ok: true, resultado } : recusa('isso não parece um domínio')
    },
  } satisfies Partial<Atendentes>

  /** Asks the agent that the person talks to, if there still is one: a build takes minutes. */
  async function pedirAoAgente(projectId: string, pedido: string) {
    await sites.fechar(projectId)
    const runtime = runtimes.get(projectId)
    if (!runtime) return SEM_CONVERSA
    runtime.send(pedido)
    return { ok: true } as const
  }
}
