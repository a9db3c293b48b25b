// What the person changes in a site by hand is in its history as well. A run of quick changes in the site itself becomes one
// point, made when they rest; a change through the editor's column has a point of its own. Whatever follows comes after the
// point: the next change finds it done, and who is about to send the agent, to publish, or to tell the site's history, ends
// with `fechar` what is on its way.
import { checkpoint, type GitDeps } from '../../base/git/checkpoints'
import { naFilaDoSite } from '../projetos/fila'
import { anotarMudanca } from '../projetos/mudancas'
import type { ProjectRecord } from '../projetos/projeto'

const REPOUSO_MS = 10_000

/** What the history calls a change. A function is asked once the change is made. */
export type Rotulo = string | (() => string)
const dizer = (rotulo: Rotulo) => (typeof rotulo === 'string' ? rotulo : rotulo())

/** How many changes of a kind a run's point names. */
const MAX_NOMES = 3

/** "texto alterado: “Pão”, “Bolo”, seção movida: Equipe" */
function emLista(rotulos: Iterable<string>): string {
  const coisas = new Map<string, string[]>()
  for (const rotulo of rotulos) {
    const [feito = '', coisa] = rotulo.split(/: (.*)/)
    const nomes = coisas.get(feito) ?? []
    if (coisa) nomes.push(coisa)
    coisas.set(feito, nomes)
  }
  return Array.from(coisas, ([feito, nomes]) => {
    const resto = nomes.length - MAX_NOMES
    const ditos = nomes.slice(0, MAX_NOMES).join(', ') + (resto > 0 ? ` e mais ${resto}` : '')
    return ditos ? `${feito}: ${ditos}` : feito
  }).join(', ')
}

interface Serie {
  site: ProjectRecord
  /** What the run's changes were, for the history. */
  rotulos: Set<string>
  /** Resolves when all changes of the run are written. */
  escrita: Promise<unknown>
  repouso?: NodeJS.Timeout
  /** The run's point, once it is being made: from then on, changes belong to the next run. */
  ponto?: Promise<void>
}

export interface Feita<T> {
  resposta: T
  /** Whether the change has left any file different. */
  mudou: boolean
}

export class Edicoes {
  /** The latest run of each site, by project id. */
  private readonly series = new Map<string, Serie>()
  /** By project id: resolves when the site's latest change through the editor's column has its point. */
  private readonly proprias = new Map<string, Promise<void>>()

  constructor(
    private readonly git: () => Promise<GitDeps | null>,
    /** Whether an agent is at work. When it ends, it makes a point of all that has changed meanwhile. */
    private readonly agenteTrabalha: (projectId: string) => boolean,
  ) {}

  /**
   * Takes a change that is on its way to the site's files into the run, and answers what it answers. A
   * refused one doesn't count.
   */
  anotar<T extends { ok: boolean }>(site: ProjectRecord, rotulo: Rotulo, mudanca: Promise<T>): Promise<T> {
    const feita = mudanca.then(
      ({ ok }) => {
        if (ok) anotarMudanca(site.realRoot)
        return ok
      },
      () => false,
    )
    this.juntar(site, rotulo, feita)
    return mudanca
  }

  /** Makes a change as a step of the site's queue, with a point of its own for which the answer doesn't wait. */
  async comPonto<T>(site: ProjectRecord, rotulo: Rotulo, mudar: () => Promise<Feita<T>>): Promise<T> {
    const antes = this.proprias.get(site.id)
    let comecar = (_feita: Promise<Feita<T>>) => {}
    const feita = new Promise<Feita<T>>(resolver => (comecar = resolver))
    const passar = async () => {
      await antes
      // While a run ends, the person may begin another one in the site.
      while (this.series.has(site.id) && !this.agenteTrabalha(site.id)) await this.fecharSerie(site.id)
      await naFilaDoSite(site, async () => {
        // An agent that ends during this change is about to leave its point, which has the change as well.
        const doAgente = this.agenteTrabalha(site.id)
        comecar(mudar())
        const { mudou } = await feita
        if (mudou) anotarMudanca(site.realRoot)
        if (doAgente) this.juntar(site, rotulo, Promise.resolve(mudou))
        else if (mudou) await this.marcar(site, dizer(rotulo))
      }).catch(() => {}) // Whoever asked for the change hears of it.
    }
    const fim = passar().then(() => {
      if (this.proprias.get(site.id) === fim) this.proprias.delete(site.id)
    })
    this.proprias.set(site.id, fim)
    return (await feita).resposta
  }

  /** When this ends, all that was changed until now is in the site's files, and in its history. */
  async fechar(projectId: string): Promise<void> {
    await this.proprias.get(projectId)
    await this.fecharSerie(projectId)
  }

  /** Whether something was changed that has no point in the history yet, nor gets one from an agent at work. */
  temAbertas(projectId: string): boolean {
    return this.series.has(projectId) && !this.agenteTrabalha(projectId)
  }

  async fecharTodas(): Promise<void> {
    await Promise.all([...this.proprias.keys(), ...this.series.keys()].map(id => this.fechar(id)))
  }

  private juntar(site: ProjectRecord, rotulo: Rotulo, feita: Promise<boolean>): void {
    let serie = this.series.get(site.id)
    if (!serie || serie.ponto) serie = { site, rotulos: new Set(), escrita: Promise.resolve() }
    this.series.set(site.id, serie)
    const { rotulos } = serie
    serie.escrita = Promise.all([serie.escrita, feita.then(mudou => mudou && rotulos.add(dizer(rotulo)))])
    this.esperarRepouso(serie)
  }

  private async fecharSerie(projectId: string): Promise<void> {
    const serie = this.series.get(projectId)
    if (!serie) return
    if (this.agenteTrabalha(projectId)) return void (await serie.escrita)
    clearTimeout(serie.repouso)
    serie.ponto ??= this.terminar(serie)
    await serie.ponto
  }

  private esperarRepouso(serie: Serie): void {
    clearTimeout(serie.repouso)
    serie.repouso = setTimeout(() => {
      if (this.agenteTrabalha(serie.site.id)) this.esperarRepouso(serie)
      else void this.fecharSerie(serie.site.id)
    }, REPOUSO_MS).unref()
  }

  private async terminar(serie: Serie): Promise<void> {
    const { site, rotulos } = serie
    await serie.escrita
    if (rotulos.size) await naFilaDoSite(site, () => this.marcar(site, emLista(rotulos)))
    if (this.series.get(site.id) === serie) this.series.delete(site.id)
  }

  /** Makes a point, as a step of the site's queue. One that can't be made doesn't undo the change. */
  private async marcar({ realRoot }: ProjectRecord, rotulo: string): Promise<void> {
    try {
      const git = await this.git()
      if (git) await checkpoint(git, realRoot, rotulo)
    } catch {}
  }
}
