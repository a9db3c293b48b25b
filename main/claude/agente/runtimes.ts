import { aoEncerrarSite } from '../../site/projetos/encerrar'
import type { ProjectRuntime } from './runtime'

interface Montagem {
  feita: Promise<ProjectRuntime>
  /** Something that the runtime is being made from has changed meanwhile. */
  superada: boolean
}

/** The agents at work, at most one for each site. */
export class RuntimeRegistry {
  private readonly prontos = new Map<string, ProjectRuntime>()
  private readonly montagens = new Map<string, Montagem>()
  private readonly saidas = new Map<string, Promise<void>>()

  constructor() {
    aoEncerrarSite(projectId => this.dispose(projectId))
  }

  get(projectId: string): ProjectRuntime | undefined {
    return this.prontos.get(projectId)
  }

  /** Whether any of them is at work; one that is being made has been asked for something. */
  algumOcupado(): boolean {
    return this.montagens.size > 0 || [...this.prontos.values()].some(({ ocupado }) => ocupado)
  }

  ids(): string[] {
    return [...this.prontos.keys()]
  }

  /** The site's runtime, made by `montar` if there is none. Who asks while it's being made gets the same one. */
  async obter(projectId: string, montar: () => Promise<ProjectRuntime>): Promise<ProjectRuntime> {
    const pronto = this.prontos.get(projectId)
    if (pronto && (!pronto.vencido || pronto.trabalhando)) return pronto
    // The turn that it was at work on has ended.
    if (pronto) this.dispose(projectId).catch(() => {})
    return (this.montagens.get(projectId) ?? this.montar(projectId, montar)).feita
  }

  private montar(projectId: string, montar: () => Promise<ProjectRuntime>): Montagem {
    const passos = async () => {
      try {
        let runtime: ProjectRuntime
        do {
          montagem.superada = false
          // Two agents in one conversation would each write down only their own half.
          await this.saidas.get(projectId)
          runtime = await montar()
          // A runtime that has just been made has no agent yet, so another one can simply take its place.
        } while (montagem.superada)
        this.prontos.set(projectId, runtime)
        return runtime
      } finally {
        this.montagens.delete(projectId)
      }
    }
    const montagem: Montagem = { feita: Promise.resolve().then(passos), superada: false }
    this.montagens.set(projectId, montagem)
    return montagem
  }

  /**
   * Ends the site's agent. `antes` runs after that, and before the next request makes a new agent, which goes on with the
   * conversation.
   */
  async dispose(projectId: string, antes = async () => {}): Promise<void> {
    const montagem = this.montagens.get(projectId)
    if (montagem) montagem.superada = true
    const runtime = this.prontos.get(projectId)
    this.prontos.delete(projectId)

    const anterior = this.saidas.get(projectId)
    const saida = (async () => {
      await anterior
      await runtime?.dispose()
      await antes()
    })()
    this.saidas.set(projectId, saida)
    try {
      await saida
    } finally {
      if (this.saidas.get(projectId) === saida) this.saidas.delete(projectId)
    }
  }

  /** Has a change take effect in one site or in all: at once, and where the agent is at work after its turn. */
  async renovar(projectIds = [...this.prontos.keys(), ...this.montagens.keys()]): Promise<void> {
    const renovar = async (projectId: string) => {
      const runtime = this.prontos.get(projectId)
      if (runtime?.ocupado) runtime.vencido = true
      else await this.dispose(projectId)
    }
    await Promise.all(projectIds.map(renovar))
  }

  /** Ends the agents that have a connector, at work or not, but for the sites where it is still on. */
  async tirarConexao(conexao: string, ligadaEm: readonly string[] = []): Promise<void> {
    const comEla = [...this.prontos].filter(([, runtime]) => runtime.usa(conexao)).map(([id]) => id)
    const semEla = [...comEla, ...this.montagens.keys()].filter(id => !ligadaEm.includes(id))
    await Promise.all(semEla.map(id => this.dispose(id)))
  }

  async disposeAll(): Promise<void> {
    await Promise.all([...this.prontos.keys(), ...this.montagens.keys()].map(id => this.dispose(id)))
  }
}
