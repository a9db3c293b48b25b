// Unpacks a stranger's archive, which may lie about everything: how much its files hold, how many there are, where they belong.
// So each file is unpacked by itself, on one of Node's own threads, and never beyond the size that was declared.
import { isUtf8 } from 'node:buffer'
import { mkdir, realpath, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { promisify } from 'node:util'
import { inflateRaw } from 'node:zlib'
import { type Entry, fromBufferPromise, getFileNameLowLevel, type ZipFile } from 'yauzl'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import type { RecusaDeEntrada } from '../../../shared/registros/templates'
import { codigo } from '../disco/insistir'
import { containPath } from '../security/paths'
import { DE_SITE, decidirEntrada, type Limites, MAX_ARQUIVOS, raizComum } from './admissao'

type Pulados = Partial<Record<RecusaDeEntrada, number>>

/** The relative paths of what was written, the bytes in all, and how many entries were refused for which reason. */
export type ResultadoDaExtracao = Resultado<{ arquivos: string[]; bytes: number; pulados: Pulados }>

const inflar = promisify(inflateRaw)

/** Reads no more than the list at the end of the archive. */
const abrir = ({ buffer, byteOffset, byteLength }: Uint8Array): Promise<ZipFile> =>
  fromBufferPromise(Buffer.from(buffer as ArrayBuffer, byteOffset, byteLength), { decodeStrings: false })

/** Many programs write names in UTF-8 without saying so. */
const nomeDe = ({ fileNameRaw, generalPurposeBitFlag, extraFields }: Entry): string =>
  isUtf8(fileNameRaw)
    ? fileNameRaw.toString()
    : getFileNameLowLevel(generalPurposeBitFlag, fileNameRaw, extraFields, true)

/** Whether an entry is neither a link nor a device. Archives from systems that have no such things say 0. */
const ehComum = ({ externalFileAttributes }: Entry) => [0, 8].includes(externalFileAttributes >>> 28)

async function lerNomes(zip: Uint8Array): Promise<string[]> {
  const nomes: string[] = []
  for await (const entrada of (await abrir(zip)).eachEntry()) nomes.push(nomeDe(entrada))
  return nomes
}

interface Escolhida {
  entrada: Entry
  rel: string
}

interface Escolha {
  escolhidas: Escolhida[]
  pulados: Pulados
}

const contar = (pulados: Pulados, motivo: RecusaDeEntrada) => {
  pulados[motivo] = (pulados[motivo] ?? 0) + 1
}

/** Takes entries in the order of the list, as long as there is room for them. */
async function escolher(zip: Uint8Array, raiz: string, limites: Limites): Promise<Escolha> {
  const escolha: Escolha = { escolhidas: [], pulados: {} }
  let bytes = 0
  let comprimidos = 0
  for await (const entrada of (await abrir(zip)).eachEntry()) {
    const nome = nomeDe(entrada)
    if (nome.endsWith('/')) continue
    const decisao = decidirEntrada({ nome, bytes: entrada.uncompressedSize }, raiz, limites)
    if (!decisao.ok || !ehComum(entrada)) {
      contar(escolha.pulados, decisao.ok ? 'travessia' : decisao.motivo)
      continue
    }
    bytes += entrada.uncompressedSize
    if (bytes > limites.total || escolha.escolhidas.length === MAX_ARQUIVOS) {
      contar(escolha.pulados, 'sem-lugar')
      break
    }
    // Thousands of files that are all made of the same bytes would take hours.
    comprimidos += entrada.compressedSize
    if (comprimidos > zip.length) throw new Error('arquivos sobrepostos')
    escolha.escolhidas.push({ entrada, rel: decisao.rel })
  }
  return escolha
}

/** Fails when there is more or less in it than the archive says. */
async function desembrulhar(zip: Uint8Array, pacote: ZipFile, entrada: Entry): Promise<Uint8Array> {
  const { compressedSize, uncompressedSize } = entrada
  if (!entrada.canDecodeFileData()) throw new Error('compressão desconhecida')
  if (!uncompressedSize) return new Uint8Array()
  const { fileDataStart } = await pacote.readLocalFileHeaderPromise(entrada, { minimal: true })
  const guardado = zip.subarray(fileDataStart, fileDataStart + compressedSize)
  const conteudo = entrada.isCompressed()
    ? await inflar(guardado, { maxOutputLength: uncompressedSize })
    : guardado
  if (conteudo.length !== uncompressedSize) throw new Error('arquivo incompleto')
  return conteudo
}

/**
 * Answers whether the file has found its place. Nothing is replaced, so of two whose names are one for this system the first
 * stays, and a link that stands there leads nowhere.
 */
async function guardar(realRoot: string, rel: string, conteudo: Uint8Array): Promise<boolean> {
  const lugar = await containPath({ realRoot, candidate: rel, intent: 'write' })
  if (!lugar.ok) return false
  try {
    await mkdir(dirname(lugar.canonical), { recursive: true })
    await writeFile(lugar.canonical, conteudo, { flag: 'wx' })
    return true
  } catch (erro) {
    if (['EEXIST', 'EISDIR', 'ENOTDIR'].includes(codigo(erro))) return false
    throw erro
  }
}

/** What was written before a failure stays: whoever calls fills a folder that may be thrown away. */
export async function extrairZip(
  zip: Uint8Array,
  destino: string,
  limites = DE_SITE,
): Promise<ResultadoDaExtracao> {
  let escolha: Escolha
  try {
    const nomes = await lerNomes(zip)
    if (!nomes.length) return recusa('o pacote veio vazio')
    escolha = await escolher(zip, raizComum(nomes), limites)
  } catch {
    return recusa('o arquivo baixado não é um zip válido')
  }

  await mkdir(destino, { recursive: true })
  const realRoot = await realpath(destino)
  const pacote = await abrir(zip)
  const { escolhidas, pulados } = escolha
  const arquivos: string[] = []
  let bytes = 0
  for (const { entrada, rel } of escolhidas) {
    const conteudo = await desembrulhar(zip, pacote, entrada).catch(() => null)
    if (!conteudo) return recusa('não consegui descomprimir o pacote')
    if (!(await guardar(realRoot, rel, conteudo))) {
      contar(pulados, 'travessia')
      continue
    }
    arquivos.push(rel)
    bytes += conteudo.length
  }
  return arquivos.length
    ? { ok: true, arquivos, bytes, pulados }
    : recusa('nenhum arquivo aproveitável no pacote')
}
