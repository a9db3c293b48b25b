// What the panel for a site's hosting knows and does. It outlives the panel while something runs: the main process goes on
// building or sending, and whoever opens the panel again finds it at work.
import type {
  AlvoNaTela,
  BuildDoSite,
  PassoDoEnvio,
  Release,
  ResultadoDoEnvio,
} from '../../../shared/registros/hospedagem'
import { avisar, SITE_MUDOU } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'
import { type Observavel, porSite } from '../../base/observavel'
import { comProgramas } from '../programas'

export type Acao = 'construir' | 'testar' | 'excluir' | 'publicar' | 'promover' | `republicar ${string}`

/** How an action ended. */
export interface Desfecho {
  texto: string
  tom: 'ok' | 'erro'
}

const deuCerto = (texto: string): Desfecho => ({ texto, tom: 'ok' })
const falhou = (texto: string): Desfecho => ({ texto, tom: 'erro' })

interface EstadoDaHospedagem {
  leitura: 'lendo' | 'lidos' | 'falhou'
  alvos: readonly AlvoNaTela[]
  /** The newest first. */
  releases: readonly Release[]
  semBuild: boolean
  /** The id of a target. */
  escolhido: string | null
  /** What runs; everything else waits. */
  ocupado: Acao | null
  build: BuildDoSite | null
  /** How the last action ended. */
  recado: (Desfecho & { de: Acao }) | null
}

const INICIAL: EstadoDaHospedagem = {
  leitura: 'lendo',
  alvos: [],
  releases: [],
  semBuild: false,
  escolhido: null,
  ocupado: null,
  build: null,
  recado: null,
}

/** An upload tells of each file, thousands of them in bursts: the screen follows at its own pace. */
const MOSTRAR_MS = 100

const estadoDe = porSite(INICIAL)
const progressoDe = porSite<PassoDoEnvio | null>(null)

export class Hospedagem {
  readonly estado: Observavel<EstadoDaHospedagem>
  readonly progresso: Observavel<PassoDoEnvio | null>

  /** A panel that opens begins anew, unless it was closed over something that still runs. */
  constructor(readonly projectId: string) {
    this.estado = estadoDe(projectId)
    this.progresso = progressoDe(projectId)
    if (this.estado.valor.ocupado) return
    this.estado.mudar(INICIAL)
    this.progresso.mudar(null)
  }

  async ler(): Promise<void> {
    const { projectId } = this
    try {
      const [alvos, releases, { semBuild = false }] = await Promise.all([
        mivo.deploy.targets(projectId),
        mivo.deploy.releases(projectId),
        // The agent may have written a build script since the site was opened.
        mivo.settings.get(projectId),
      ])
      const { escolhido: antes } = this.estado.valor
      const escolhido = alvos.some(({ id }) => id === antes) ? antes : (alvos[0]?.id ?? null)
      this.#mudar({ leitura: 'lidos', alvos, releases, semBuild, escolhido })
    } catch {
      this.#mudar({ leitura: 'falhou' })
    }
  }

  escolher(escolhido: string): void {
    this.#mudar({ escolhido })
    // What is told of the last upload is about another target.
    if (!this.estado.valor.ocupado) this.#esquecer()
  }

  /** How the last action went says nothing about what comes now. */
  #esquecer(): void {
    this.#mudar({ recado: null })
    this.progresso.mudar(null)
  }

  construir(): Promise<void> {
    this.#esquecer()
    // A build that fails may leave nothing to send.
    this.#mudar({ build: null })
    return this.#agir('construir', async () => {
      const build = await comProgramas(this.projectId, () => mivo.deploy.build(this.projectId))
      if (!build) return null
      this.#mudar({ build })
      const porque = build.estouros.join('; ')
      if (build.ok || !porque) return null
      return falhou(build.peso ? `orçamento estourado — ${porque}` : `não construiu: ${porque}`)
    })
  }

  testar(targetId: string): Promise<void> {
    this.#esquecer()
    return this.#agir('testar', async () => {
      const teste = await mivo.deploy.test(this.projectId, targetId)
      return teste.ok ? deuCerto('conexão ok, pasta encontrada') : falhou(`não conectou: ${teste.erro ?? ''}`)
    })
  }

  excluir(targetId: string): Promise<void> {
    this.#esquecer()
    return this.#agir('excluir', async () => {
      await mivo.deploy.removeTarget(this.projectId, targetId)
      await this.ler()
      avisar('destino excluído')
      return null
    })
  }

  publicar({ id, kind }: AlvoNaTela): Promise<void> {
    this.#esquecer()
    return this.#agir('publicar', async () => {
      const feito = await (kind === 'mcp'
        ? comProgramas(this.projectId, () => mivo.deploy.publicarMcp(this.projectId, id))
        : this.#enviar(() => mivo.deploy.publish(this.projectId, id)))
      if (!feito) return null
      if (!feito.ok) return falhou(`não publicou: ${feito.erro ?? ''}`)
      return deuCerto(
        kind === 'mcp'
          ? 'pedido enviado ao agente — confirme no chat, cada passo pede autorização'
          : 'site publicado',
      )
    })
  }

  promover(targetId: string): Promise<void> {
    return this.#agir('promover', async () => {
      const feito = await mivo.deploy.promover(this.projectId, targetId)
      return feito.ok
        ? deuCerto('promoção pedida ao agente — confirme no chat')
        : falhou(`não deu: ${feito.erro}`)
    })
  }

  republicar(targetId: string, releaseId: string): Promise<void> {
    return this.#agir(`republicar ${releaseId}`, async () => {
      const feito = await this.#enviar(() => mivo.deploy.rollback(this.projectId, targetId, releaseId))
      return feito.ok ? deuCerto('publicação anterior restaurada') : falhou(`não deu: ${feito.erro ?? ''}`)
    })
  }

  /** Runs an action. `fazer` answers how it ended, if there is anything to say. */
  async #agir(acao: Acao, fazer: () => Promise<Desfecho | null>): Promise<void> {
    this.#mudar({ ocupado: acao })
    try {
      const desfecho = await fazer()
      if (desfecho) {
        this.#mudar({ recado: { de: acao, ...desfecho } })
        avisar(desfecho.texto, desfecho.tom)
      }
    } catch (erro) {
      avisarFalha(erro)
    }
    this.#mudar({ ocupado: null })
  }

  async #enviar(pedir: () => Promise<ResultadoDoEnvio>): Promise<ResultadoDoEnvio> {
    let ultimo: PassoDoEnvio | null = null
    const mostrar = () => this.progresso.mudar(ultimo)
    mostrar()
    const parar = mivo.deploy.onProgress(progresso => {
      // What went wrong is the answer's to tell.
      if (progresso.projectId === this.projectId) ultimo = progresso.fase === 'erro' ? null : progresso
    })
    const relogio = setInterval(mostrar, MOSTRAR_MS)
    try {
      return await pedir()
    } catch (erro) {
      // The upload has ended, and nobody has said why.
      ultimo = null
      throw erro
    } finally {
      clearInterval(relogio)
      parar()
      mostrar()
      // There may be one release more, or a target whose last upload is no longer cut off.
      await this.ler()
    }
  }

  #mudar(mudanca: Partial<EstadoDaHospedagem>): void {
    semPerderFoco(() => this.estado.mudar({ ...this.estado.valor, ...mudanca }))
  }
}

export const avisarFalha = (erro: unknown): void =>
  avisar(
    (erro as Error).message === 'E_NO_PROJECT' ? SITE_MUDOU : 'não deu para terminar. tente de novo',
    'erro',
  )
