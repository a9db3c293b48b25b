import { readFile, stat } from 'node:fs/promises'
import { extname } from 'node:path'
import { unescape as decodificar } from 'node:querystring'
import { containPath } from '../../base/security/paths'
import { daRaiz } from './enderecos'

const TIPOS = new Map([
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.webp', 'image/webp'],
  ['.gif', 'image/gif'],
  ['.avif', 'image/avif'],
  ['.svg', 'image/svg+xml'],
])

/** Where a site's addresses may lead, in the order of looking. */
const RAIZES = ['public', '.', 'dist', 'src']

/** Larger pictures aren't shown, as the whole file travels to Mivo's page. */
const MAX_BYTES = 8 * 1024 * 1024

/** A picture that a page of the site shows, as a data URL, for the page editor to show it too. Null for anything else. */
export async function imagemDoProjeto(
  realRoot: string,
  pagina: string,
  src: string,
): Promise<{ dataUrl: string } | null> {
  const endereco = daRaiz(pagina)(src.trim())
  if (/^(https?:|data:|blob:|\/\/)/i.test(endereco)) return null
  const [caminho = ''] = endereco.replace(/^\/+/, '').split(/[?#]/)
  const tipo = TIPOS.get(extname(caminho).toLowerCase())
  if (!tipo) return null
  for (const raiz of RAIZES)
    for (const nome of new Set([caminho, decodificar(caminho)])) {
      const bytes = await lerImagem(realRoot, `${raiz}/${nome}`)
      if (bytes) return { dataUrl: `data:${tipo};base64,${bytes.toString('base64')}` }
    }
  return null
}

async function lerImagem(realRoot: string, candidate: string): Promise<Buffer | null> {
  const lugar = await containPath({ realRoot, candidate, intent: 'read' })
  if (!lugar.ok) return null
  try {
    const info = await stat(lugar.canonical)
    return info.isFile() && info.size <= MAX_BYTES ? await readFile(lugar.canonical) : null
  } catch {
    return null
  }
}
