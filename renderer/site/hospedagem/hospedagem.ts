// What the panel for a site's hosting knows and does. It outlives the panel while something runs: the main process goes on
// building or sending, and whoever opens the panel again finds it at work.
import type {
  AlvoNaTela,
  BuildDoSite,
  PassoDoEnvio,
  ReleaseNaTela,
  ResultadoDoEnvio,
  VaiApagar,
} from '../../../shared/registros/hospedagem'
import { avisar, SITE_MUDOU } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'
import { type Observavel, porSite } from '../../base/observavel'
import { comProgramas } from '../programas'
import { faltouEntrar } from './textos'

export type Acao = 'construir' | 'testar' | 'excluir' | 'publicar' | 'promover' | `republicar ${string}`

/** How an action ended. */
export interface Desfecho {
  texto: string
  tom: 'ok' | 'erro'
  /** The id of the target whose login the person has to correct. */
  semEntrada?: string
}

const deuCerto = (texto: string): Desfecho => ({ texto, tom: 'ok' })
const falhou = (texto: string): Desfecho => ({ texto, tom: 'erro' })
const falhouEm = (targetId: string, texto: string, erro = ''): Desfecho => ({
  ...falhou(`${texto}: ${erro}`),
  ...(faltouEntrar(erro) && { semEntrada: targetId }),
})

/** Whether what others have put into a target's folder may go. */
export interface Pergunta extends VaiApagar {
  alvo: AlvoNaTela
  /** Sends the site again, this time with the person's yes. */
  apagar: () => void
}

interface EstadoDaHospedagem {
  leitura: 'lendo' | 'lidos' | 'falhou'
  alvos: readonly AlvoNaTela[]
  /** The newest first. */
  releases: readonly ReleaseNaTela[]
  semBuild: boolean
  /** The id of a target. */
  escolhido: string | null
  /** What runs; everything else waits. */
  ocupado: Acao | null
  /** The id of the target that is being sent to. */
  enviandoA: string | null
  pergunta: Pergunta | null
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
  enviandoA: null,
  pergunta: null,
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

  /** A panel that opens begins anew, unless it was closed over something that still runs, or waits for an answer. */
  constructor(readonly projectId: string) {
    this.estado = estadoDe(projectId)
    this.progresso = progressoDe(projectId)
    if (this.estado.valor.ocupado || this.estado.valor.pergunta) return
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
      return teste.ok
        ? deuCerto('conexão ok, pasta encontrada')
        : falhouEm(targetId, 'não conectou', teste.erro)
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

  publicar(alvo: AlvoNaTela, podeApagar?: boolean): Promise<void> {
    this.#esquecer()
    return this.#agir('publicar', async () => {
      if (alvo.kind === 'mcp') {
        const pedido = await comProgramas(this.projectId, () =>
          mivo.deploy.publicarMcp(this.projectId, alvo.id),
        )
        if (!pedido) return null
        return pedido.ok
          ? deuCerto('pedido enviado ao agente — confirme no chat, cada passo pede autorização')
          : falhou(`não publicou: ${pedido.erro}`)
      }
      const feito = await this.#enviar(alvo, () => mivo.deploy.publish(this.projectId, alvo.id, podeApagar))
      if (feito.ok) return deuCerto(`site publicado em “${alvo.nome}”`)
      if (feito.vaiApagar) return this.#perguntar(alvo, feito.vaiApagar, () => this.publicar(alvo, true))
      return falhouEm(alvo.id, 'não publicou', feito.erro)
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

  republicar(alvo: AlvoNaTela, releaseId: string, podeApagar?: boolean): Promise<void> {
    return this.#agir(`republicar ${releaseId}`, async () => {
      const feito = await this.#enviar(alvo, () =>
        mivo.deploy.rollback(this.projectId, alvo.id, releaseId, podeApagar),
      )
      if (feito.ok) return deuCerto(`publicação anterior restaurada em “${alvo.nome}”`)
      if (feito.vaiApagar)
        return this.#perguntar(alvo, feito.vaiApagar, () => this.republicar(alvo, releaseId, true))
      return falhouEm(alvo.id, 'não deu', feito.erro)
    })
  }

  /** Leaves the host as it is, and nothing to say about it. */
  #perguntar(alvo: AlvoNaTela, vaiApagar: VaiApagar, apagar: () => void): null {
    this.#mudar({ recado: null, pergunta: { alvo, ...vaiApagar, apagar } })
    if (!this.estado.ouvido)
      avisar('o envio do site espera sua resposta — abra “publicar” para ver', 'trabalho')
    return null
  }

  fecharPergunta(): void {
    this.#mudar({ pergunta: null })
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

  async #enviar({ id }: AlvoNaTela, pedir: () => Promise<ResultadoDoEnvio>): Promise<ResultadoDoEnvio> {
    this.#mudar({ enviandoA: id })
    let ultimo: PassoDoEnvio | null = null
    const mostrar = () => this.progresso.mudar(ultimo)
    mostrar()
    const parar = mivo.deploy.onProgress(progresso => {
      if (progresso.projectId === this.projectId && progresso.fase !== 'erro') ultimo = progresso
    })
    const relogio = setInterval(mostrar, MOSTRAR_MS)
    let feito: ResultadoDoEnvio | undefined
    try {
      feito = await pedir()
      return feito
    } finally {
      clearInterval(relogio)
      parar()
      // How far it came is of no use when it failed.
      if (!feito?.ok) ultimo = null
      mostrar()
      // There may be one release more, or a target whose last upload is no longer cut off.
      await this.ler()
      this.#mudar({ enviandoA: null })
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
