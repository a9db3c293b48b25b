// A site's text file on its way through an edit.
import { existsSync, readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { substituir } from '../../base/disco/disco'
import { containPath } from '../../base/security/paths'
import { essenciaisDaCopia } from '../projetos/pastas'
import { aplicar, type Edicao, levar } from './trocas'
import { anotarEscrito } from './vezDeGravar'

export const OUTRO_CODIGO =
  'as letras desta página estão num código antigo, que o editor visual não grava — peça ao agente para passá-la para UTF-8'
export const MUDOU = 'este trecho mudou no arquivo enquanto você editava — confira no site e faça de novo'

/** Reads a text file of the site. One in an older encoding is refused: written back, it would have lost its accents. */
export async function ler(realRoot: string, rel: string): Promise<Resultado<{ texto: string }>> {
  const lugar = await containPath({ realRoot, candidate: rel, intent: 'read' })
  const bytes = lugar.ok && (await readFile(lugar.canonical).catch(() => null))
  if (!bytes) return recusa(`não consegui ler ${rel}`)
  try {
    return { ok: true, texto: new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes) }
  } catch {
    return recusa(OUTRO_CODIGO)
  }
}

/**
 * Writes a file of the site; if `antes` is given, only while that is what the file holds. Answers whether it was written.
 */
export async function gravar(realRoot: string, rel: string, texto: string, antes?: string): Promise<boolean> {
  const lugar = await containPath({ realRoot, candidate: rel, intent: 'write' })
  if (!lugar.ok) return false
  const { canonical } = lugar
  const bytes = antes === undefined ? null : Buffer.from(antes)
  const aindaVale = () => !bytes || (existsSync(canonical) && readFileSync(canonical).equals(bytes))
  // Half a page in the site's own folder would be published.
  const gravado = await substituir(canonical, texto, { rascunhos: essenciaisDaCopia(realRoot), aindaVale })
  if (gravado) anotarEscrito(canonical)
  return gravado
}

/** How often an edit is tried again because the agent has written the page between our reading and writing. */
const MAX_TENTATIVAS = 5

/**
 * A page as one side of the editor was last shown it. The addresses that come from there count in this text, whatever has
 * happened to the file since.
 */
export interface Retrato {
  readonly pagina: string
  html: string
}

export async function retratar(realRoot: string, pagina: string): Promise<Resultado<{ retrato: Retrato }>> {
  const lida = await ler(realRoot, pagina)
  return lida.ok ? { ok: true, retrato: { pagina, html: lida.texto } } : lida
}

/**
 * Whether a page has an older encoding and writes its accents as references, such as `&eacute;`. An accented letter itself
 * would be read wrongly there.
 */
const soComReferencias = (html: string) =>
  /<meta[^<>]*charset\s*=\s*["']?(?!utf-?8)\w/i.test(html) && !/[^\0-\x7f]/.test(html)

const emReferencias = (texto: string) => texto.replace(/[^\0-\x7f]/gu, letra => `&#${letra.codePointAt(0)};`)

/**
 * Carries an edit into the page's file. To be called as a step of the site's queue; the agent writes outside of that queue,
 * at any moment.
 */
export async function editarPagina(
  realRoot: string,
  retrato: Retrato,
  editar: (html: string) => Edicao,
): Promise<Resultado> {
  const { pagina, html } = retrato
  const edicao = editar(html)
  if (!edicao.ok) return edicao
  const trocas = soComReferencias(html)
    ? edicao.trocas.map(troca => ({ ...troca, texto: emReferencias(troca.texto) }))
    : edicao.trocas
  let antes: string | undefined
  for (let tentativa = 0; tentativa < MAX_TENTATIVAS; tentativa++) {
    const lida = await ler(realRoot, pagina)
    if (!lida.ok) return lida
    if (lida.texto === antes) return recusa('a contenção recusou a escrita')
    antes = lida.texto
    const levadas = levar(trocas, html, antes)
    if (!levadas) break
    const depois = aplicar(antes, levadas)
    if (depois === antes || (await gravar(realRoot, pagina, depois, antes))) {
      retrato.html = aplicar(html, trocas)
      return { ok: true }
    }
  }
  return recusa(MUDOU)
}
