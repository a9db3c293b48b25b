// A template's cover, made from its running demo: the first screen as a visitor sees it, photographed once
// and kept.
import { readFile } from 'node:fs/promises'
import { findNodeRuntime } from '../../../aplicativo/maquina/node'
import { substituir } from '../../../base/disco/disco'
import { vagas } from '../../../base/processos/vagas'
import { temRede } from '../../../base/rede/conectado'
import { umaVez } from '../../../base/rede/umaVez'
import { reduzirBitmap } from '../../../site/fotos/imagens'
import { lugarDe } from '../demosGuardadas'
import { fotografar } from './fotografar'

export interface CapaComTitulo {
  /** A data URL; null when the site would make no good cover. */
  imagem: string | null
  /**
   * Empty when there is no cover, or when its title can't be read.
   */
  titulo: string
}

/**
 * The same proportions as the window of 1280 by 800 that `fotografar` opens: both sides times
 * 0.5625.
 */
const CAIXA = { largura: 720, altura: 450, qualidade: 78 }
const comVaga = vagas(10)

export async function capaDaDemo(url: string): Promise<CapaComTitulo> {
  const nenhuma = { imagem: null, titulo: '' }
  if (!url.startsWith('https://')) return nenhuma
  const [figura, legenda] = [lugarDe(url, 'webp'), lugarDe(url, 'txt')]

  async function ler(): Promise<CapaComTitulo | null> {
    // The picture decides whether a cover is kept. Without it the answer is null, while a missing
    // title merely becomes an empty one.
    const imagem = await readFile(figura, 'base64').catch(() => null)
    const titulo = await readFile(legenda, 'utf8').catch(() => '')
    return imagem === null ? null : { imagem: `data:image/webp;base64,${imagem}`, titulo }
  }

  async function guardar(): Promise<boolean> {
    const foto = (await temRede()) && (await comVaga(() => fotografar(url)))
    const node = await findNodeRuntime()
    const imagem = foto && node && (await reduzirBitmap(node, foto.bitmap, CAIXA))
    if (!imagem) return false
    // The title goes first, because `ler` takes the picture as the sign that a cover is there. The
    // other way round, a reader in between could get the picture with an empty title.
    await substituir(legenda, foto.titulo)
    return substituir(figura, Buffer.from(imagem, 'base64'))
  }

  return (await umaVez(figura, ler, guardar)) ?? nenhuma
}
