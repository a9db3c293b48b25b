// A page's file on its way through an edit.
import { readFile } from 'node:fs/promises'
import type { Resultado } from '../../shared/registros/resultado'
import { substituir } from '../disco/disco'
import { containPath } from '../security/paths'

/** A page's text after an edit, or the reason why it stays as it was. */
export type Edicao = Resultado<{ html: string }>

export const recusa = (motivo: string) => ({ ok: false, motivo }) as const

/**
 * Null for what lies outside the site, can't be read or isn't UTF-8: written back, a page in an older encoding would
 * have lost its accents.
 */
export async function ler(realRoot: string, rel: string): Promise<string | null> {
  const lugar = await containPath({ realRoot, candidate: rel, intent: 'read' })
  if (!lugar.ok) return null
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(await readFile(lugar.canonical))
  } catch {
    return null
  }
}

export async function gravar(realRoot: string, rel: string, texto: string): Promise<boolean> {
  const lugar = await containPath({ realRoot, candidate: rel, intent: 'write' })
  if (lugar.ok) await substituir(lugar.canonical, texto)
  return lugar.ok
}

export async function editarPagina(
  realRoot: string,
  pagina: string,
  editar: (html: string) => Edicao,
): Promise<Resultado> {
  const html = await ler(realRoot, pagina)
  if (html === null) return recusa(`não consegui ler ${pagina}`)
  const edicao = editar(html)
  if (!edicao.ok) return edicao
  return (await gravar(realRoot, pagina, edicao.html))
    ? { ok: true }
    : recusa('a contenção recusou a escrita')
}
