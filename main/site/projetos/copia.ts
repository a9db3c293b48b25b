// Copies of whole folder trees: the person's own folder into a new site, the official folder into the working copy, a
// template into an empty site. What already stands at the destination is never replaced, and a copy that fails leaves
// nothing of itself behind.
import { constants } from 'node:fs'
import fs from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { andar, DE_GERENCIADORES, type Entrada } from '../../base/disco/arvore'
import { criarPasta, estaEm, existe, realpathOuMesmo } from '../../base/disco/caminhos'
import { insistir } from '../../base/disco/disco'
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

/** An entry with its file's mode; a folder has 0. */
type ParaCopiar = Entrada & { modo: number }

interface Levantamento {
  entradas: ParaCopiar[]
  arquivos: number
  bytes: number
  atalhosIgnorados: number
}

/** Everything there is to copy, known before the first file is written. A folder `fora` inside `de` is left out. */
async function levantar(de: string, pular: readonly string[], fora = ''): Promise<Levantamento> {
  const achado: Levantamento = { entradas: [], arquivos: 0, bytes: 0, atalhosIgnorados: 0 }
  const raiz = await fs.realpath(de)
  for await (const entrada of andar(raiz, { pular: new Set(pular), exigente: true })) {
    if (estaEm(fora, raiz) && estaEm(entrada.caminho, fora)) continue
    if (entrada.tipo === 'atalho') {
      achado.atalhosIgnorados += 1
      continue
    }
    const longe = soNoICloud(entrada.nome)
    if (longe)
      throw new PastaDaPessoa(
        `parte desta pasta está só no iCloud, como "${longe}". no Finder, baixe a pasta para este Mac e traga de novo`,
      )
    let modo = 0
    if (entrada.tipo === 'arquivo') {
      const { size, mode } = await fs.lstat(entrada.caminho)
      modo = mode
      achado.arquivos += 1
      achado.bytes += size
      if (achado.arquivos > MAX_ARQUIVOS || achado.bytes > MAX_BYTES) throw new ArvoreGrandeDemais()
    }
    achado.entradas.push({ ...entrada, modo })
  }
  return achado
}

async function copiarTudo(entradas: readonly ParaCopiar[], para: string): Promise<void> {
  const feitos: string[] = []
  try {
    await fs.mkdir(para, { recursive: true })
    for (const { rel, caminho, tipo, modo } of entradas) {
      const destino = join(para, rel)
      const copiar = () => fs.copyFile(caminho, destino, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE)
      if (tipo === 'arquivo') await insistir(copiar)
      else if (!(await criarPasta(destino))) continue
      feitos.push(destino)
      // Files from a CD are read-only, and so would be their copies, on which nobody could work.
      if (tipo === 'arquivo' && !(modo & 0o200)) await fs.chmod(destino, modo | 0o200)
    }
  } catch (erro) {
    for (const feito of feitos.reverse()) {
      await fs
        .unlink(feito)
        .catch(() => fs.rmdir(feito))
        .catch(() => {})
    }
    throw erro
  }
}

const excluirPorTipo = (tipo?: TipoDeSite) => (tipo === 'estatico' ? SO_LIXO : ARTEFATOS)

/** Fills an official folder or a working copy, which mustn't exist yet. */
export const copiarParaTrabalho: Copiar = async (de, para, tipo) => {
  if (await temTudoDaPessoa(de)) throw new PastaDaPessoa()
  // The person may have chosen a folder that the new site's own folder lies in.
  const { entradas } = await levantar(de, excluirPorTipo(tipo), await realpathOuMesmo(dirname(para)))
  await porInteira(para, parcial => copiarTudo(entradas, parcial))
}

/** Copies even what looks as if tools had made it: a template may have nothing else to make that from. */
export const copiarInteira: Copiar = (de, para) => copiarParaTrabalho(de, para, 'estatico')

/** Adds a template's files to a folder, or throws `PastaOcupada` before it writes anything. */
export async function copiarArvore(de: string, para: string): Promise<Omit<Levantamento, 'entradas'>> {
  for (const pasta of [para, dirname(para)])
    if ((await existe(join(pasta, ESSENCIAIS))) && (await temCopia(pasta)))
      throw new PastaOcupada('esta pasta já é de outro site. escolha uma pasta vazia')
  const { entradas, ...total } = await levantar(de, SO_LIXO)
  for (const { rel, tipo } of entradas) {
    const la = await fs.lstat(join(para, rel)).catch(() => null)
    if (la && !(tipo === 'pasta' && la.isDirectory()))
      throw new PastaOcupada(`esta pasta já tem "${rel}", que o modelo também traz. escolha uma pasta vazia`)
  }
  await copiarTudo(entradas, para)
  return total
}
