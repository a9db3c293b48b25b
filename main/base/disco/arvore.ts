// Folder trees, walked and copied the same way everywhere: links are told of and never followed.
import { randomUUID } from 'node:crypto'
import { constants, type Dirent, lstatSync, readdirSync, type Stats } from 'node:fs'
import { copyFile, lstat, mkdir, readdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { composto } from './caminhos'
import { insistir, mover } from './insistir'

/** What file managers leave in the folders that they have shown. No site has such files of its own. */
export const DE_GERENCIADORES = ['.DS_Store', 'Thumbs.db', 'desktop.ini']

/** Where the agent's browser leaves its pictures of a site. */
export const DO_PLAYWRIGHT = '.playwright-mcp'

/** In the root of a site: here the agent leaves the pages that it draws for the Studio, until Mivo takes them out. */
export const PASTA_NA_COPIA = 'mivo-estudos'

export interface Entrada {
  nome: string
  /** Relative to the root of the walk, with "/" on every system. */
  rel: string
  caminho: string
  tipo: 'arquivo' | 'pasta' | 'atalho'
}

export interface Passeio {
  /** Files and folders left out by name, at any depth, with everything below them. */
  pular?: ReadonlySet<string>
  /** How many folders below the root are still read; the root itself is 0. */
  fundo?: number
  /** A folder that can't be read ends the walk with its error, instead of counting as empty. */
  exigente?: boolean
}

/** Where an entry of a folder lies; null for one that doesn't count. */
function achar(aqui: string, rel: string, entrada: Dirent, pular?: ReadonlySet<string>) {
  const nome = composto(entrada.name)
  // On the disks of other systems, macOS keeps the labels and the like of a file "x" beside it, in "._x".
  if (nome.startsWith('._')) return null
  // Where letter case doesn't count, ".GIT" is the repository as well, and a strange one can make git run
  // programs.
  if (pular?.has(nome) || (pular?.has('.git') && nome.toLowerCase() === '.git')) return null
  return { nome, rel: rel ? `${rel}/${nome}` : nome, caminho: join(aqui, entrada.name) }
}

function tipoDe(coisa: Dirent | Stats): Entrada['tipo'] | null {
  if (coisa.isSymbolicLink()) return 'atalho'
  if (coisa.isFile()) return 'arquivo'
  return coisa.isDirectory() ? 'pasta' : null
}

/** Depth first, a folder before what it holds, in the order in which the file system gives them. */
export async function* andar(aqui: string, passeio: Passeio = {}, rel = ''): AsyncGenerator<Entrada> {
  const { pular, fundo = Number.POSITIVE_INFINITY, exigente = false } = passeio
  const entradas = await readdir(aqui, { withFileTypes: true }).catch(erro => {
    if (exigente) throw erro
    return []
  })
  for (const entrada of entradas) {
    const achada = achar(aqui, rel, entrada, pular)
    if (!achada) continue
    // Windows also lists files as links that a sync client fetches only when they are read.
    const tipo = tipoDe(entrada.isSymbolicLink() ? await lstat(achada.caminho).catch(() => entrada) : entrada)
    if (tipo) yield { ...achada, tipo }
    if (tipo === 'pasta' && fundo > 0)
      yield* andar(achada.caminho, { pular, fundo: fundo - 1, exigente }, achada.rel)
  }
}

/** As `andar`, through everything and all at once: for a thread that may wait for the disk. */
export function* andarJa(aqui: string, pular: ReadonlySet<string>, rel = ''): Generator<Entrada> {
  for (const entrada of readdirSync(aqui, { withFileTypes: true })) {
    const achada = achar(aqui, rel, entrada, pular)
    if (!achada) continue
    const tipo = tipoDe(entrada.isSymbolicLink() ? lstatSync(achada.caminho) : entrada)
    if (tipo) yield { ...achada, tipo }
    if (tipo === 'pasta') yield* andarJa(achada.caminho, pular, achada.rel)
  }
}

/** Every file below a folder. Fails when a part can't be read: a copy made from the list would lack it. */
export async function arquivosEm(raiz: string, pular: Iterable<string>): Promise<string[]> {
  const arquivos: string[] = []
  for await (const { rel, tipo } of andar(raiz, { pular: new Set(pular), exigente: true }))
    if (tipo === 'arquivo') arquivos.push(rel)
  return arquivos
}

/** Copies a file into a folder that is still being filled, and makes the folders on its way. */
export const copiarParaNova = (de: string, para: string): Promise<void> =>
  insistir(async () => {
    await mkdir(dirname(para), { recursive: true })
    await copyFile(de, para, constants.COPYFILE_FICLONE)
  })

/**
 * Puts a copy in place in one step, making its folder: whoever reads it sees the old file or the new one, and a link
 * that stands there is replaced instead of written through.
 */
export async function copiarArquivo(de: string, para: string): Promise<void> {
  const pasta = dirname(para)
  const novo = join(pasta, `.mivo-${randomUUID()}`)
  await mkdir(pasta, { recursive: true })
  try {
    await insistir(() => copyFile(de, novo, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE))
    await mover(novo, para)
  } catch (erro) {
    await rm(novo, { force: true }).catch(() => {})
    throw erro
  }
}
