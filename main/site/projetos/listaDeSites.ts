// The registry of all sites. Whoever works in a site's files asks `verify` first and stays under the `realRoot` that it
// answers: that is what keeps a folder swapped behind the application's back from widening what the agent may reach.
import { randomUUID } from 'node:crypto'
import { mkdir, realpath } from 'node:fs/promises'
import { basename, dirname, join, relative, sep } from 'node:path'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { composto, ehPasta, estaEm, realpathOuMesmo } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { Arquivo, apagarTudo, json } from '../../base/disco/disco'
import { Lembrado } from '../../base/disco/lembrado'
import { trazProgramas } from '../servidor/programas'
import { encerrarSite } from './encerrar'
import { naFilaDoSite } from './fila'
import { lerLogo } from './logos'
import { conferir, lugares, reencontrar } from './lugares'
import { estaArrumado, migrar, pastaEmVolta } from './migracao'
import { anotarNaPasta, lerDaPasta, lerRecords, paraGuardar, procurarNasPastas } from './naPasta'
import { criarMarcada, desmarcar } from './nascendo'
import {
  caminhos,
  essenciaisDaCopia,
  garantirEsqueleto,
  nomeDePasta,
  temCopia,
  toDisplayPath,
} from './pastas'
import { CopiaAusenteError, type Copiar, type ProjectRecord, UnknownProjectError } from './projeto'

const MAX_PASTAS = 200

export type Extras = Pick<ProjectRecord, 'tipo' | 'logo' | 'entrada' | 'autor'>

interface NovoSite {
  /** The folder that the site comes from. */
  origemRoot: string
  name: string
  copiar: Copiar
  extras?: Extras
  /** Adds to the working copy what the site needs before it is in the list. */
  completar?: (copia: string) => Promise<unknown>
}

const FORMATO = json<readonly ProjectRecord[]>(lido => lerRecords(Object(lido).projects), {
  embrulhar: projects => ({ version: 1, projects: projects.map(paraGuardar) }),
})

const porMaisNovo = (a: ProjectRecord, b: ProjectRecord) =>
  Number(a.createdAt < b.createdAt) - Number(a.createdAt > b.createdAt)

/** The registry without what leads to the sites' files: those are reached through `Sites` alone. */
export type ListaDeSites = Omit<ProjectManifest, 'verify' | 'remover'>

export class ProjectManifest {
  private readonly arquivo: Arquivo<readonly ProjectRecord[]>
  private readonly sites: Lembrado<readonly ProjectRecord[]>
  /** The latest opening of each site in this run, which may be under way. */
  private readonly aberturas = new Map<string, Promise<unknown>>()
  /** Project folders given to a site since start-up, which may still be on its way into the registry. */
  private readonly tomadas = new Set<string>()

  constructor(
    file: string,
    private readonly homedir: string,
  ) {
    this.arquivo = new Arquivo(file, FORMATO, { privado: true, copiaAnterior: true })
    this.sites = new Lembrado([], this.arquivo)
  }

  /** Reads the registry, at the start and whenever another run of the application may have written it. */
  async load(): Promise<void> {
    await this.sites.ler()
    if (!this.arquivo.achado) await this.procurarPerdidos()
  }

  /** Without the registry, or with its older copy, the folders of the sites tell which there are. */
  private async procurarPerdidos(): Promise<void> {
    const achados = await procurarNasPastas()
    if (!achados.length) return
    const removidos = new Set(achados.filter(({ removido }) => removido).map(({ site }) => site.id))
    const perdidos = achados.filter(({ removido }) => removido === false).map(({ site }) => site)
    const juntar = (sites: readonly ProjectRecord[]) => {
      const pastas = sites.map(site => this.pastaDe(site))
      const novos = perdidos.filter(
        ({ id, pasta }) => !pastas.includes(pasta!) && !sites.some(site => site.id === id),
      )
      return [...sites.filter(({ id }) => !removidos.has(id)), ...novos]
    }
    // What the disk refuses stays in memory, and is stored once it can be.
    await this.sites.mudar(juntar).catch(() => {})
  }

  registros(): readonly ProjectRecord[] {
    return this.sites.atual
  }

