// The one way to a site's files. Requests of the page, the agent's own tools and what is typed in the preview come through here,
// so that none of them has to remember that the folder must still be the site's, that one change happens after the other, and
// that what the person has changed by hand comes first. Nothing long happens in a step: whoever uploads, installs or builds takes
// a copy first, or asks afterwards whether the site has changed meanwhile.
import type { GitDeps } from '../base/git/checkpoints'
import { Edicoes, type Feita, type Rotulo } from './editor/edicoes'
import { sairDaEdicao } from './preview/edicao'
import { mudarAoVivo } from './preview/escritas'
import { preview } from './preview/vista'
import { encerrarSite } from './projetos/encerrar'
import { naFilaDoSite } from './projetos/fila'
import type { ProjectManifest } from './projetos/listaDeSites'
import { anotarMudanca, type Versao, versaoDe } from './projetos/mudancas'
import type { ProjectRecord } from './projetos/projeto'

type Passo<T> = (site: ProjectRecord) => T | Promise<T>

export class Sites {
  private readonly edicoes: Edicoes

  constructor(
    private readonly manifest: Pick<ProjectManifest, 'verify' | 'remover'>,
    git: () => Promise<GitDeps | null>,
    private readonly agenteTrabalha: (projectId: string) => boolean,
  ) {
    this.edicoes = new Edicoes(git, agenteTrabalha)
  }

  /**
   * Looks at a site without waiting for anybody, so perhaps at half of a change. What Mivo keeps beside the
   * site's files, such as its settings, is reached in this way too.
   */
  async olhar<T>(projectId: string, passo: Passo<T>): Promise<T> {
    return passo(await this.manifest.verify(projectId))
  }

  /**
   * Takes a turn with a site's files, to copy or publish them as a whole, or to change what no visitor gets: until
   * the step ends, nothing else changes but what the agent or others write.
   */
  async naVez<T>(projectId: string, passo: Passo<T>): Promise<T> {
    const site = await this.manifest.verify(projectId)
    for (;;) {
      await this.fechar(projectId)
      const feito = await naFilaDoSite(site, async () =>
        // The person may have gone on editing while this step waited for its turn.
        this.edicoes.temAbertas(projectId) ? null : { valor: await passo(site) },
      )
      if (feito) return feito.valor
    }
  }

  /** Takes a turn to change what visitors get. */
  mudar<T>(projectId: string, passo: Passo<T>): Promise<T> {
    return this.naVez(projectId, async site => {
      try {
        return await passo(site)
      } finally {
        anotarMudanca(site.realRoot)
      }
    })
  }

  /** Makes a change by hand, which the preview shows and the history names by `rotulo`. */
  editar<T>(projectId: string, rotulo: Rotulo, mudar: (site: ProjectRecord) => Promise<T>): Promise<T> {
    return this.comPonto(projectId, rotulo, site => mudarAoVivo(site, () => mudar(site)))
  }

  /** Makes a change by hand that tells by itself whether it has left any file different. */
  async comPonto<T>(
    projectId: string,
    rotulo: Rotulo,
    mudar: (site: ProjectRecord) => Promise<Feita<T>>,
  ): Promise<T> {
    const site = await this.manifest.verify(projectId)
    return this.edicoes.comPonto(site, rotulo, () => mudar(site))
  }

  /**
   * Takes over what the person has done in the site's own page, after `anterior`. Quick changes in a row get one point in the
   * history; with `jaMostrada` the page shows the change already.
   */
  acompanhar<T extends { ok: boolean }>(
    site: ProjectRecord,
    rotulo: Rotulo,
    anterior: Promise<unknown>,
    mudar: (site: ProjectRecord) => Promise<T>,
    jaMostrada: boolean,
  ): Promise<T> {
    const passar = async () => {
      await anterior
      const atual = await this.manifest.verify(site.id)
      const passo = () => mudarAoVivo(atual, () => mudar(atual), jaMostrada)
      return (await naFilaDoSite(atual, passo)).resposta
    }
    return this.edicoes.anotar(site, rotulo, passar())
  }

  /** When this ends, all that the person has changed by hand until now is in the site's files, and in its history. */
  fechar(projectId: string): Promise<void> {
    return this.edicoes.fechar(projectId)
  }

  fecharTodos(): Promise<void> {
    return this.edicoes.fecharTodas()
  }

  /** Forgets a site and ends all that runs for it. Its folders are the person's and stay. */
  async remover(projectId: string): Promise<boolean> {
    await sairDaEdicao(preview(), projectId)
    await this.fechar(projectId)
    // Gone from the list at once, so that nothing new is started for it meanwhile.
    const [removido] = await Promise.all([this.manifest.remover(projectId), encerrarSite(projectId)])
    return removido
  }

  /**
   * For whoever reads a site's files for longer than a step may take: another answer afterwards means that they may have
   * changed.
   */
  versao(projectId: string): Promise<Versao> {
    return this.naVez(projectId, ({ realRoot }) => ({
      ...versaoDe(realRoot),
      ...(this.agenteTrabalha(projectId) && { comandos: null }),
    }))
  }
}
