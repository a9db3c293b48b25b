// The parts in which a new site is put in place at a host: what is there now decides which ones these are, and in which
// order they can come while people visit.
import { basename } from 'node:path'
import type { Client, FileInfo } from 'basic-ftp'
import type { PastaNoHost } from './ftp'

export const PRIMEIRA_PAGINA = 'index.html'
/** What hosts may show before that one. */
export const ENTRADA = /(?:^|\/)(?:index|default)\.\w+$/i
/** What visitors ask for first, and what says how they are answered. */
export const PAGINA = /\.(html?|php|htaccess)$/i

/** Stands for the size of a folder. */
export const PASTA = -1

/** Hosts that don't list all of a folder list at least so much. */
export const LISTA_LONGA = 1_000

/** What is put in place in one go: a file, or a whole folder that the host doesn't have yet. */
export interface Parte {
  rel: string
  vez: number
  /** Whether the host has something of this name, and its size. */
  existe: boolean
  tamanho: number | undefined
  /** Whether that can be replaced in one step. Unless both are files, the old one has to make room first. */
  direta: boolean
  /** The old file on this machine, for the case that it has to be put back. */
  copia?: string
  /** Whether the old one has made room, and whether the new one is in place. */
  saiu?: boolean
  entrou?: boolean
}

/** Those that can come side by side, in their order. */
export const porVez = (partes: readonly Parte[]): Parte[][] =>
  [0, 1, 2, 3, 4, 5].map(vez => partes.filter(parte => parte.vez === vez))

/** The folders on the way to these files, each after the one around it. */
export const pastasDe = (arquivos: readonly string[]): Set<string> =>
  new Set(arquivos.flatMap(rel => [...rel.matchAll(/\//g)].map(({ index }) => rel.slice(0, index))))

export const pastaDe = (rel: string): string => rel.slice(0, Math.max(rel.lastIndexOf('/'), 0))

export const relDe = (pasta: string, nome: string): string => (pasta ? `${pasta}/${nome}` : nome)

/** What each folder of a site holds: the names, and whether they are folders. */
export function nomesPorPasta(arquivos: readonly string[]): Map<string, Map<string, boolean>> {
  const pastas = new Map([['', new Map<string, boolean>()]])
  const anotar = (rel: string, ehPasta: boolean) => pastas.get(pastaDe(rel))!.set(basename(rel), ehPasta)
  for (const pasta of pastasDe(arquivos)) {
    pastas.set(pasta, new Map())
    anotar(pasta, true)
  }
  for (const rel of arquivos) anotar(rel, false)
  return pastas
}

/**
 * Sees in which parts these files can come, and lists the folders that the host has already. `anteriores` are the files that
 * it is known to have, if any are.
 */
export async function verPartes(
  host: PastaNoHost,
  arquivos: readonly string[],
  anteriores: readonly string[] = [],
): Promise<{ partes: Parte[]; listas: Map<string, FileInfo[]> }> {
  const pastas = nomesPorPasta(arquivos)
  const comPaginas = pastasDe(arquivos.filter(rel => PAGINA.test(rel)))
  const conhecidos = new Set([...anteriores, ...pastasDe(anteriores)])
  const partes = new Map<string, Parte>()
  const listas = new Map<string, FileInfo[]>()

  const anotar = (rel: string, existe: boolean, direta: boolean, tamanho?: number) => {
    const pagina = PAGINA.test(rel) || comPaginas.has(rel)
    // Pages come after what they load, what changes comes after what is new, and the first page last.
    const vez = rel === PRIMEIRA_PAGINA ? 5 : direta ? Number(pagina) * 2 + Number(existe) : 4
    partes.set(rel, { rel, vez, existe, tamanho, direta })
  }

  /** Answers the folders in this one that the host may have too. */
  const olhar = async ({ rel: pasta, listada }: { rel: string; listada: boolean }, linha: Client) => {
    const lista = await host.listarPropria(pasta, linha)
    if (!lista) {
      anotar(pasta, listada, !listada)
      return []
    }
    listas.set(pasta, lista)
    const la = new Map(lista.map(um => [um.name, um]))
    const semCaixa = new Set(lista.map(({ name }) => name.toLowerCase()))
    /** Hosts don't list all that they have, and to some "Foto.jpg" is "foto.jpg". */
    const podeHaver = (nome: string) =>
      nome.startsWith('.') ||
      semCaixa.has(nome.toLowerCase()) ||
      (conhecidos.size ? conhecidos.has(relDe(pasta, nome)) : lista.length >= LISTA_LONGA)

    const nomes = [...pastas.get(pasta)!]
    const comuns = new Set(
      nomes
        .filter(([nome, ehPasta]) => ehPasta && (la.get(nome)?.isDirectory ?? podeHaver(nome)))
        .map(([nome]) => nome),
    )
    if (comuns.size) for (const link of await host.linksAqui(linha)) comuns.delete(link)
    for (const [nome, ehPasta] of nomes) {
      if (comuns.has(nome)) continue
      const rel = relDe(pasta, nome)
      const velho = la.get(nome)
      const procurar = !velho && !ehPasta && podeHaver(nome)
      const tamanho = procurar ? await host.tamanho(rel, linha) : velho?.size
      const existe = !!velho || tamanho !== undefined
      anotar(rel, existe, !existe || (!ehPasta && velho?.isFile !== false), tamanho)
    }
    return [...comuns].map(nome => ({ rel: relDe(pasta, nome), listada: la.has(nome) }))
  }

  for (let nivel = [{ rel: '', listada: true }]; nivel.length; ) {
    const abaixo: typeof nivel = []
    await host.comCada(nivel, async (pasta, linha) => abaixo.push(...(await olhar(pasta, linha))))
    nivel = abaixo
  }
  return { partes: [...partes.values()], listas }
}
