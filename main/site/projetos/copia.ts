// Copies of whole folder trees: the person's own folder into a new site, the official folder into the working copy, a
// template into an empty site. What already stands at the destination is never replaced, and a copy that fails leaves
// nothing of itself behind.
import fs from 'node:fs/promises'
import { dirname, join, posix } from 'node:path'
import { DE_GERENCIADORES } from '../../base/disco/arvore'
import { existe, realpathOuMesmo } from '../../base/disco/caminhos'
import * as emMassa from '../../base/disco/emMassa'
import { porInteira } from '../../base/disco/pastaInteira'
import { semEspaco } from '../../base/disco/recados'
import { ESSENCIAIS, temCopia, temTudoDaPessoa } from './pastas'
import type { Copiar, TipoDeSite } from './projeto'

const MAX_ARQUIVOS = 20_000
const MAX_BYTES = 2 * 1024 ** 3

const SO_LIXO = ['node_modules', '.git', ...DE_GERENCIADORES]
/** What tools make anew from a site's sources. */
const ARTEFATOS = [
  ...[...SO_LIXO, 'dist', 'build', 'out', '.next', '.nuxt', '.svelte-kit'],
  ...['.cache', '.turbo', '.parcel-cache', 'coverage'],
]

export class ArvoreGrandeDemais extends Error {
  override readonly name = 'ArvoreGrandeDemais'

  constructor() {
    super('a pasta tem arquivos demais para virar cópia de trabalho')
  }
}

/** The message is meant for the person. */
export class PastaOcupada extends Error {
  override readonly name = 'PastaOcupada'
}

const MISTURADA =
  'nesta pasta ficam também outras coisas suas. ponha os arquivos do site numa pasta só deles e traga essa pasta'

/** Thrown for a folder that can't be brought in as the person keeps it. The message is meant for them. */
export class PastaDaPessoa extends Error {
  override readonly name = 'PastaDaPessoa'

  constructor(motivo = MISTURADA) {
    super(motivo)
  }
}

/** Why a folder can't become a site, in words for the person; null when something else went wrong. */
export const motivoDaCopia = (erro: unknown): string | null =>
  semEspaco(erro)
    ? 'o disco está cheio. libere espaço e tente de novo'
    : erro instanceof ArvoreGrandeDemais || erro instanceof PastaOcupada || erro instanceof PastaDaPessoa
      ? erro.message
      : null

/**
 * The name of a file that lies in iCloud alone, taken from the hidden one that macOS 13 leaves in its place. Later systems
 * fetch a file when it is read.
 */
export const soNoICloud = (nome: string): string | undefined =>
  process.platform === 'darwin' ? /^\.(.+)\.icloud$/.exec(nome)?.[1] : undefined

/** Everything there is to copy, known before the first file is written. A folder `fora` inside `de` is left out. */
async function levantar(de: string, pular: readonly string[], fora?: string) {
  const limites = { pular, fora, maxArquivos: MAX_ARQUIVOS, maxBytes: MAX_BYTES }
  const achado = await emMassa.levantar(await fs.realpath(de), limites)
  if (!achado) throw new ArvoreGrandeDemais()
  const longe = achado.entradas.map(({ rel }) => soNoICloud(posix.basename(rel))).find(Boolean)
  if (longe)
    throw new PastaDaPessoa(
      `parte desta pasta está só no iCloud, como "${longe}". no Finder, baixe a pasta para este Mac e traga de novo`,
    )
  return achado
}

const excluirPorTipo = (tipo?: TipoDeSite) => (tipo === 'estatico' ? SO_LIXO : ARTEFATOS)

/** Fills an official folder or a working copy, which mustn't exist yet. */
export const copiarParaTrabalho: Copiar = async (de, para, tipo) => {
  if (await temTudoDaPessoa(de)) throw new PastaDaPessoa()
  // The person may have chosen a folder that the new site's own folder lies in.
  const { entradas } = await levantar(de, excluirPorTipo(tipo), await realpathOuMesmo(dirname(para)))
  await porInteira(para, parcial => emMassa.copiarTudo(de, parcial, entradas))
}

/** Copies even what looks as if tools had made it: a template may have nothing else to make that from. */
export const copiarInteira: Copiar = (de, para) => copiarParaTrabalho(de, para, 'estatico')

/** Adds a template's files to a folder, or throws `PastaOcupada` before it writes anything. */
export async function copiarArvore(
  de: string,
  para: string,
): Promise<{ arquivos: number; bytes: number; atalhosIgnorados: number }> {
  for (const pasta of [para, dirname(para)])
    if ((await existe(join(pasta, ESSENCIAIS))) && (await temCopia(pasta)))
      throw new PastaOcupada('esta pasta já é de outro site. escolha uma pasta vazia')
  const { entradas, ...total } = await levantar(de, SO_LIXO)
  for (const { rel, tipo } of entradas) {
    const la = await fs.lstat(join(para, rel)).catch(() => null)
    if (la && !(tipo === 'pasta' && la.isDirectory()))
      throw new PastaOcupada(`esta pasta já tem "${rel}", que o modelo também traz. escolha uma pasta vazia`)
  }
  await emMassa.copiarTudo(de, para, entradas)
  return total
}
