// What the person changes in a site by hand is in its history as well. A run of quick changes becomes one point. It's made
// when they rest, and always before whatever follows it: who is about to change the site, to publish it or to tell its
// history ends the run first. A change that is to have a point of its own ends the run before it and after it:
//
//   await edicoes.fechar(site.id)
//   const feita = await edicoes.anotar(site, 'estilo alterado', editar(site))
//   await edicoes.fechar(site.id)
import { checkpoint, type GitDeps } from '../git/git'
import { naFilaDoSite } from '../projetos/fila'
import type { ProjectRecord } from '../projetos/projeto'

const REPOUSO_MS = 10_000

interface Serie {
  site: ProjectRecord
  /** What its changes were, for the history. */
  rotulos: Set<string>
  /** The end of all of them. */
  escrita: Promise<unknown>
  repouso?: NodeJS.Timeout
  /** From now on, changes belong to the next run. */
  ponto?: Promise<void>
}

export class Edicoes {
  /** The latest run of each site, by project id. */
  private readonly series = new Map<string, Serie>()

  constructor(
    private readonly git: () => Promise<GitDeps | null>,
    /** An agent at work leaves a point of its own when it ends, with all that has changed meanwhile. */
    private readonly agenteTrabalha: (projectId: string) => boolean,
  ) {}

  /** Takes a change into the run that is on its way to the site's files, and answers it. A refused one doesn't count. */
  anotar<T extends { ok: boolean }>(site: ProjectRecord, rotulo: string, mudanca: Promise<T>): Promise<T> {
    let serie = this.series.get(site.id)
    if (!serie || serie.ponto) serie = { site, rotulos: new Set(), escrita: Promise.resolve() }
    this.series.set(site.id, serie)
    const { rotulos } = serie
    const feita = mudanca.then(
      ({ ok }) => ok && rotulos.add(rotulo),
      () => {},
    )
    serie.escrita = Promise.all([serie.escrita, feita])
    this.esperarRepouso(serie)
    return mudanca
  }

  /** Ends the site's run. When this ends all of it is in the site's files, and its point in the history. */
  async fechar(projectId: string): Promise<void> {
    const serie = this.series.get(projectId)
    if (!serie) return
    if (this.agenteTrabalha(projectId)) return void (await serie.escrita)
    clearTimeout(serie.repouso)
    serie.ponto ??= this.marcar(serie)
    await serie.ponto
  }

  async fecharTodas(): Promise<void> {
    await Promise.all([...this.series.keys()].map(id => this.fechar(id)))
  }

  private esperarRepouso(serie: Serie): void {
    clearTimeout(serie.repouso)
    serie.repouso = setTimeout(() => {
      if (this.agenteTrabalha(serie.site.id)) this.esperarRepouso(serie)
      else void this.fechar(serie.site.id)
    }, REPOUSO_MS).unref()
  }

  private async marcar(serie: Serie): Promise<void> {
    const { site, rotulos } = serie
    await serie.escrita
    const git = await this.git()
    if (git && rotulos.size)
      await naFilaDoSite(site, () => checkpoint(git, site.realRoot, [...rotulos].join(', '))).catch(() => {})
    if (this.series.get(site.id) === serie) this.series.delete(site.id)
  }
}
