// What a host has where the files of a new site are to go, and so in which order they can be put there while people visit.
import { basename } from 'node:path'
import type { Client, FileInfo } from 'basic-ftp'
import type { PastaNoHost } from './ftp'

export const PRIMEIRA_PAGINA = 'index.html'
/** What visitors ask for first, and what says how they are answered. */
export const PAGINA = /\.(html?|php|htaccess)$/i

/** Hosts that don't list all of a folder list at least so much. */
const LISTA_LONGA = 1_000

/** The place of one new file, or of a whole folder that the host doesn't have yet. */
export interface Vaga {
  rel: string
  vez: number
  /** Whether the host has something there, and its size. */
  existe: boolean
  tamanho: number | undefined
  /** Whether the new one can be put there in one step. Unless both are files, the old one has to make room first. */
  direta: boolean
  /** The old file on this machine, for the case that it has to be put back. */
  copia?: string
  /** Whether the old one has made room, and whether the new one is in place. */
  saiu?: boolean
  entrou?: boolean
}

/** Pages come after what they load, what changes comes after what is new, and the first page last. */
const vezDe = (rel: string, pagina: boolean, { existe, direta }: Pick<Vaga, 'existe' | 'direta'>) =>
  rel === PRIMEIRA_PAGINA ? 5 : direta ? Number(pagina) * 2 + Number(existe) : 4

/** Those that can be filled side by side, in their order. */
export const porVez = (vagas: readonly Vaga[]): Vaga[][] =>
  [0, 1, 2, 3, 4, 5].map(vez => vagas.filter(vaga => vaga.vez === vez))

/** The folders on the way to these files, each after the one around it. */
export const pastasDe = (arquivos: readonly string[]): Set<string> =>
  new Set(arquivos.flatMap(rel => [...rel.matchAll(/\//g)].map(({ index }) => rel.slice(0, index))))

export const relDe = (pasta: string, nome: string): string => (pasta ? `${pasta}/${nome}` : nome)

/** What each folder of a site holds: the names, and whether they are folders. */
export function nomesPorPasta(arquivos: readonly string[]): Map<string, Map<string, boolean>> {
  const pastas = new Map([['', new Map<string, boolean>()]])
  const anotar = (rel: string, ehPasta: boolean) =>
    pastas.get(rel.slice(0, Math.max(rel.lastIndexOf('/'), 0)))!.set(basename(rel), ehPasta)
  for (const pasta of pastasDe(arquivos)) {
    pastas.set(pasta, new Map())
    anotar(pasta, true)
  }
  for (const rel of arquivos) anotar(rel, false)
  return pastas
}

/**
 * Finds the places of these files, and lists the folders that the host has already. `anteriores` are the files that it is
 * thought to have.
 */
export async function acharVagas(
  host: PastaNoHost,
  arquivos: readonly string[],
  anteriores?: readonly string[],
): Promise<{ vagas: Vaga[]; listas: Map<string, FileInfo[]> }> {
  const pastas = nomesPorPasta(arquivos)
  const comPaginas = pastasDe(arquivos.filter(rel => PAGINA.test(rel)))
  const conhecidos = anteriores && new Set([...anteriores, ...pastasDe(anteriores)])
  const vagas: Vaga[] = []
  const listas = new Map<string, FileInfo[]>()

  /** Answers the folders in this one that the host may have too. */
  const olhar = async ({ rel: pasta, listada }: { rel: string; listada: boolean }, linha: Client) => {
    const lista = await host.listarPropria(pasta, linha)
    if (!lista) {
      const como = { existe: listada, direta: !listada }
      vagas.push({ rel: pasta, vez: vezDe(pasta, comPaginas.has(pasta), como), tamanho: undefined, ...como })
      return []
    }
    const la = new Map(lista.map(um => [um.name, um]))
    const semCaixa = new Set(lista.map(({ name }) => name.toLowerCase()))
    /** Hosts don't list all that they have, and to some "Foto.jpg" is "foto.jpg". */
    const podeHaver = (nome: string) =>
      nome.startsWith('.') ||
      semCaixa.has(nome.toLowerCase()) ||
      (conhecidos ? conhecidos.has(relDe(pasta, nome)) : lista.length >= LISTA_LONGA)
    const ehPastaLa = (nome: string) => la.get(nome)?.isDirectory ?? podeHaver(nome)
    const temPastas = [...pastas.get(pasta)!].some(([nome, ehPasta]) => ehPasta && ehPastaLa(nome))
    const links = temPastas ? await host.linksAqui(linha) : new Set()
    const abaixo: { rel: string; listada: boolean }[] = []
    const achadas: Vaga[] = []
    for (const [nome, ehPasta] of pastas.get(pasta)!) {
      const rel = relDe(pasta, nome)
      const velho = la.get(nome)
      if (ehPasta && ehPastaLa(nome) && !links.has(nome)) {
        abaixo.push({ rel, listada: !!velho })
        continue
      }
      const tamanho =
        velho?.size ?? (!ehPasta && podeHaver(nome) ? await host.tamanho(rel, linha) : undefined)
      const existe = !!velho || tamanho !== undefined
      const como = { existe, direta: !existe || (!ehPasta && velho?.isFile !== false) }
      const pagina = ehPasta ? comPaginas.has(rel) : PAGINA.test(nome)
      achadas.push({ rel, vez: vezDe(rel, pagina, como), tamanho, ...como })
    }
    listas.set(pasta, lista)
    vagas.push(...achadas)
    return abaixo
  }

  for (let nivel = [{ rel: '', listada: true }]; nivel.length; ) {
    const abaixo: typeof nivel = []
    await host.comCada(nivel, async (pasta, linha) => abaixo.push(...(await olhar(pasta, linha))))
    nivel = abaixo
  }
  return { vagas, listas }
}
