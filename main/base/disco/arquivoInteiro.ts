// Whole files on disk: a reader sees the old content or the new one, never half of either.
import fs from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { codigo, insistir, mover, poucaPaciencia } from './insistir'
import { limparProvisorios, provisorio } from './provisorios'
import { contarSeCheio } from './recados'

export interface Opcoes {
  /** Only the person's own account may read the file. */
  privado?: boolean
  /**
   * For what nobody could make again: the content of before the latest write stays beside the file, as ".bak", and stands in
   * for one that can't be read. With false there is no copy, as older content would do harm, and the person only hears of the
   * damage.
   */
  copiaAnterior?: boolean
  /**
   * The folder in which the new content is written first, on the same disk; by default the file's own. A sudden end can leave
   * half of it there.
   */
  rascunhos?: string
  /** Asked when the new content is ready to take the file's place. After a no the file stays as it is. */
  aindaVale?: () => boolean
}

export const copiaDe = (arquivo: string): string => `${arquivo}.bak`

/**
 * Puts a copy in place. Most disks can give one content two names: then it costs nothing, however large the file, and works on a
 * full disk. No file is ever changed where it lies, so neither name sees what becomes of the other.
 */
async function copiar(de: string, para: string): Promise<void> {
  const nova = provisorio(para)
  try {
    await fs.link(de, nova).catch(() => fs.copyFile(de, nova))
    await mover(nova, para)
  } finally {
    await fs.rm(nova, { force: true })
  }
}

/** The file's bytes, or null when there is no such file. Any other failure is thrown. */
export async function lerInteiro(arquivo: string): Promise<Uint8Array | null> {
  try {
    // Doesn't insist for long, as the first window waits for this.
    return await insistir(() => fs.readFile(arquivo), poucaPaciencia())
  } catch (erro) {
    if (['ENOENT', 'ENOTDIR'].includes(codigo(erro))) return null
    throw erro
  }
}

/** Answers whether the file has the new content. */
export async function substituir(
  arquivo: string,
  conteudo: string | Uint8Array,
  { privado, copiaAnterior, rascunhos, aindaVale }: Opcoes = {},
): Promise<boolean> {
  const novo = provisorio(rascunhos ? join(rascunhos, 'rascunho') : arquivo)
  for (const pasta of new Set([arquivo, novo].map(dirname))) await fs.mkdir(pasta, { recursive: true })
  await limparProvisorios(dirname(novo))
  try {
    // Flushed before the rename: after a power cut, some file systems would otherwise keep the new name of an
    // empty file.
    await fs.writeFile(novo, conteudo, { flag: 'wx', mode: privado ? 0o600 : 0o666, flush: true })
    if (copiaAnterior) await copiar(arquivo, copiaDe(arquivo)).catch(() => {})
    const feito = await mover(novo, arquivo, aindaVale)
    if (!feito) await fs.rm(novo)
    return feito
  } catch (erro) {
    contarSeCheio(erro)
    await fs.rm(novo, { force: true }).catch(() => {})
    throw erro
  }
}

/** True when the file is new. Whatever already has its name, a broken link included, stays as it is. */
export async function criarArquivo(arquivo: string, conteudo: string): Promise<boolean> {
  const novo = await fs.open(arquivo, 'wx').catch(() => null)
  if (!novo) return false
  try {
    await novo.writeFile(conteudo)
    return true
  } catch (erro) {
    contarSeCheio(erro)
    // Half a file would pass for the person's own the next time.
    await fs.rm(arquivo, { force: true }).catch(() => {})
    return false
  } finally {
    await novo.close()
  }
}

/**
 * Moves a file that nobody could make sense of out of the way, so that it can still be looked at. With `copia`, the content of
 * before the latest write takes its place. Answers where it is then; null when there is none any more.
 */
export async function porDeLado(arquivo: string, copia: boolean): Promise<string | null> {
  const guardado = `${arquivo}.ilegivel-${new Date().toISOString().replaceAll(':', '-')}`
  const levar = () => mover(arquivo, guardado)
  try {
    // It keeps its old name until the copy has that: after an end in between, a missing file would pass for an empty one.
    await (copia ? fs.link(arquivo, guardado).catch(levar) : levar())
  } catch (erro) {
    if (codigo(erro) !== 'ENOENT') throw erro
    return null
  }
  if (copia) await copiar(copiaDe(arquivo), arquivo)
  return guardado
}
