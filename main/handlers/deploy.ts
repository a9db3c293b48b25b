import type { Atendentes } from '../../shared/contrato'
import { pl } from '../../shared/formatos'
import type { DeployTarget, ProgressoDeDeploy } from '../../shared/registros/deploy'
import { SEGREDO } from '../../shared/segredos'
import { findNodeRuntime } from '../aplicativo/maquina/node'
import { enviar } from '../base/eventos'
import { ligadasNoSite } from '../claude/conexoes/ativas'
import { esquecerAlvo, guardarAlvo, lerDeploy } from '../site/hospedagem/alvos'
import { buildProjeto } from '../site/hospedagem/build'
import { checarDominio } from '../site/hospedagem/dominio'
import type { Destino, Envio } from '../site/hospedagem/hospedagem'
import { instrucaoDeploy, instrucaoPromover } from '../site/hospedagem/provedores'
import { listarReleases } from '../site/hospedagem/releases'
import type { HandlerDeps } from './deps'

const recusa = (erro: string) => ({ ok: false, erro }) as const

const SEM_ALVO = recusa('alvo desconhecido')
const SEM_CONVERSA = recusa('abra uma conversa no projeto antes')
const SEM_NODE = 'node não encontrado'
const NAO_PUBLICA = recusa('esse servidor não publica site')

/** Brings the FTP client along, which a start of the application can do without. */
const hospedagem = () => import('../site/hospedagem/hospedagem')

export const deploy = ({ manifest, secrets, runtimes, edicoes, mainWindow }: HandlerDeps) => {
  const onLog = (texto: string) => enviar(mainWindow(), 'DEV_LOG', texto)

  const acharAlvo = async (realRoot: string, targetId: string): Promise<DeployTarget | undefined> =>
    (await lerDeploy(realRoot)).targets.find(({ id }) => id === targetId)

  /** For what logs in to a host: the target and its password, or why that can't be. */
  async function comSenha<T>(
    { projectId, targetId }: { projectId: string; targetId: string },
    passo: (realRoot: string, destino: Destino) => Promise<T>,
  ): Promise<T | typeof SEM_ALVO> {
    const { realRoot } = await manifest.verify(projectId)
    const alvo = await acharAlvo(realRoot, targetId)
    if (!alvo) return SEM_ALVO
    const senha = secrets.get(SEGREDO.doAlvo(targetId))
    if (!senha) return recusa('sem senha configurada')
    const onProgresso = (progresso: ProgressoDeDeploy) =>
      enviar(mainWindow(), 'DEPLOY_PROGRESS', { ...progresso, projectId })
    return passo(realRoot, { alvo, senha, onProgresso })
  }

  const semContagem = (envio: Envio) => (envio.ok ? ({ ok: true } as const) : envio)

  return {
    DEPLOY_TARGETS: async ({ projectId }) => {
      const { realRoot } = await manifest.verify(projectId)
      const { interrompidos } = await hospedagem()
      const [{ targets }, cortados] = await Promise.all([lerDeploy(realRoot), interrompidos(realRoot)])
      return targets.map(alvo => ({
        ...alvo,
        temSenha: secrets.get(SEGREDO.doAlvo(alvo.id)) !== null,
        ...(cortados.has(alvo.id) && { interrompida: cortados.get(alvo.id) }),
      }))
    },

    DEPLOY_SAVE_TARGET: async ({ projectId, ...alvo }) => {
      await guardarAlvo((await manifest.verify(projectId)).realRoot, alvo)
    },

    DEPLOY_REMOVE_TARGET: async ({ projectId, targetId }) => {
      await esquecerAlvo((await manifest.verify(projectId)).realRoot, targetId)
      await secrets.clear(SEGREDO.doAlvo(targetId))
    },

    DEPLOY_TEST: pedido => comSenha(pedido, async (_, destino) => (await hospedagem()).testarFtp(destino)),

    DEPLOY_BUILD: async ({ projectId }) => {
      const site = await manifest.verify(projectId)
      const node = await findNodeRuntime()
      if (!node) return { ok: false, estouros: [SEM_NODE], peso: null }
      return buildProjeto(site, node, onLog)
    },

    DEPLOY_PUBLISH: pedido =>
      comSenha(pedido, async (realRoot, destino) => {
        const { publicar } = await hospedagem()
        const envio = await publicar(realRoot, destino)
        if (envio.ok) {
          const linha = `publicou ${pl(envio.arquivos, 'arquivo', 'arquivos')} em ${destino.alvo.nome}`
          runtimes.get(pedido.projectId)?.ledger.anotar('conectou', linha, 'normal')
        }
        return semContagem(envio)
      }),

    DEPLOY_RELEASES: async ({ projectId }) => listarReleases((await manifest.verify(projectId)).realRoot),

    DEPLOY_ROLLBACK: pedido =>
      comSenha(pedido, async (realRoot, destino) => {
        const { republicar } = await hospedagem()
        return semContagem(await republicar(realRoot, pedido.releaseId, destino))
      }),

    DEPLOY_PUBLICAR_MCP: async ({ projectId, targetId }) => {
      const site = await manifest.verify(projectId)
      const alvo = await acharAlvo(site.realRoot, targetId)
      if (!alvo) return SEM_ALVO
      const { kind, server, remoteDir } = alvo
      if (kind !== 'mcp' || !server) return recusa('esse alvo não publica por MCP')
      if (!(await ligadasNoSite(site.realRoot)).has(server))
        return recusa(`conecte o ${server} em conexões antes de publicar`)
      if (!runtimes.get(projectId)) return SEM_CONVERSA
      const node = await findNodeRuntime()
      if (!node) return recusa(SEM_NODE)

      const { ok, estouros } = await buildProjeto(site, node, onLog)
      if (!ok) return recusa(estouros.join('; ') || 'o build não passou')
      const pedido = instrucaoDeploy({ server, pasta: 'deploy', dominio: remoteDir })
      return pedido ? pedirAoAgente(projectId, pedido) : NAO_PUBLICA
    },

    DEPLOY_PROMOVER: async ({ projectId, targetId }) => {
      const { realRoot } = await manifest.verify(projectId)
      const alvo = await acharAlvo(realRoot, targetId)
      if (!alvo?.server) return SEM_ALVO
      if (!runtimes.get(projectId)) return SEM_CONVERSA
      const pedido = instrucaoPromover(alvo.server, alvo.nome)
      return pedido ? pedirAoAgente(projectId, pedido) : NAO_PUBLICA
    },

    DEPLOY_CHECAR_DOMINIO: async ({ projectId, dominio, alvo }) => {
      await manifest.verify(projectId)
      const resultado = await checarDominio(dominio, alvo)
      return resultado ? { ok: true, resultado } : recusa('isso não parece um domínio')
    },
  } satisfies Partial<Atendentes>

  /** Only an agent that the person has begun a conversation with: a build takes minutes, in which that may have ended. */
  async function pedirAoAgente(projectId: string, pedido: string) {
    await edicoes.fechar(projectId)
    const runtime = runtimes.get(projectId)
    if (!runtime) return SEM_CONVERSA
    runtime.send(pedido)
    return { ok: true } as const
  }
}