  resolve(id: string): ProjectRecord {
    const record = this.registros().find(site => site.id === id)
    if (!record) throw new UnknownProjectError()
    return record
  }

  /** The project folder. */
  pastaDe({ pasta, realRoot }: ProjectRecord): string {
    return pasta ?? dirname(realRoot)
  }

  /** The record, once its working copy has proved to be the folder that was registered. */
  async verify(id: string): Promise<ProjectRecord> {
    // A screen asks for all that it shows of a site while the site is still being opened, and waits for that
    // here. Whoever asks for a site that nobody has opened yet opens it by that.
    await (this.aberturas.get(id) ?? this.abrindo(id, this.reconhecer(id)).catch(() => {}))
    const record = this.resolve(id)
    if (!record.origem) throw new CopiaAusenteError()
    await conferir(record)
    return this.resolve(id)
  }

  async toSummary(record: ProjectRecord): Promise<ProjectSummary> {
    const { id, name, createdAt, realRoot, tipo = 'vite', logo, autor } = record
    const displayPath = toDisplayPath(realRoot, this.homedir)
    return { id, name, createdAt, displayPath, tipo, logo: await lerLogo(logo), ...(autor && { autor }) }
  }

  /** Newest first. */
  async list(): Promise<ProjectSummary[]> {
    await this.load()
    const sites: ProjectSummary[] = []
    for (const record of this.registros().toSorted(porMaisNovo)) sites.push(await this.toSummary(record))
    return sites
  }

  /**
   * A new site from a folder that is only read, or from one that already stands where an official folder belongs. Such
   * a folder is taken as it is, unless its project folder is another site's: then it is read like any other.
   */
  async registrarComCopia({ origemRoot, name, copiar, extras, completar }: NovoSite): Promise<ProjectRecord> {
    const escolhida = await realpath(origemRoot)
    if (!(await ehPasta(escolhida))) throw new Error('a raiz do projeto precisa ser uma pasta')
    const pronta = await this.tomarPronta(escolhida, name)
    const pasta = pronta ?? (await this.pastaLivre(name))
    const { oficial, copia, essenciais } = caminhos(pasta, name)
    const id = randomUUID()
    try {
      await garantirEsqueleto(essenciais)
      if (!pronta) await copiar(escolhida, oficial, extras?.tipo)
      await copiar(oficial, copia, extras?.tipo)
      const record: ProjectRecord = {
        id,
        name,
        createdAt: new Date().toISOString(),
        ...(await lugares(pasta, copia, oficial)),
        ...(!pronta && { importadoDe: escolhida }),
        ...extras,
        // What Mivo adds from now on is its own.
        liberado: !(await trazProgramas(copia)),
      }
      await completar?.(record.realRoot)
      await this.sites.mudar(sites => [...sites, record])
      await anotarNaPasta(record)
      await desmarcar(pasta)
      this.aberturas.set(id, Promise.resolve())
      return record
    } catch (erro) {
      // A site that the registry has no room for would be gone at the next start.
      await this.remover(id).catch(() => {})
      // Each new try on a full disk would leave one more copy of the person's folder there.
      if (!pronta)
        await apagarTudo(pasta).then(
          () => desmarcar(pasta),
          () => {},
        )
      this.tomadas.delete(pasta)
      throw erro
    }
  }

  /** Opens a site. One of an earlier version is brought into its project folder. */
  garantirCopia(id: string, copiar: Copiar): Promise<ProjectRecord> {
    const arrumar = async () => {
      const record = this.resolve(id)
      if (estaArrumado(record)) {
        const achado = await this.reconhecer(id)
        await garantirEsqueleto(essenciaisDaCopia(achado.root))
        await anotarNaPasta(achado)
        return achado
      }
      const pasta = record.pasta ?? pastaEmVolta(record) ?? (await this.pastaLivre(record.name))
      // Written down before anything moves: after an interruption, the move goes on into the same folder.
      if (!record.pasta) await this.mudar(id, { pasta })
      await desmarcar(pasta)
      return this.mudar(id, await migrar(record, pasta, copiar))
    }
    return this.abrindo(id, naFilaDoSite(this.resolve(id), arrumar))
  }

