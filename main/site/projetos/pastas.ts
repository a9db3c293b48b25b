// Where everything of a site lies. Each site has one project folder with four things in it:
//
//   Loja/Loja               the official folder: the site as published on this machine
//   Loja/Loja - Copy        the working copy, in which the agent and every tool write
//   Loja/mivo essentials    what the application keeps about the site, never published
//   Loja/CLAUDE.md          the project memory, out of the agent's reach
import { mkdir, readdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { pastasDaPessoa } from '../../aplicativo/maquina/pastas'
import { DE_GERENCIADORES, DO_PLAYWRIGHT, PASTA_NA_COPIA } from '../../base/disco/arvore'
import { estaEm, realpathOuMesmo } from '../../base/disco/caminhos'

export const SUFIXO_COPIA = ' - Copy'
export const ESSENCIAIS = 'mivo essentials'
export const ARQUIVO_MEMORIA = 'CLAUDE.md'
const SUBPASTAS_ESSENCIAIS = ['referencias', 'estudos', 'instantaneos', 'releases']

/** What lies in a site's files for Mivo, its tools and file managers: never published, kept in a snapshot or deleted, at any depth. */
export const NAO_PUBLICAR: ReadonlySet<string> = new Set([
  ...['.git', '.mivo', '.claude', ESSENCIAIS, ARQUIVO_MEMORIA, PASTA_NA_COPIA, DO_PLAYWRIGHT],
  ...DE_GERENCIADORES,
])

/** Holds the shared memory of all sites, beside the project folders. */
export const PASTA_ACERVO = 'mivo acervo'

const MAX_NOME = 80
/** What some system refuses in a name, and ";": on Windows it would keep npm from finding the programs of the site. */
const PROIBIDOS = /[\\/:*?"<>|;]/g
/** Names that Windows gives to devices, whatever their case. */
const DISPOSITIVOS = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])$/i
/** On a Mac, a folder of such a name is a program or a document: to open it is to run what lies in it. */
const PACOTES = /\.(app|band|bundle|download|framework|key|numbers|pages|pkg|plugin|rtfd|workflow)$/i
/** A site of one of these names would share a place with the application's own files. */
const NOSSOS = [ESSENCIAIS, ARQUIVO_MEMORIA, PASTA_ACERVO].map(nome => nome.toLowerCase())

/** A site's name as a folder name that every system accepts. */
export function nomeDePasta(nome: string): string {
  const limpo = nome
    .normalize('NFC')
    .replace(/[\u0000-\u001f]/g, '')
    .replace(PROIBIDOS, '-')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/[. ]+$/, '')
    .slice(0, MAX_NOME)
    .replace(/[. \ud800-\udbff]+$/, '') // The cut may have left a dot, a blank or half a letter at the end.
  if (limpo === '') return 'site'
  const ocupado = DISPOSITIVOS.test(limpo) || PACOTES.test(limpo) || NOSSOS.includes(limpo.toLowerCase())
  return ocupado ? `${limpo}-site` : limpo
}

/** Where the folders of a new site belong. */
export function caminhos(pastaDoProjeto: string, nome: string) {
  const oficial = join(pastaDoProjeto, nomeDePasta(nome))
  return { oficial, copia: oficial + SUFIXO_COPIA, essenciais: join(pastaDoProjeto, ESSENCIAIS) }
}

/** What Mivo knows of a site, in the site's own essentials. It is written as soon as the site is in the list, and stays. */
export const REGISTRO = 'site.json'

/** The essentials folder beside a working copy: every stored file about a site is found this way. */
export const essenciaisDaCopia = (copia: string): string => join(dirname(copia), ESSENCIAIS)

export async function garantirEsqueleto(essenciais: string): Promise<void> {
  for (const pasta of SUBPASTAS_ESSENCIAIS) await mkdir(join(essenciais, pasta), { recursive: true })
}

/**
 * The person's home, their desktop, documents or downloads are never a site, nor is a folder around one of them: all that
 * lies there, keys and tax papers included, would be copied to where the agent reads.
 */
export async function temTudoDaPessoa(pasta: string): Promise<boolean> {
  const [aqui = '', ...dela] = await Promise.all([pasta, ...pastasDaPessoa()].map(realpathOuMesmo))
  return dela.some(outra => estaEm(outra, aqui))
}

/** Whether a project folder is taken, be it by a site that the registry has forgotten. */
export const temCopia = (pastaDoProjeto: string): Promise<boolean> =>
  readdir(pastaDoProjeto).then(
    nomes => nomes.some(nome => nome.endsWith(SUFIXO_COPIA)),
    () => false,
  )

/** A path as the person may see it, with their home folder as "~". */
export function toDisplayPath(caminho: string, home: string): string {
  const resto = caminho.slice(home.length)
  const dentro = caminho.toLowerCase().startsWith(home.toLowerCase()) && /^([\\/]|$)/.test(resto)
  return home && dentro ? `~${resto}` : caminho
}
