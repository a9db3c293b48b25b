// The program behind `emMassa.ts`.
import { createHash } from 'node:crypto'
import fs from 'node:fs'
import { join } from 'node:path'
import { atender } from '../processos/trabalhador'
import { andarJa } from './arvore'
import { estaEm } from './caminhos'
import { insistir } from './insistir'

/** A file or a folder below the root of a walk. */
export interface Levantada {
  rel: string
  tipo: 'arquivo' | 'pasta'
  /** Of a file; a folder has 0. */
  modo: number
}

export interface Limites {
  /** Left out by name, at any depth. */
  pular: readonly string[]
  /** A folder that is left out, too, if it lies inside the root. */
  fora?: string
  maxArquivos?: number
  maxBytes?: number
}

/** All there is below a folder; null when it's more than asked for. */
function levantar(raiz: string, { pular, fora, maxArquivos = Infinity, maxBytes = Infinity }: Limites) {
  const entradas: Levantada[] = []
  let [arquivos, bytes, atalhosIgnorados] = [0, 0, 0]
  const deFora = fora && estaEm(fora, raiz) ? fora : null
  for (const { rel, caminho, tipo } of andarJa(raiz, new Set(pular))) {
    if (deFora && estaEm(caminho, deFora)) continue
    if (tipo === 'atalho') {
      atalhosIgnorados += 1
      continue
    }
    let modo = 0
    if (tipo === 'arquivo') {
      const { size, mode } = fs.lstatSync(caminho)
      modo = mode
      arquivos += 1
      bytes += size
      if (arquivos > maxArquivos || bytes > maxBytes) return null
    }
    entradas.push({ rel, tipo, modo })
  }
  return { entradas, arquivos, bytes, atalhosIgnorados }
}

/** Replaces nothing. When it fails, nothing of what it has written is left. */
async function copiarTudo(de: string, para: string, entradas: readonly Levantada[]): Promise<void> {
  const feitos: string[] = []
  try {
    fs.mkdirSync(para, { recursive: true })
    for (const { rel, tipo, modo } of entradas) {
      const destino = join(para, rel)
      const modoDeCopiar = fs.constants.COPYFILE_EXCL | fs.constants.COPYFILE_FICLONE
      if (tipo === 'arquivo')
        await insistir(async () => fs.copyFileSync(join(de, rel), destino, modoDeCopiar))
      else if (fs.existsSync(destino)) continue
      else fs.mkdirSync(destino)
      feitos.push(destino)
      // Files from a CD are read-only, and so would be their copies, on which nobody could work.
      if (tipo === 'arquivo' && !(modo & 0o200)) fs.chmodSync(destino, modo | 0o200)
    }
  } catch (erro) {
    for (const feito of feitos.reverse()) {
      try {
        if (fs.lstatSync(feito).isDirectory()) fs.rmdirSync(feito)
        else fs.unlinkSync(feito)
      } catch {
        // Somebody has put something there, or taken it away.
      }
    }
    throw erro
  }
}

const PEDACO = 256 * 1024
const [UM, OUTRO] = [Buffer.allocUnsafe(PEDACO), Buffer.allocUnsafe(PEDACO)]

function mesmoConteudo(a: number, b: number): boolean {
  const { size } = fs.fstatSync(a)
  if (fs.fstatSync(b).size !== size) return false
  for (let lidos = 0; lidos < size; ) {
    const [nesta, naOutra] = [fs.readSync(a, UM, 0, PEDACO, lidos), fs.readSync(b, OUTRO, 0, PEDACO, lidos)]
    // A file that gets shorter meanwhile ends before its time.
    if (!nesta || nesta !== naOutra || UM.compare(OUTRO, 0, nesta, 0, nesta) !== 0) return false
    lidos += nesta
  }
  return true
}

/** One that can't be read counts as different. */
function iguais(de: string, para: string): boolean {
  const abertos: number[] = []
  try {
    for (const caminho of [de, para]) abertos.push(fs.openSync(caminho, 'r'))
    return mesmoConteudo(abertos[0]!, abertos[1]!)
  } catch {
    return false
  } finally {
    for (const aberto of abertos) fs.closeSync(aberto)
  }
}

/** Which of these files differ in two folders, byte by byte. For thousands, `join` would take a quarter of the time. */
const diferentes = (de: string, para: string, arquivos: readonly string[]): string[] =>
  arquivos.filter(rel => !iguais(`${de}/${rel}`, `${para}/${rel}`))

/** The size of each of these files, and what tells its content from others. */
function resumir(pasta: string, arquivos: readonly string[]) {
  return arquivos.map(rel => {
    const hash = createHash('sha256')
    const aberto = fs.openSync(join(pasta, rel), 'r')
    try {
      let tamanho = 0
      for (let lidos = -1; lidos !== 0; tamanho += lidos) {
        lidos = fs.readSync(aberto, UM, 0, PEDACO, null)
        hash.update(UM.subarray(0, lidos))
      }
      return { rel, tamanho, resumo: hash.digest('base64url').slice(0, 16) }
    } finally {
      fs.closeSync(aberto)
    }
  })
}

type Marca = Pick<fs.Stats, 'size' | 'mtimeMs' | 'ctimeMs'>

/** The size and times of each file below a folder, by its path. */
function marcasEm(raiz: string, pular: ReadonlySet<string>) {
  const marcas = new Map<string, Marca>()
  for (const { rel, caminho, tipo } of andarJa(raiz, pular))
    if (tipo === 'arquivo') marcas.set(rel, fs.lstatSync(caminho))
  return marcas
}

/** Some disks count time in steps of two seconds: a file may change in the same one in which it was compared. */
const RECENTE_MS = 3_000

/** What was found equal in the two folders that were compared last, with the sizes and times that both files had then. */
let lembradas = { de: '', para: '', iguais: new Map<string, string>() }

/**
 * Whether two folders hold the same files, for a hint: what has the same size and time as when it was last found equal isn't
 * read again.
 */
function parecemIguais(de: string, para: string, pular: readonly string[]): boolean {
  const fora = new Set(pular)
  const [nova, atual] = [marcasEm(de, fora), marcasEm(para, fora)]
  if (nova.size !== atual.size) return false
  // Most changes show in a name or a size, long before all the contents are read.
  for (const [rel, { size }] of nova) if (atual.get(rel)?.size !== size) return false
  if (lembradas.de !== de || lembradas.para !== para) lembradas = { de, para, iguais: new Map() }
  const agora = Date.now()
  for (const [rel, nesta] of nova) {
    const naOutra = atual.get(rel)!
    // A file that takes another one's place may bring its date along, but not the time of that change.
    const tempos = [nesta, naOutra].flatMap(({ mtimeMs, ctimeMs }) => [mtimeMs, ctimeMs])
    const marca = `${nesta.size} ${tempos}`
    if (lembradas.iguais.get(rel) === marca) continue
    if (!iguais(join(de, rel), join(para, rel))) return false
    if (agora - Math.max(...tempos) > RECENTE_MS) lembradas.iguais.set(rel, marca)
  }
  return true
}

const arquivos = { levantar, copiarTudo, diferentes, parecemIguais, resumir }
export type Arquivos = typeof arquivos

atender(arquivos)
