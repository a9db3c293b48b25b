// What Mivo knows of a site lies in the list of sites, and again among the site's own essentials: a list can be lost, and
// a site that the person has removed from it can come back.
import { randomUUID } from 'node:crypto'
import { readdir, stat } from 'node:fs/promises'
import { basename, dirname, join, normalize } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { logico } from '../../../shared/leitores'
import { comBarras, ehPasta, ehPastaMesmo, existe } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { reconhecer } from '../servidor/exame'
import { acharSite } from './importacao'
import { lugares } from './lugares'
import { marcaDe } from './nascendo'
import { ESSENCIAIS, essenciaisDaCopia, REGISTRO, SUFIXO_COPIA } from './pastas'
import type { Lugar, ProjectRecord } from './projeto'

const texto = (v: unknown) => typeof v === 'string'
const talvez = (v: unknown) => v === undefined || texto(v)
const ehLugar = (v: unknown): v is Lugar => texto(Object(v).root) && texto(Object(v).realRoot)

function ehRecord(v: unknown): v is ProjectRecord {
  const { id, name, createdAt, fingerprint, tipo, origem, liberado, ...textos } = Object(v)
  return (
    [id, name, createdAt].every(texto) &&
    ehLugar(v) &&
    typeof fingerprint === 'object' &&
    fingerprint !== null &&
    [undefined, 'vite', 'estatico'].includes(tipo) &&
    [undefined, true, false].includes(liberado) &&
    [textos.logo, textos.entrada, textos.autor, textos.pasta, textos.importadoDe].every(talvez) &&
    (origem === undefined || ehLugar(origem))
  )
}

/** A record with each of its paths written in another way. */
function comCaminhos(record: ProjectRecord, escrever: (caminho: string) => string): ProjectRecord {
  const lugar = ({ root, realRoot }: Lugar) => ({ root: escrever(root), realRoot: escrever(realRoot) })
  const { origem, importadoDe, pasta } = record
  return {
    ...record,
    ...lugar(record),
    ...(origem && { origem: lugar(origem) }),
    ...(importadoDe && { importadoDe: escrever(importadoDe) }),
    ...(pasta && { pasta: escrever(pasta) }),
  }
}

export const paraGuardar = (record: ProjectRecord) => comCaminhos(record, comBarras)

/** Throws for what isn't even a list: a change would put one in its place. */
export function lerRecords(lidos: unknown = []): ProjectRecord[] {
  if (!Array.isArray(lidos)) throw new Error('devia ser uma lista')
  return lidos.filter(ehRecord).map(record => comCaminhos(record, normalize))
}

interface NaPasta {
  site?: ProjectRecord
  /**
   * The person has removed the site from the list. Earlier versions wrote this file when a site was removed, and only then, but
   * left it as it was when the site came back: theirs don't say.
   */
  removido?: boolean
}

interface Achado extends NaPasta {
  site: ProjectRecord
  /** The folder had another name when this was written: the person has renamed it, or copied it as a whole. */
  deOutra: boolean
}

const FORMATO = json<NaPasta>(
  lido => {
    const { projects, removido } = Object(lido)
    return { site: lerRecords(projects)[0], removido: logico(removido) }
  },
  {
    embrulhar: ({ site, removido }) => ({ version: 1, projects: site ? [paraGuardar(site)] : [], removido }),
  },
)

const arquivo = (essenciais: string) => new Arquivo(join(essenciais, REGISTRO), FORMATO, { privado: true })

/** Never fails: the list has it all as well. */
export async function anotarNaPasta(site: ProjectRecord, removido = false): Promise<void> {
  const essenciais = essenciaisDaCopia(site.root)
  const novo = { site, removido }
  if (await ehPasta(essenciais))
    await arquivo(essenciais)
      .mudar(atual => (isDeepStrictEqual(atual, novo) ? atual : novo))
      .catch(() => {})
}

/** A site as its project folder tells of it, wherever that lies by now. */
export async function lerDaPasta(pasta: string): Promise<Achado | null> {
  const { site, removido } = await arquivo(join(pasta, ESSENCIAIS)).ler()
  if (!site?.origem) return null
  const copia = join(pasta, basename(site.root))
  const oficial = join(pasta, basename(site.origem.root))
  if (!(await ehPastaMesmo(copia)) || !(await ehPastaMesmo(oficial))) return null
  const achado = { ...site, ...(await lugares(pasta, copia, oficial)) }
  // Whoever sends somebody a whole project folder can have written anything into it, but not what this disk numbers it.
  const { ino } = achado.fingerprint
  if (!ino || ino !== site.fingerprint.ino) achado.liberado = false
  return { site: achado, removido, deOutra: basename(dirname(site.root)) !== basename(pasta) }
}

/** A site of which nothing but its files is left. */
async function reconstruir(pasta: string): Promise<ProjectRecord | null> {
  const nomes = await readdir(pasta)
  const nome = nomes.find(nome => nomes.includes(nome + SUFIXO_COPIA))
  if (!nome || !nomes.includes(ESSENCIAIS) || (await existe(marcaDe(pasta)))) return null
  const [oficial, copia] = [join(pasta, nome), join(pasta, nome + SUFIXO_COPIA)]
  if (!(await ehPastaMesmo(copia)) || !(await ehPastaMesmo(oficial))) return null
  const { pagina = 'index.html' } = (await acharSite(copia)) ?? {}
  const { tipo } = await reconhecer({ raiz: copia, pagina, profundidade: 0 })
  return {
    id: randomUUID(),
    name: nome,
    createdAt: (await stat(copia)).birthtime.toISOString(),
    ...(await lugares(pasta, copia, oficial)),
    tipo,
    ...(pagina !== 'index.html' && { entrada: pagina }),
    liberado: false,
  }
}

/** All sites that lie in the folder of sites, also those that the person has removed from the list. */
export async function procurarNasPastas(): Promise<Achado[]> {
  const projetos = emDados('projetos')
  const achados: Achado[] = []
  for (const nome of await readdir(projetos).catch(() => [])) {
    const pasta = join(projetos, nome)
    if (!(await ehPastaMesmo(pasta))) continue
    const achado = await lerDaPasta(pasta).catch(() => null)
    const site = achado ? null : await reconstruir(pasta).catch(() => null)
    if (achado) achados.push(achado)
    if (site) achados.push({ site, removido: false, deOutra: false })
  }
  // Of several folders that tell of the same site, only one is the site's, and the last one to be put into the map counts.
  const porUltimo = achados.sort(
    (a, b) =>
      Number(b.deOutra) - Number(a.deOutra) || Number(b.removido !== false) - Number(a.removido !== false),
  )
  return [...new Map(porUltimo.map(achado => [achado.site.id, achado])).values()]
}