  /** The person lets the site's programs run from now on. */
  async liberar(id: string): Promise<void> {
    await this.mudar(id, { liberado: true })
  }

  /** Forgets a site. Its folders are the person's, and stay, with what it takes to bring it back. */
  async remover(id: string): Promise<boolean> {
    const site = this.registros().find(site => site.id === id)
    if (!site) return false
    // Gone from memory at once. Should the registry be lost later, the site's own folder tells that it was removed.
    await this.sites.mudar(sites => sites.filter(site => site.id !== id))
    await anotarNaPasta(site, true)
    return true
  }

  /**
   * Takes a removed site up again where it lies, with its history and its conversation. Null when what the person chose is
   * in no such site.
   */
  async retomar(escolhido: string, mudanca: Extras & { name: string }): Promise<ProjectRecord | null> {
    const [projetos, lugar] = await Promise.all([emDados('projetos'), escolhido].map(realpathOuMesmo))
    if (!projetos || !lugar || lugar === projetos || !estaEm(lugar, projetos)) return null
    const pasta = join(emDados('projetos'), relative(projetos, lugar).split(sep)[0]!)
    const achado = await lerDaPasta(pasta)
    if (!achado || this.registros().some(outro => this.pastaDe(outro) === pasta)) return null
    const { id } = achado.site
    const listado = this.registros().find(outro => outro.id === id)
    // The person may have renamed the folder of a site that is still in the list, if only by a capital letter.
    if (listado && (await realpath(listado.root).catch(() => null)) === listado.realRoot) return null
    // What runs for it would make the old folder anew.
    if (listado) await encerrarSite(id)
    const record = { ...achado.site, ...mudanca }
    await this.sites.mudar(sites => [...sites.filter(outro => outro.id !== id), record])
    await anotarNaPasta(record)
    return record
  }

  /** Whether a project folder belongs to a site, even to one whose files are gone. */
  temDono(pasta: string): boolean {
    const donos = this.registros().flatMap(record => [this.pastaDe(record), record.root])
    return this.tomadas.has(pasta) || donos.includes(pasta)
  }

  /** The project folder around a chosen folder, when that is an official folder that no site has yet. */
  private async tomarPronta(escolhida: string, name: string): Promise<string | null> {
    const emVolta = dirname(escolhida)
    const projetos = emDados('projetos')
    const pasta = join(projetos, basename(emVolta))
    const noLugar =
      dirname(emVolta) === (await realpathOuMesmo(projetos)) &&
      composto(basename(escolhida)) === nomeDePasta(name)
    if (!noLugar || (await temCopia(pasta)) || this.temDono(pasta)) return null
    this.tomadas.add(pasta)
    return pasta
  }

  private async pastaLivre(name: string): Promise<string> {
    const base = join(emDados('projetos'), nomeDePasta(name))
    await mkdir(dirname(base), { recursive: true })
    for (let i = 1; i <= MAX_PASTAS; i++) {
      const pasta = i === 1 ? base : `${base} (${i})`
      if (this.temDono(pasta) || !(await criarMarcada(pasta))) continue
      this.tomadas.add(pasta)
      return pasta
    }
    throw new Error('não consegui criar a pasta do projeto')
  }

  private abrindo(id: string, abertura: Promise<ProjectRecord>): Promise<ProjectRecord> {
    this.aberturas.set(
      id,
      abertura.catch(() => {}),
    )
    return abertura
  }

  /** Takes the folder in a site's place for the site's own, unless the path leads somewhere else by now. */
  private async reconhecer(id: string): Promise<ProjectRecord> {
    const achado = await reencontrar(this.resolve(id), pasta => this.temDono(pasta))
    // A full disk is no reason to refuse the site.
    if (achado) await this.mudar(id, achado).catch(() => {})
    return this.resolve(id)
  }

  /** Changes a record as it is now: it may have changed, or gone, while the caller was waiting. */
  private async mudar(id: string, mudanca: Partial<ProjectRecord>): Promise<ProjectRecord> {
    await this.sites.mudar(sites => sites.map(site => (site.id === id ? { ...site, ...mudanca } : site)))
    await anotarNaPasta(this.resolve(id))
    return this.resolve(id)
  }
}
